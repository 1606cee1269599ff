// The bucket contract on Monad, without a relay. Anybody can post anything into any bucket: what a payload means is for
// the caller to find out.

import { KovraFault } from '#passwords/core/KovraFault.ts'
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { type ContractFunctionParameters, encodeFunctionData, getAbiItem, parseAbi } from 'viem'
import { getBlock, getBlockNumber, multicall, readContract } from 'viem/actions'

import { agreed } from '#chains/agreed.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { isFeeShort } from '#chains/evm/feeShort.ts'
import { readKnownLogs } from '#chains/evm/readLogs.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { mail as deployment } from '#config/deployment/mail.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { MULTICALL3 } from '#core/chains/multicall3.ts'
import { MAIL_ABI as abi } from '#core/mail/mailContract.ts'
import { signTransactionWith } from '#keyring/evm/signEvmTransaction.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import type {
  BlockCounts,
  BucketClient,
  BucketLog,
  BucketReader,
  PostItem,
  Posted,
} from '#passwords/core/BucketClient.ts'
import { MAX_PAYLOAD, MAX_POST_ITEMS } from '#passwords/core/constants.ts'
import { DearPostError } from '#passwords/session/errors.ts'

interface BucketClientOptions {
  readonly rpcUrl: string
  /** Signs and pays for posts. Without it the client only reads. */
  readonly storageKey?: Uint8Array
  /** The most that a post may cost, in wei. A dearer one fails with a `DearPostError`, and is never signed. */
  readonly maxFee?: bigint
  /**
   * Defaults to `monadChain()`. Its nodes serve as fallbacks if `rpcUrl` is one of them.
   */
  readonly chain?: ChainDescriptor
  /** The contract's address. */
  readonly mail?: Hex | ''
}

/**
 * What a call to the contract needs. It is made per call, once the address is known not to be
 * empty.
 */
interface Contract {
  readonly chain: ChainDescriptor
  readonly address: Hex
}

/**
 * Buckets per multicall: 450 of them take three requests, of 200, 200 and 50.
 */
const COUNT_BATCH = 200
const NODE_BLOCK = {
  address: MULTICALL3,
  abi: parseAbi(['function getBlockNumber() view returns (uint256)']),
  functionName: 'getBlockNumber',
} as const
/** Also how many log requests run at once. */
const READ_PAGE = 16
/**
 * How far behind the newest block counts as final when the node doesn't answer for the `finalized`
 * tag.
 */
const FINALITY_MARGIN = 3
const GAS_MARGIN_PERCENT = 15

export const UNAVAILABLE = "Kovra isn't available in this version"

/**
 * `others` is a client like this one for the remaining nodes, without the storage key, so it can't
 * post. Each step drops a node, which ends the recursion: with nodes a, b, c and `rpcUrl` b, the
 * order is b, a, c; `others` asks a, and its own `others` asks c.
 */
export function createBucketClient(options: BucketClientOptions): Required<BucketClient> {
  const { rpcUrl, storageKey, maxFee, chain: known = monadChain(), mail = deployment.contract } = options
  const chain = { ...known, rpcs: nodesFor(rpcUrl, known) }
  const [, ...rpcs] = chain.rpcs
  // Checked at each call and not on creation, so a client without an address can be built, and its
  // methods that need the contract reject with `unavailable`.
  const contract = (): Contract => {
    if (!mail) throw new KovraFault('unavailable', UNAVAILABLE)
    return { chain, address: mail }
  }
  return {
    post: async (items) => post(contract(), items, storageKey, maxFee),
    blockCount: async (bucket) => blockCount(contract(), bucket),
    blockCounts: async (buckets) => blockCounts(contract(), buckets),
    read: async (bucket, from, count) => read(contract(), bucket, from, count),
    finalizedBlock: () => finalizedBlock(chain),
    // The chain counts in seconds, the caller gets milliseconds.
    blockTime: async () => Number((await getBlock(evmClient(chain))).timestamp) * 1000,
    others: rpcs[0] ? createBucketClient({ rpcUrl: rpcs[0], chain: { ...known, rpcs }, mail }) : undefined,
  }
}

