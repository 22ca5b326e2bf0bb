export function seedCustomers() {}
