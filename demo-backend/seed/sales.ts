export function seedSales() {}
