export function seedShipping() {}
