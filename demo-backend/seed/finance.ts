export function seedFinance() {}
