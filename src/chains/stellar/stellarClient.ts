import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { isNotFound } from '#chains/sending/isNotFound.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchReply, formBody, jsonOf } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'

const HORIZON = explorers.stellar.api

const get = (path: string, fetch: Fetch = serviceFetch.node) => fetchReply(HORIZON + path, { fetch })

/** null for an account that the network doesn't have. */
export async function getStellarAccountState(
  id: string,
  fetch?: Fetch,
): Promise<{ sequence: bigint } | null> {
  const reply = await get(`/accounts/${encodeURIComponent(id)}`, fetch)
  if (isNotFound(reply)) return null
  return { sequence: requiredUnits(asRecord(jsonOf(reply))['sequence'], 'Stellar') }
}

/** Horizon answers once a ledger has it. Its 504 only says that none has yet. */
export async function submitStellarTx(envelope: string, fetch: Fetch = serviceFetch.node): Promise<void> {
  const post = formBody({ tx: envelope })
  const { ok, status, json } = await fetchReply(`${HORIZON}/transactions`, { fetch, post, timeoutMs: 30_000 })
  const { successful, extras } = asRecord(json)
  if (ok && successful === true) return
  const { transaction, operations } = asRecord(asRecord(extras)['result_codes'])
  // A used sequence number may be this very transaction's.
  if (status !== 400 || !transaction || transaction === 'tx_bad_seq')
    throw new Error(`Horizon: HTTP ${status}`)
  throw new ServiceRefusal('Stellar', [transaction, ...asList(operations)].map(asText).join(', '))
}

/** When the newest ledger closed, in seconds. */
export async function getStellarTime(fetch?: Fetch): Promise<number> {
  const closedAt = asText(asRecord(jsonOf(await get('/', fetch)))['history_latest_ledger_closed_at'])
  return Math.floor(Date.parse(closedAt) / 1000)
}

export async function findStellarTx(
  hash: string,
  maxTimeSecs = Infinity,
  fetch?: Fetch,
): Promise<TransactionState> {
  const closedAt = await getStellarTime(fetch)
  const reply = await get(`/transactions/${hash}`, fetch)
  if (isNotFound(reply)) return { is: closedAt > maxTimeSecs ? 'expired' : 'missing' }
  const { successful } = asRecord(jsonOf(reply))
  if (typeof successful !== 'boolean')
    throw new TypeError('Horizon told of a transaction without its result.')
  return successful ? { is: 'done' } : { is: 'reverted', error: new ServiceRefusal('Stellar', 'tx_failed') }
}
