import type { Ground } from '#world/ground.ts'
import type { Bridges } from './bridges.ts'
import type { Desk } from './deal.ts'

/** What every provider's service stands on. */
export interface Counter {
  ground: Ground
  desk: Desk
  bridges: Bridges
}
