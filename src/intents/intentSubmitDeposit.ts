import { INTENTS_RELAY } from '#config/deployment/intents.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { askIntents } from './askIntents.ts'

/** Only a hint, since the service also watches the address itself. Never throws. */
export async function intentSubmitDeposit(
  txHash: string,
  depositAddress: string,
  memo?: string | null,
  fetch: Fetch = serviceFetch.route,
  base = INTENTS_RELAY,
): Promise<void> {
  const body = { txHash, depositAddress, ...(memo && { memo }) }
  await askIntents(`${base}/deposit/submit`, { fetch, body }).catch(() => undefined)
}
