/**
 * Does nothing when called: it adds no records.
 */
export function seedLeads() {}
