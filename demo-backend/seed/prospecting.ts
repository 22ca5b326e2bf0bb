export function seedProspecting() {}
