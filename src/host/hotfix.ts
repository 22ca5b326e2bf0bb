import type { HotFixInfo } from './channels'
export async function applyHotFix(_info: HotFixInfo, _token: string) {}
