import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { normalizeSuiId, SUI_COIN_TYPE } from '#core/chains/sui/suiCoinType.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'

import { suiGraphql, SuiGraphqlError } from './suiGraphql.ts'

export interface SuiCoin {
  readonly objectId: string
  readonly version: string
  readonly digest: string
  readonly balance: bigint
}

export interface SuiDryRun {
  readonly success: boolean
  /** The owner's own; negative where it pays. */
  readonly changes: readonly { coinType: string; amount: bigint }[]
  readonly error: string | null
}

const FALLBACK_GAS_PRICE = 1000n
/** The service reports its own timeouts as errors too; these say that validators checked the transaction. */
const REFUSED =
  /invalid|unavailable for consumption|not found|already locked|lower than|too low|non-retriable/i

/** The first 50 objects that the service lists, largest first. */
export async function getSuiCoins(
  address: string,
  coinType = SUI_COIN_TYPE,
  fetch?: Fetch,
): Promise<SuiCoin[]> {
  const query = `query($address: SuiAddress!, $type: String!) { address(address: $address) {
    objects(first: 50, filter: { type: $type }) { nodes { address version digest contents { json } } } } }`
  const data = await suiGraphql(query, { address, type: `0x2::coin::Coin<${coinType}>` }, fetch)
  return asList(asRecord(asRecord(data['address'])['objects'])['nodes'])
    .map(asRecord)
    .map((node) => ({
      objectId: asText(node['address']),
      version: String(requiredUnits(node['version'], 'Sui')),
      digest: asText(node['digest']),
      balance: asUnits(asRecord(asRecord(node['contents'])['json'])['balance']) ?? 0n,
    }))
    .filter(({ balance }) => balance > 0n)
    .toSorted((a, b) => Number(b.balance - a.balance))
}

/** MIST for one unit of gas. Never throws. */
export async function getSuiGasPrice(fetch?: Fetch): Promise<bigint> {
  const data = await suiGraphql('{ epoch { referenceGasPrice } }', {}, fetch).catch(() => undefined)
  return asUnits(asRecord(data?.['epoch'])['referenceGasPrice']) ?? FALLBACK_GAS_PRICE
}

/** Never throws: a dry run that could not be made has failed. */
export async function dryRunSuiChanges(txBytesB64: string, owner: string, fetch?: Fetch): Promise<SuiDryRun> {
  const query = `query($transaction: JSON!) { simulateTransaction(transaction: $transaction, checksEnabled: true) {
    effects { status balanceChangesJson executionError { message } } } }`
  try {
    const data = await suiGraphql(query, { transaction: { bcs: { value: txBytesB64 } } }, fetch)
    const effects = asRecord(asRecord(data['simulateTransaction'])['effects'])
    const changes = changesIn(effects, owner)
    return { success: effects['status'] === 'SUCCESS', changes, error: errorOf(effects) || null }
  } catch (error) {
    return { success: false, changes: [], error: error instanceof Error ? error.message : null }
  }
}

/** The same of a transaction that is in a block. Throws while the service doesn't know it. */
export async function getSuiChanges(
  digest: string,
  owner: string,
  fetch?: Fetch,
): Promise<SuiDryRun['changes']> {
  const query = 'query($digest: String!) { transactionEffects(digest: $digest) { balanceChangesJson } }'
  const effects = asRecord((await suiGraphql(query, { digest }, fetch))['transactionEffects'])
  if (!Array.isArray(effects['balanceChangesJson'])) throw new TypeError('Sui told of no changes.')
  return changesIn(effects, owner)
}

const changesIn = (effects: Record<string, unknown>, owner: string): SuiDryRun['changes'] =>
  asList(effects['balanceChangesJson'])
    .map(asRecord)
    .filter(({ address }) => normalizeSuiId(asText(address)) === normalizeSuiId(owner))
    .map(({ coinType, amount }) => ({ coinType: asText(coinType), amount: BigInt(String(amount)) }))

/** The service answers with the transaction's effects. */
export async function broadcastSuiTx(
  txBytesB64: string,
  signature: string,
  fetch?: Fetch,
): Promise<TransactionState> {
  const mutation = `mutation($bytes: Base64!, $signatures: [Base64!]!) {
    executeTransaction(transactionDataBcs: $bytes, signatures: $signatures) {
      effects { status executionError { message } } } }`
  try {
    const data = await suiGraphql(mutation, { bytes: txBytesB64, signatures: [signature] }, fetch)
    return stateOf(asRecord(data['executeTransaction'])['effects'])
  } catch (error) {
    if (!(error instanceof SuiGraphqlError && REFUSED.test(error.message))) throw error
    throw new ServiceRefusal('Sui', error.message.replace('Sui GraphQL: ', ''))
  }
}

export async function findSuiTx(digest: string, fetch?: Fetch): Promise<TransactionState> {
  const query =
    'query($digest: String!) { transactionEffects(digest: $digest) { status executionError { message } } }'
  const { transactionEffects } = await suiGraphql(query, { digest }, fetch)
  return transactionEffects === null ? { is: 'missing' } : stateOf(transactionEffects)
}

function stateOf(effects: unknown): TransactionState {
  const { status } = asRecord(effects)
  if (status === 'SUCCESS') return { is: 'done' }
  if (status !== 'FAILURE') throw new TypeError('Sui told of a transaction without its result.')
  return { is: 'reverted', error: new ServiceRefusal('Sui', errorOf(effects) || status) }
}

const errorOf = (effects: unknown) => asText(asRecord(asRecord(effects)['executionError'])['message'])