/** A node of the person's own gets no fallback: whoever is asked learns which buckets are theirs. */
function nodesFor(rpcUrl: string, { rpcs }: ChainDescriptor): string[] {
  // With nodes a and b, a `rpcUrl` of b gives b, a; one that isn't in the list stands alone.
  return rpcs.includes(rpcUrl) ? [...new Set([rpcUrl, ...rpcs])] : [rpcUrl]
}

/** What two nodes say of the buckets, or the only one. */
export function agreedOnBuckets<Answer>(
  rpcUrl: string,
  read: (node: BucketReader) => Promise<Answer>,
): Promise<Answer> {
  const chain = monadChain()
  return agreed({ ...chain, rpcs: nodesFor(rpcUrl, chain) }, (one, node) =>
    read(createBucketClient({ rpcUrl: node, chain: one })),
  )
}

/**
 * Turns each outcome of `sendCall` into a `Posted` or an error. `postData` checks the items before
 * anything is sent.
 */
async function post(
  { chain, address }: Contract,
  items: readonly PostItem[],
  storageKey: Uint8Array | undefined,
  maxFee: bigint | undefined,
): Promise<Posted> {
  if (!storageKey) throw new Error('this chain is read-only (no storage key)')
  const outcome = await sendCall({
    chain,
    call: { to: address, data: postData(items) },
    signer: {
      address: evmAddress(evmAccountId(secp256k1.getPublicKey(storageKey, false))),
      // The limit is checked here because gas and price are settled by now and nothing is signed
      // yet. The fee is the most that the transaction can cost: 700,000 gas at 100 gwei is 0.07
      // MON, which a limit of 0.06 refuses. A fee equal to the limit passes.
      sign: async (transaction) => {
        const { gas = 0n, maxFeePerGas, gasPrice } = transaction
        const fee = gas * (maxFeePerGas ?? gasPrice ?? 0n)
        if (maxFee !== undefined && fee > maxFee) throw new DearPostError(fee)
        return signTransactionWith(transaction, storageKey)
      },
    },
    gas: { marginPercent: GAS_MARGIN_PERCENT },
    errorAbi: abi,
  })
  if (outcome.is === 'done') return { tx: outcome.hash, block: Number(outcome.receipt.blockNumber) }
  if (outcome.is === 'reverted')
    throw new KovraFault('reverted', `Kovra post reverted (${outcome.hash})`, { words: outcome.hash })
  const cause = outcome.error
  // The transaction may still land, so this must not read as a plain failure: whoever simply
  // repeats the post could pay twice.
  if (outcome.is === 'unsure') throw unconfirmed(cause)
  throw isFeeShort(cause) ? new KovraFault('unfunded', UNFUNDED, {}, { cause }) : cause
}

/** The pipeline's own sentence would send the person to look at their wallet's balance. */
const UNFUNDED = 'the storage address has too little MON for the fee. Send it a little and try again'

export const unconfirmed = (cause?: unknown) =>
  new KovraFault(
    'unconfirmed',
    "Kovra couldn't confirm that this reached the chain. It may still arrive: sync before you try again",
    {},
    { cause },
  )

/**
 * Throws on an empty or oversized list, and on an empty or oversized payload. One item goes
 * through `post`, several through `postMany`, in one transaction.
 */
function postData(items: readonly PostItem[]): Hex {
  const [first, ...more] = items
  if (!first || items.length > MAX_POST_ITEMS)
    throw new Error(`post 1–${MAX_POST_ITEMS} envelopes per transaction`)
  if (items.some(({ payload }) => payload.length === 0 || payload.length > MAX_PAYLOAD))
    throw new Error('envelope size out of range')
  if (more.length === 0)
    return encodeFunctionData({ abi, functionName: 'post', args: [first.bucket, bytesTo0x(first.payload)] })
  // Two parallel lists: the payload at an index belongs to the bucket at the same index, so both
  // must keep the order of `items`.
  const args = [items.map(({ bucket }) => bucket), items.map(({ payload }) => bytesTo0x(payload))] as const
  return encodeFunctionData({ abi, functionName: 'postMany', args })
}

const countCall = (address: Hex, bucket: Hex) =>
  ({ address, abi, functionName: 'blockCount', args: [bucket] }) as const

