// The contract keeps where each chunk was stored, not its bytes: those are in the input of the transaction.

import { getAbiItem } from 'viem'
import { getTransaction, getTransactionReceipt, readContract } from 'viem/actions'

import { readKnownLogs } from '#chains/evm/readLogs.ts'
import { monadChain, monadClient } from '#chains/mail/monadChain.ts'
import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import { isSameAddress } from '#core/social/transactionFields.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { findChunkInCalldata } from './findChunkInCalldata.ts'
import { inscriptionContract } from './inscriptionContract.ts'
import { t } from './texts.ts'

export interface StoredChunk {
  /** SHA-256 of its bytes. */
  readonly digest: Hex
  /** The block of the transaction that carried it. */
  readonly block: bigint
  /** In bytes. */
  readonly size: number
}

/** The node has pruned the block, or doesn't have it yet. */
export const CHUNK_MISSING = 'chunk-missing'
const LISTED_AT_ONCE = 100

export async function chunkList(id: Hex, from: number, count: number): Promise<StoredChunk[]> {
  const starts = Array.from(
    { length: Math.ceil(count / LISTED_AT_ONCE) },
    (_, at) => from + at * LISTED_AT_ONCE,
  )
  const slices = await Promise.all(
    starts.map(async (start) => {
      const wanted = Math.min(LISTED_AT_ONCE, from + count - start)
      const [digests, blocks, sizes] = await readContract(monadClient(), {
        ...inscriptionContract(),
        functionName: 'chunksOf',
        args: [id, start, wanted],
      })
      if (digests.length !== wanted) throw new UserError(t('fewerChunks'), { code: CHUNK_MISSING })
      return digests.map((digest, at) => ({ digest, block: blocks[at] ?? 0n, size: sizes[at] ?? 0 }))
    }),
  )
  return slices.flat()
}

/** With `gasCap`, a transaction that used more is not fetched: its input may be far larger than the chunk. */
export async function fetchChunk(
  id: Hex,
  index: number,
  { digest, block, size }: StoredChunk,
  gasCap?: bigint,
): Promise<Uint8Array> {
  const { address } = inscriptionContract()
  const logs = await readKnownLogs(monadChain(), {
    address,
    event: getAbiItem({ abi: INSCRIPTION_ABI, name: 'Chunk' }),
    args: { id, index },
    fromBlock: block,
    toBlock: block,
  })
  for (const { transactionHash: hash, blockNumber, ...log } of logs) {
    if (!hash || blockNumber !== block || !isSameAddress(log.address, address)) continue
    if (gasCap !== undefined) {
      const { gasUsed } = await getTransactionReceipt(monadClient(), { hash })
      if (!(gasUsed <= gasCap)) throw new UserError(t('tooLargeToPreview'))
    }
    const { input } = await getTransaction(monadClient(), { hash })
    const found = findChunkInCalldata(hexToBytes(input), hexToBytes(digest), size)
    if (found) return found
  }
  throw new UserError(t('chunkMissing'), { code: CHUNK_MISSING })
}
