export function seedMessaging() {}