async function blockCount({ chain, address }: Contract, bucket: Hex): Promise<number> {
  return Number(await readContract(evmClient(chain), countCall(address, bucket)))
}

/** The block comes in the same answer, as another node may be ahead of the one that counts. */
async function blockCounts({ chain, address }: Contract, buckets: readonly Hex[]): Promise<BlockCounts> {
  const counts: number[] = []
  let block = Infinity
  for (let at = 0; at < buckets.length; at += COUNT_BATCH) {
    const batch = buckets.slice(at, at + COUNT_BATCH).map((bucket) => countCall(address, bucket))
    const contracts: ContractFunctionParameters[] = [NODE_BLOCK, ...batch]
    // `batchSize: 0` keeps viem from splitting the calls by size; split up, the block number and
    // the counts could come from different blocks. With `allowFailure: false` the results are bare
    // values, and one failed call rejects the whole batch.
    const [known, ...counted] = await multicall(evmClient(chain), {
      contracts,
      allowFailure: false,
      batchSize: 0,
    })
    counts.push(...counted.map(Number))
    // The lowest block holds for all batches: if one was answered at block 120 and the next at
    // 118, the result says 118.
    block = Math.min(block, Number(known))
  }
  return { counts, block }
}

/**
 * `from` and `count` are positions in the bucket's list of blocks, not block numbers. From 5, a
 * count of 20 is read as 16 blocks at 5 and then 4 at 21. Pages run one after another, and the
 * logs keep the order of the blocks.
 */
async function read(contract: Contract, bucket: Hex, from: number, count: number): Promise<BucketLog[]> {
  const found: BucketLog[] = []
  for (let at = from; at < from + count; at += READ_PAGE) {
    const asked = Math.min(READ_PAGE, from + count - at)
    const blocks = await readContract(evmClient(contract.chain), {
      address: contract.address,
      abi,
      functionName: 'blocksOf',
      args: [bucket, BigInt(at), BigInt(asked)],
    })
    const logs = await Promise.all(blocks.slice(0, asked).map((block) => logsAt(contract, bucket, block)))
    found.push(...logs.flat())
    // A short page means that the bucket's list has ended.
    if (blocks.length < asked) break
  }
  return found
}

/**
 * Reads one bucket's posts in one block. Address, bucket and block are compared again on the
 * answer, in lower case where the spelling of hex may differ, so a node that ignores part of the
 * query can't slip in other logs.
 */
async function logsAt({ chain, address }: Contract, bucket: Hex, block: bigint): Promise<BucketLog[]> {
  const [event, topic] = [getAbiItem({ abi, name: 'Envelope' }), bucket.toLowerCase() as Hex]
  const logs = await readKnownLogs(chain, {
    address,
    event,
    args: { bucket: topic },
    fromBlock: block,
    toBlock: block,
  })
  const posts = logs.filter(
    (log) =>
      log.address.toLowerCase() === address.toLowerCase() &&
      log.args.bucket.toLowerCase() === topic &&
      log.blockNumber === block,
  )
  // The contract lists the block, so a node without its logs is lagging. Taking that as "empty" would skip the posts.
  if (posts.length === 0)
    throw new KovraFault('nodeLags', `the network's node has no logs for block ${block} yet`, {
      count: String(block),
    })
  return posts.map(({ args, logIndex, transactionHash }) => ({
    bucket,
    payload: hexToBytes(args.payload),
    block: Number(block),
    logIndex: logIndex ?? 0,
    tx: transactionHash ?? '0x',
  }))
}

/**
 * `hasForGood` holds a post's block against this number. Without the tag, a newest block of 1000
 * gives 997, and never less than 0. `cacheTime: 0` makes viem ask the node instead of reusing a
 * recent block number.
 */
async function finalizedBlock(chain: ChainDescriptor): Promise<number> {
  const client = evmClient(chain)
  const tagged = await getBlock(client, { blockTag: 'finalized' }).catch(() => undefined)
  if (typeof tagged?.number === 'bigint') return Number(tagged.number)
  return Math.max(0, Number(await getBlockNumber(client, { cacheTime: 0 })) - FINALITY_MARGIN)
}
