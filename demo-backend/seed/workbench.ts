export function seedWorkbench() {}
