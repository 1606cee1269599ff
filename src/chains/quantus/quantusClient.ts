import { blake2b } from '@noble/hashes/blake2.js'

import { sureEnd } from '#chains/agreed.ts'
import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { onlyFrom } from '#chains/onlyFrom.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { submitInTurn } from '#chains/sending/submitInTurn.ts'
import { quantus } from '#config/deployment/quantus.ts'
import { quantusAddressToAccountId } from '#core/chains/quantus/quantusAddress.ts'
import { encodeQuantusExtrinsic } from '#core/chains/quantus/quantusTransfer.ts'
import type { QuantusTransfer } from '#keyring/core/signRequests.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { toLittleEndian } from '#lib/bytes/littleEndian.ts'
import { bytesTo0x, bytesToHex, hexToBytes, isHex } from '#lib/encoding/hex.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import { askQuantusNode, quantusRpc } from './quantusRpc.ts'

export type QuantusSignContext = Omit<QuantusTransfer, 'recipient' | 'amountPlanck' | 'keepAlive'>

/** The newest blocks may still be replaced, and a transfer that names a lost one is void. */
const BLOCKS_BEHIND = 3
/** Half of what the network aims for. */
export const FAST_BLOCK_MS = 6000
/** Up to so many are read without looking for the first one. */
const MOST_SEARCHED = 100
/** How far clocks may be apart, and the blocks of that time. */
const CLOCK_ERROR_MS = 3 * 60_000
const SPARE_BLOCKS = 2 * (CLOCK_ERROR_MS / FAST_BLOCK_MS)
const SYSTEM_EVENTS = '0x26aa394eea5630e07c48ae0c9558cef780d41e5e16056765bc8461851072c9d7'
/** In a signed extrinsic, after its length, version and kind of address. */
const SENDER_AT = 6
const SIGNATURE_BYTES = 4627
const PUBLIC_KEY_BYTES = 2592

export async function getQuantusSignContext(address: string, fetch?: Fetch): Promise<QuantusSignContext> {
  const [genesisHash, nonce, head, runtime] = await Promise.all([
    blockHashAt(0, fetch),
    quantusRpc('system_accountNextIndex', [address], fetch),
    headNumber(fetch),
    quantusRpc('state_getRuntimeVersion', [], fetch).then(asRecord),
  ])
  if (genesisHash.toLowerCase() !== quantus.genesis) throw new UserError('The Quantus RPC is not on mainnet')
  const blockNumber = Math.max(0, head - BLOCKS_BEHIND)
  return {
    nonce: Number(requiredUnits(nonce, 'Quantus')),
    genesisHash,
    blockHash: await blockHashAt(blockNumber, fetch),
    blockNumber,
    period: quantus.eraPeriod,
    specVersion: Number(requiredUnits(runtime['specVersion'], 'Quantus')),
    transactionVersion: Number(requiredUnits(runtime['transactionVersion'], 'Quantus')),
  }
}

/** In planck. The fee depends on length and call only, so the node gets zeros for key and signature: nothing it could submit. */
export async function quantusFee(from: string, transfer: QuantusTransfer, fetch?: Fetch): Promise<bigint> {
  const recipient = quantusAddressToAccountId(transfer.recipient)
  const unsigned = encodeQuantusExtrinsic(
    { ...transfer, recipient, amount: transfer.amountPlanck, tip: 0n },
    {
      accountId: quantusAddressToAccountId(from),
      publicKey: new Uint8Array(PUBLIC_KEY_BYTES),
      signature: new Uint8Array(SIGNATURE_BYTES),
    },
  )
  const info = await quantusRpc('payment_queryInfo', [bytesTo0x(unsigned)], fetch)
  return requiredUnits(asRecord(info)['partialFee'], 'Quantus')
}

/** Gives the hash once a node has the extrinsic, also from before. A node's "no" is a `ServiceRefusal`. */
export async function submitQuantusExtrinsic(extrinsic: string, fetch?: Fetch): Promise<string> {
  const hash = quantusExtrinsicHash(extrinsic)
  await submitInTurn(quantus.nodes, async (node) => {
    try {
      const taken = await askQuantusNode(node, 'author_submitExtrinsic', [extrinsic], fetch)
      if (asText(taken).toLowerCase() !== hash) throw new TypeError('Quantus RPC: unreadable answer')
    } catch (error) {
      if (!(error instanceof ServiceRefusal && /already imported/i.test(error.message))) throw error
    }
  })
  return hash
}

export const quantusExtrinsicHash = (extrinsic: string): string =>
  bytesTo0x(blake2b(hexToBytes(extrinsic), { dkLen: 32 }))

/**
 * Nodes keep no index by hash, so this reads the pool and then every block of the transfer's era, which begins at
 * `fromBlock`. In that order, one that moves from the pool into a block meanwhile is still seen.
 */
export async function findQuantusTransfer(
  hash: string,
  fromBlock: number,
  fetch?: Fetch,
  last = fromBlock + quantus.eraPeriod,
): Promise<TransactionState> {
  const search = (from: Fetch | undefined) => searchBlocks(hash, fromBlock, last, from)
  // A node may be on a fork of its own.
  return sureEnd(await search(fetch), { rpcs: quantus.nodes }, ({ rpcs }) => search(onlyFrom(rpcs, fetch)))
}

