import { hdAddresses } from '#keyring/core/hdAddresses.ts'

import { signers } from './signers.ts'

const ROUNDS = 3

/**
 * The first addresses that a page derives take many times as long as later ones, so some are derived while somebody still
 * types the password. In small steps, so that nobody waits for it, until the returned function is called.
 */
export function warmUp(): () => void {
  let round = 0
  const step = () => {
    if (round === 0) signers.quantus().catch(() => undefined)
    hdAddresses(new Uint8Array(64), [round])
    round += 1
    if (round < ROUNDS) timer = setTimeout(step)
  }
  // What the page asks at its start comes first.
  let timer = setTimeout(step, 300)
  return () => clearTimeout(timer)
}
