import type { Ground } from '#world/ground.ts'

import { aftermath } from './aftermath.ts'
import { panora } from './panora.ts'
import { relayOnTron } from './relayOnTron.ts'
import { skip } from './skip.ts'
import { stonFi } from './stonFi.ts'

/** The routers of Sui, Tron, Osmosis, Aptos and TON, each over one pool that pays the market's price. */
export function setUp(ground: Ground): void {
  for (const router of [aftermath, relayOnTron, skip, panora, stonFi]) router(ground)
}
