import type { Ground } from '#world/ground.ts'

import { blink } from './blink.ts'
import { stripe } from './stripe.ts'

/** The card purchase and the hosted deposit. Both pay real test money. */
export function setUp(ground: Ground): void {
  stripe(ground)
  blink(ground)
}
