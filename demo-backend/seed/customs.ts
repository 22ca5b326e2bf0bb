export function seedCustoms() {}
