export function seedProducts() {}
