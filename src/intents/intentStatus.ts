import { INTENTS_RELAY } from '#config/deployment/intents.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { askIntents } from './askIntents.ts'
import type { IntentStatusReply } from './core/intentsOrder.ts'

/** Throws only when no answer comes. */
export async function intentStatus(
  depositAddress: string,
  depositMemo?: string | null,
  fetch: Fetch = serviceFetch.route,
  base = INTENTS_RELAY,
): Promise<IntentStatusReply> {
  const query = new URLSearchParams({ depositAddress, ...(depositMemo && { depositMemo }) })
  const { errorStatus, body } = await askIntents(`${base}/status?${query}`, { fetch })
  const named = asText(body['status'])
  const details = asRecord(body['swapDetails'])
  const [delivery] = asList(details['destinationChainTxHashes'])
  return {
    status: named || (errorStatus === undefined ? 'PENDING_DEPOSIT' : 'UNKNOWN'),
    destinationTx: asText(asRecord(delivery)['hash']) || null,
    refundReason: asText(details['refundReason']) || null,
    explicit: named !== '',
  }
}
