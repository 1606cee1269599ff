import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { confirmTransaction } from '#chains/sending/confirmTransaction.ts'
import { isNotFound } from '#chains/sending/isNotFound.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import type { AptosSignature } from '#keyring/core/signRequests.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { jsonOf } from '#lib/http/fetchReply.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'

import { askAptos } from './aptosReads.ts'

/** A transaction in the node's JSON form; numbers are decimal text. */
export interface AptosRequest {
  readonly sender: string
  readonly sequence_number: string
  readonly max_gas_amount: string
  readonly gas_unit_price: string
  readonly expiration_timestamp_secs: string
  readonly payload: {
    readonly type: 'entry_function_payload'
    readonly function: string
    readonly type_arguments: readonly string[]
    readonly arguments: readonly unknown[]
  }
}

export interface AptosTerms {
  readonly sequence: bigint
  readonly maxGas: bigint
  readonly gasUnitPrice: bigint
  readonly expirySecs: number
}

const FALLBACK_GAS_PRICE = 100n
/** Whatever a transaction offers for its gas is taken, and a swap's review doesn't show it: one node could name any price. */
const MOST_GAS_PRICE = 1000n

export async function getAptosLedger(fetch?: Fetch): Promise<{ chainId: number; timeSecs: number }> {
  const { chain_id, ledger_timestamp } = asRecord(jsonOf(await askAptos('', undefined, fetch)))
  return {
    chainId: Number(requiredUnits(chain_id, 'Aptos')),
    timeSecs: Number(requiredUnits(ledger_timestamp, 'Aptos') / 1_000_000n),
  }
}

export const getAptosChainId = async (fetch?: Fetch) => (await getAptosLedger(fetch)).chainId

export async function getAptosSequence(address: string, fetch?: Fetch): Promise<bigint> {
  const reply = await askAptos(`/accounts/${encodeURIComponent(address)}`, undefined, fetch)
  return isNotFound(reply) ? 0n : requiredUnits(asRecord(jsonOf(reply))['sequence_number'], 'Aptos')
}

/** Octas for one unit of gas. Never throws. */
export async function getAptosGasPrice(fetch?: Fetch): Promise<bigint> {
  const reply = await askAptos('/estimate_gas_price', undefined, fetch).catch(() => undefined)
  const price = asUnits(asRecord(reply?.json)['gas_estimate']) || FALLBACK_GAS_PRICE
  return price < MOST_GAS_PRICE ? price : MOST_GAS_PRICE
}

export const buildAptosRequest = (
  sender: string,
  payload: AptosRequest['payload'],
  { sequence, maxGas, gasUnitPrice, expirySecs }: AptosTerms,
): AptosRequest => ({
  sender,
  sequence_number: String(sequence),
  max_gas_amount: String(maxGas),
  gas_unit_price: String(gasUnitPrice),
  expiration_timestamp_secs: String(expirySecs),
  payload,
})

/** The node's signing message. The key ring reads it before it signs. */
export async function encodeAptosSubmission(request: AptosRequest, fetch?: Fetch): Promise<string> {
  const { ok, status, json } = await askAptos('/transactions/encode_submission', request, fetch)
  if (!ok) throw new Error(`Aptos encode_submission failed (HTTP ${status})`)
  if (!asText(json).startsWith('0x')) throw new Error('Aptos: unexpected encode_submission response')
  return asText(json)
}

/** The node's answer, which `aptosMoves` reads. It throws when it can't simulate. */
export async function simulateAptosTx(request: AptosRequest, signed: AptosSignature, fetch?: Fetch) {
  const path = '/transactions/simulate?estimate_gas_unit_price=false&estimate_max_gas_amount=false'
  const reply = await askAptos(path, withSignature(request, signed), fetch)
  const answer = asRecord(asList(jsonOf(reply))[0])
  const { success, vm_status } = answer
  if (typeof success !== 'boolean') throw new TypeError('Aptos: unexpected simulate response')
  return { success, vmStatus: asText(vm_status) || 'unknown', answer }
}

export async function submitAptosTx(
  request: AptosRequest,
  signed: AptosSignature,
  fetch?: Fetch,
): Promise<void> {
  const { ok, status, json } = await askAptos('/transactions', withSignature(request, signed), fetch)
  const { hash, message } = asRecord(json)
  if (ok && asText(hash)) return
  const reason = asText(message)
  // A used sequence number may be this very transaction's.
  if (status === 400 && reason && !/SEQUENCE_NUMBER_TOO_OLD/.test(reason))
    throw new ServiceRefusal('Aptos', reason)
  throw new Error(`Aptos submit failed: ${reason || `HTTP ${status}`}`)
}

const askForTx = (hash: string, fetch?: Fetch) =>
  askAptos(`/transactions/by_hash/${encodeURIComponent(hash)}`, undefined, fetch)

/** One that is in a block, as `aptosMoves` reads it. */
export const getAptosTx = async (hash: string, fetch?: Fetch) => jsonOf(await askForTx(hash, fetch))

export async function findAptosTx(hash: string, fetch?: Fetch): Promise<TransactionState> {
  const reply = await askForTx(hash, fetch)
  if (isNotFound(reply)) return { is: 'missing' }
  const { type, success, vm_status } = asRecord(jsonOf(reply))
  if (type === 'pending_transaction') return { is: 'pending' }
  if (typeof success !== 'boolean') throw new TypeError('Aptos told of a transaction without its result.')
  if (success) return { is: 'done' }
  return {
    is: 'reverted',
    error: new ServiceRefusal('Aptos', (asText(vm_status) || 'aborted').slice(0, 120)),
  }
}

export function confirmAptosTx(hash: string, fetch?: Fetch, timeoutMs = 60_000): Promise<void> {
  return confirmTransaction(() => findAptosTx(hash, fetch), { everyMs: 2000, timeoutMs })
}

const withSignature = (request: AptosRequest, { publicKey, signature }: AptosSignature) => ({
  ...request,
  signature: { type: 'ed25519_signature', public_key: publicKey, signature },
})
