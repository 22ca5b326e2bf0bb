export function seedDevletters() {}
