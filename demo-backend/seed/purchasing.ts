export function seedPurchasing() {}