async function searchBlocks(
  hash: string,
  first: number,
  last: number,
  fetch: Fetch | undefined,
): Promise<TransactionState> {
  const isIt = (extrinsic: string) => quantusExtrinsicHash(extrinsic) === hash
  const waiting = await quantusRpc('author_pendingExtrinsics', [], fetch)
  if (!Array.isArray(waiting)) throw new TypeError('Quantus RPC: no list of extrinsics')
  if (waiting.map(asText).some(isIt)) return { is: 'pending' }
  const head = await headNumber(fetch)
  for (let number = first; number <= Math.min(head, last); number++) {
    const blockHash = await blockHashAt(number, fetch)
    const extrinsics = await extrinsicsOf(blockHash, fetch)
    const place = extrinsics.findIndex(isIt)
    if (place >= 0) return resultOf(extrinsics[place] ?? '', place, blockHash, fetch)
  }
  return { is: head > last + BLOCKS_BEHIND ? 'expired' : 'missing' }
}

/**
 * For a transfer of another page, which knew its first block: here the time has to tell. Where this device's clock disagrees
 * with the network's, what isn't found is never called expired.
 */
export async function findQuantusPayment(
  { hash, at }: { readonly hash: string; readonly at: number },
  fetch?: Fetch,
): Promise<TransactionState> {
  const head = await headNumber(fetch)
  const now = Date.now()
  const oldest = Math.max(0, head - Math.ceil((now - at) / FAST_BLOCK_MS) - BLOCKS_BEHIND)
  if (head - oldest <= MOST_SEARCHED) return findQuantusTransfer(hash, oldest, fetch)
  const isClockRight = Math.abs(now - (await timeOfBlock(head, fetch))) < CLOCK_ERROR_MS
  const first = await lastBlockBefore(at - CLOCK_ERROR_MS, oldest, head, fetch)
  const found = await findQuantusTransfer(hash, first, fetch, first + quantus.eraPeriod + SPARE_BLOCKS)
  return found.is === 'expired' && !isClockRight ? { is: 'missing' } : found
}

/** Between `low`, which is older, and `high`. */
async function lastBlockBefore(
  ms: number,
  low: number,
  high: number,
  fetch: Fetch | undefined,
): Promise<number> {
  if (high - low <= 1) return low
  const middle = Math.floor((low + high) / 2)
  const isBefore = (await timeOfBlock(middle, fetch)) < ms
  return isBefore ? lastBlockBefore(ms, middle, high, fetch) : lastBlockBefore(ms, low, middle, fetch)
}

/** Every block begins with the time, in milliseconds: a compact number of six bytes. */
async function timeOfBlock(number: number, fetch: Fetch | undefined): Promise<number> {
  const [first] = await extrinsicsOf(await blockHashAt(number, fetch), fetch)
  const bytes = /0b([0-9a-f]{12})$/i.exec(first ?? '')?.[1]
  if (bytes === undefined) throw new TypeError('Quantus RPC: a block without its time')
  return Number(`0x${bytesToHex(hexToBytes(bytes).toReversed())}`)
}

async function extrinsicsOf(blockHash: string, fetch: Fetch | undefined): Promise<readonly string[]> {
  const { extrinsics } = asRecord(asRecord(await quantusRpc('chain_getBlock', [blockHash], fetch))['block'])
  if (!Array.isArray(extrinsics)) throw new TypeError('Quantus RPC: no list of extrinsics')
  return extrinsics.map(asText)
}

/**
 * A block also holds extrinsics that failed, and only its events tell which. Without the runtime's metadata they can't be read
 * one by one, so this looks for the bytes of the two that matter: first the transfer's own, too long to stand there by chance.
 */
async function resultOf(
  extrinsic: string,
  place: number,
  blockHash: string,
  fetch: Fetch | undefined,
): Promise<TransactionState> {
  const events = asText(await quantusRpc('state_getStorage', [SYSTEM_EVENTS, blockHash], fetch))
  if (!events) throw new TypeError('Quantus RPC: a block without events')
  const eventOf = (pallet: number, event: number, ...fields: Uint8Array[]) =>
    bytesToHex(
      concatBytes(Uint8Array.of(0), toLittleEndian(place, 4), Uint8Array.of(pallet, event), ...fields),
    )
  const sender = hexToBytes(extrinsic).subarray(SENDER_AT, SENDER_AT + 32)
  const transferred = eventOf(quantus.balancesPallet, 2, sender)
  const failed = eventOf(0, 1)
  if (events.includes(transferred) || !events.includes(failed)) return { is: 'done' }
  return { is: 'reverted', error: new Error('Transaction failed on chain') }
}

async function headNumber(fetch: Fetch | undefined): Promise<number> {
  const number = asText(asRecord(await quantusRpc('chain_getHeader', [], fetch))['number'])
  if (!/^0x[0-9a-f]{1,8}$/i.test(number)) throw new TypeError('Quantus RPC: unreadable header')
  return Number(number)
}

async function blockHashAt(number: number, fetch: Fetch | undefined): Promise<string> {
  const hash = asText(await quantusRpc('chain_getBlockHash', [number], fetch))
  if (!isHex(hash, 32)) throw new TypeError('Quantus RPC: unreadable block hash')
  return hash
}
