export function seedMail() {}
