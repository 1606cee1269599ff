import { sureEnd } from '#chains/agreed.ts'
import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { submitInTurn } from '#chains/sending/submitInTurn.ts'
import { coinSendT as t } from '#chains/sending/texts.ts'
import { chainNodes } from '#config/deployment/chainNodes.ts'
import {
  ALGORAND_MAINNET_GENESIS,
  type AlgorandTxnSpec,
  LEAST_FEE,
} from '#core/chains/algorand/algorandTransaction.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { fetchReply } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { pollUntil } from '#lib/poll.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import { algodFind, algodGet, toBigInt } from './algodGet.ts'

export type AlgorandParams = Pick<
  AlgorandTxnSpec,
  'fee' | 'firstValid' | 'lastValid' | 'genesisId' | 'genesisHash'
>

const { nodes, indexers, explorer } = chainNodes.algorand
/** 0.1 ALGO. All that a transaction offers is taken, and a coin is added without a review: one node could name everything. */
const MOST_FEE = 100_000n
const TRANSFER_BYTES = 260n
/** About a minute: a refused payment that can still land holds up the next one to the same address. */
const VALID_ROUNDS = 20n
/** Rounds take about 2.8 s. */
const SLOW_ROUND_MS = 3000

export async function getAlgorandParams(fetch?: Fetch): Promise<AlgorandParams> {
  const params = await algodGet(nodes, '/v2/transactions/params', fetch)
  if (params['genesis-hash'] !== ALGORAND_MAINNET_GENESIS) throw new UserError(t('algorand.notMainnet'))
  const least = toBigInt(params['min-fee']) || LEAST_FEE
  const bySize = toBigInt(params['fee']) * TRANSFER_BYTES
  const asked = bySize > least ? bySize : least
  const firstValid = requiredUnits(params['last-round'], 'Algorand')
  return {
    fee: asked < MOST_FEE ? asked : MOST_FEE,
    firstValid,
    lastValid: firstValid + VALID_ROUNDS,
    genesisId: asText(params['genesis-id']),
    genesisHash: ALGORAND_MAINNET_GENESIS,
  }
}

/** By this device's clock, no block can take a transaction with parameters read just now any more. */
export const algorandValidUntilMs = ({ firstValid, lastValid }: AlgorandParams): number =>
  Date.now() + Number(lastValid - firstValid) * SLOW_ROUND_MS

/** Offers one transaction or a group, each in base64. Returns once a node has it, also from before. */
export function submitAlgorandTxns(
  signed: readonly string[],
  fetch: Fetch = serviceFetch.node,
): Promise<void> {
  const post = { type: 'application/x-binary', body: concatBytes(...signed.map(base64ToBytes)) }
  return submitInTurn(nodes, async (node) => {
    const { ok, status, text, json } = await fetchReply(`${node}/v2/transactions`, { fetch, post })
    const { txId, message } = asRecord(json)
    const reason = asText(message) || text
    if ((ok && asText(txId)) || /already in ledger/.test(reason)) return
    throw status === 400 ? friendlyAlgodError(reason) : new Error(`Algorand node: HTTP ${status}`)
  })
}

const KNOWN_REASONS = [
  [/below min/i, 'algorand.belowMinimum'],
  [/must optin|asset .{0,200} missing from|receiver error.{0,200}asset/i, 'algorand.receiverNotOptedIn'],
  [/overspend/i, 'algorand.overspend'],
  [/txn dead|round .{0,200} outside/i, 'algorand.expired'],
  [/logic eval error/i, 'algorand.priceMoved'],
] as const

/** Our sentence for a node's refusal, or else its own words. */
export function friendlyAlgodError(reason: string): Error {
  const [, key] = KNOWN_REASONS.find(([pattern]) => pattern.test(reason)) ?? []
  if (key) return new UserError(t(key), { cause: reason })
  return new ServiceRefusal('Algorand', reason.length > 220 ? `${reason.slice(0, 220)}…` : reason)
}

/** False when no block has it after about so many rounds. Throws when the pool has dropped it. */
export async function waitAlgorandConfirmation(txid: string, rounds = 12, fetch?: Fetch): Promise<boolean> {
  const check = async () => {
    const pending = await readPending(txid, fetch)
    return pending?.isConfirmed || pending?.poolError ? pending : undefined
  }
  const ended = await pollUntil(check, { everyMs: 1500, timeoutMs: rounds * 3500 })
  if (ended && !ended.isConfirmed) throw friendlyAlgodError(ended.poolError)
  return ended !== undefined
}

/** A node forgets after a while, so only an indexer can say that no block has it. */
export async function findAlgorandTxn(
  txid: string,
  lastValid?: bigint,
  fetch?: Fetch,
): Promise<TransactionState> {
  const pending = await readPending(txid, fetch)
  if (pending && !pending.poolError) return { is: pending.isConfirmed ? 'done' : 'pending' }
  const search = async (servers: readonly string[]): Promise<TransactionState> => {
    const indexed = await algodGet(servers, `/v2/transactions?txid=${encodeURIComponent(txid)}`, fetch)
    if (asList(indexed['transactions']).some((one) => asRecord(one)['id'] === txid)) return { is: 'done' }
    const round = requiredUnits(indexed['current-round'], 'Algorand')
    return { is: lastValid !== undefined && round > lastValid ? 'expired' : 'missing' }
  }
  return sureEnd(await search(indexers), { rpcs: indexers }, ({ rpcs }) => search(rpcs))
}

async function readPending(txid: string, fetch: Fetch | undefined) {
  const found = await algodFind(nodes, `/v2/transactions/pending/${encodeURIComponent(txid)}`, fetch)
  if (!found) return undefined
  return { isConfirmed: toBigInt(found['confirmed-round']) > 0n, poolError: asText(found['pool-error']) }
}

export const algorandExplorerTx = (id: string) => `${explorer}/tx/${encodeURIComponent(id)}`
export const algorandExplorerAccount = (address: string) =>
  `${explorer}/account/${encodeURIComponent(address)}`
export const algorandExplorerAsset = (id: bigint) => `${explorer}/asset/${id}`
