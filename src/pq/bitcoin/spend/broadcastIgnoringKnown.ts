import { saysAlreadyThere } from '#chains/utxo/utxo.ts'
import type { EsploraClient } from '#pq/bitcoin/chain/createEsploraClient.ts'

/** Offers a signed transaction, as often as it is called. Throws unless a node has it afterwards. */
export async function broadcastIgnoringKnown(
  source: Pick<EsploraClient, 'broadcast' | 'tx'>,
  { hex, txid }: { hex: string; txid: string },
): Promise<void> {
  let refusal: unknown
  try {
    if ((await source.broadcast(hex)) === txid) return
    refusal = new Error('The answer to a broadcast was no transaction id.')
  } catch (error) {
    if (saysAlreadyThere(String(error))) return
    refusal = error
  }
  // The answer may have been lost, or meant for the browser's repetition of the request.
  const isThere = await source.tx(txid).catch(() => undefined)
  if (!isThere) throw refusal
}
