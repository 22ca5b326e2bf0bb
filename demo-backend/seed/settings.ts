export function seedSettings() {}
