import type { MoneroServers, MoneroViewCredentials } from '#keyring/core/signRequests.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'

import { askMoneroServer, reasonOf } from './askMoneroServer.ts'

/** Statuses of what stands before the server: whether it got the transaction, they don't say. */
const NO_ANSWER = new Set([408, 429, 502, 503, 504])

/**
 * Offers a transaction to the light-wallet server and, if that doesn't take it, to the node. Throws a `ServiceRefusal`
 * only if all who were asked turned it down: after silence the node may be refusing what the server has passed on.
 */
export async function relayTransaction(
  txHex: string,
  viewer: MoneroViewCredentials,
  { lws, monerod }: MoneroServers,
  fetch?: Fetch,
): Promise<void> {
  try {
    await submitRawTxViaLws(txHex, viewer, lws, fetch)
  } catch (trouble) {
    if (!monerod) throw trouble
    await sendRawTxViaNode(txHex, monerod, fetch).catch((refusal: Error) => {
      throw trouble instanceof ServiceRefusal ? refusal : new Error(refusal.message, { cause: trouble })
    })
  }
}

async function submitRawTxViaLws(
  tx: string,
  { address, privateViewKey }: MoneroViewCredentials,
  lws: string,
  fetch: Fetch | undefined,
): Promise<void> {
  const reply = await askMoneroServer(lws, 'submit_raw_tx', { address, view_key: privateViewKey, tx }, fetch)
  const { ok, status, json } = reply
  const answer = asRecord(json)
  const said = asText(answer['status'])
  // Some servers refuse under a good status.
  const isRefused = asText(answer['error']) !== '' || /^(?:error|fail)/i.test(said)
  if (ok && !isRefused && /^(?:ok|success)$/i.test(said)) return
  const reason = `Broadcast via light-wallet server failed ${reasonOf(reply)}`
  // What says neither, as null or a page that a network put in the way, leaves it to the lookup.
  throw NO_ANSWER.has(status) || (ok && !isRefused) ? new Error(reason) : new ServiceRefusal('Monero', reason)
}

async function sendRawTxViaNode(txHex: string, monerod: string, fetch: Fetch | undefined): Promise<void> {
  const body = { tx_as_hex: txHex, do_not_relay: false }
  const { ok, status, text, json } = await askMoneroServer(monerod, 'sendrawtransaction', body, fetch)
  const answer = asRecord(json)
  if (ok && answer['status'] === 'OK') return
  const reason = `Node rejected the transaction: ${asText(answer['reason']) || text.slice(0, 140) || `HTTP ${status}`}`
  throw ok && answer['status'] !== undefined ? new ServiceRefusal('Monero', reason) : new Error(reason)
}
