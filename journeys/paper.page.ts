/*
 * Puts both functions on `window`, where paper.spec.ts calls them.
 */
import { breakPages } from '@/foundation/kit/files/pageBreaks'
import { saveRegion } from '@/foundation/kit/files/saveRegion'

Object.assign(window, { breakPages, saveRegion })
