/*
 * Hands the areas to the application's start and doesn't wait for it.
 */
import { areas } from './areas'
import { start } from './foundation/app/start'

void start(areas)
