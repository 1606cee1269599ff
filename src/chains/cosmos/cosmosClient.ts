import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { confirmTransaction } from '#chains/sending/confirmTransaction.ts'
import { isNotFound } from '#chains/sending/isNotFound.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { withoutSignature } from '#core/chains/cosmos/cosmosTransaction.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { fetchReply, jsonBody, jsonOf } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'

import type { LcdChain } from './cosmosReads.ts'

export interface CosmosAccountInfo {
  readonly accountNumber: bigint
  readonly sequence: bigint
}

/** Error codes of the Cosmos SDK. */
const ALREADY_IN_MEMPOOL = 19
const WRONG_SEQUENCE = 32

/** null until the address has had a deposit. */
export async function getCosmosAccount(
  { name, lcd }: LcdChain,
  address: string,
  fetch: Fetch = serviceFetch.node,
): Promise<CosmosAccountInfo | null> {
  const url = `${lcd}/cosmos/auth/v1beta1/accounts/${encodeURIComponent(address)}`
  const { ok, status, json } = await fetchReply(url, { fetch })
  if (status === 404) return null
  if (!ok) throw new Error(`Cosmos account read failed (HTTP ${status})`)
  // Vesting accounts and Injective's wrap the plain one.
  const account = asRecord(asRecord(json)['account'])
  const wrapper = asRecord(account['base_vesting_account'] ?? account)
  const { account_number, sequence } = asRecord(wrapper['base_account'] ?? wrapper)
  return { accountNumber: requiredUnits(account_number, name), sequence: requiredUnits(sequence, name) }
}

/** Returns once the transaction has passed the node's check; `txBytes` is base64. */
export async function broadcastCosmosTx(
  { name, lcd }: LcdChain,
  txBytes: string,
  fetch: Fetch = serviceFetch.node,
): Promise<void> {
  const post = jsonBody({ tx_bytes: txBytes, mode: 'BROADCAST_MODE_SYNC' })
  const { ok, status, json } = await fetchReply(`${lcd}/cosmos/tx/v1beta1/txs`, { fetch, post })
  const { code, raw_log } = asRecord(asRecord(json)['tx_response'])
  if (!ok || typeof code !== 'number') throw new Error(`Cosmos broadcast failed (HTTP ${status})`)
  if (code === 0 || code === ALREADY_IN_MEMPOOL) return
  const log = asText(raw_log) || 'unknown'
  // A used sequence number may be this very transaction's.
  throw code === WRONG_SEQUENCE
    ? new Error(`Cosmos tx rejected (code ${code}): ${log}`)
    : new ServiceRefusal(name, log)
}

/** The events of a transaction if it ran now; `txBytes` is base64 and loses its signature. Throws why it would fail. */
export async function simulateCosmosTx(
  { name, lcd }: LcdChain,
  txBytes: string,
  fetch: Fetch = serviceFetch.node,
): Promise<unknown> {
  const post = jsonBody({ tx_bytes: bytesToBase64(withoutSignature(base64ToBytes(txBytes))) })
  const { ok, json } = await fetchReply(`${lcd}/cosmos/tx/v1beta1/simulate`, { fetch, post })
  const { result, message } = asRecord(json)
  if (!ok) throw new ServiceRefusal(name, asText(message).slice(0, 200) || 'unknown')
  return asRecord(result)['events']
}

/** The events of a transaction that is in a block. */
export async function getCosmosEvents(
  { lcd }: LcdChain,
  hash: string,
  fetch: Fetch = serviceFetch.node,
): Promise<unknown> {
  const reply = await fetchReply(`${lcd}/cosmos/tx/v1beta1/txs/${encodeURIComponent(hash)}`, { fetch })
  return asRecord(asRecord(jsonOf(reply))['tx_response'])['events']
}

export async function findCosmosTx(
  { name, lcd }: LcdChain,
  hash: string,
  fetch: Fetch = serviceFetch.node,
): Promise<TransactionState> {
  const reply = await fetchReply(`${lcd}/cosmos/tx/v1beta1/txs/${encodeURIComponent(hash)}`, { fetch })
  if (isNotFound(reply)) return { is: 'missing' }
  const found = asRecord(jsonOf(reply))['tx_response']
  if (!isRecord(found) || typeof found['code'] !== 'number') throw new TypeError(`${name} gave no result.`)
  if (found['code'] === 0) return { is: 'done' }
  return { is: 'reverted', error: new ServiceRefusal(name, asText(found['raw_log']).slice(0, 120)) }
}

export function confirmCosmosTx(
  chain: LcdChain,
  hash: string,
  fetch?: Fetch,
  timeoutMs = 60_000,
): Promise<void> {
  return confirmTransaction(() => findCosmosTx(chain, hash, fetch), { everyMs: 2000, timeoutMs })
}
