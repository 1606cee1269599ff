// The position manager can't list an owner's positions, so the wallet keeps their ids itself.

import type { Address, Hex, TransactionReceipt } from 'viem'

import { foundByAny } from '#chains/agreed.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import { liquidityKeys } from '#config/storageKeys/liquidity.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'

import { mintedTokenIds } from './core/positionCalls.ts'

const MAX_STORED_POSITION_IDS = 500
/** A transaction that nobody has seen by then is long past its deadline. */
const MINT_KEPT_MS = 24 * 3_600_000

const idsOf = (owner: Address) =>
  recordList<string>({
    key: liquidityKeys.positionIds + owner.toLowerCase(),
    keep: MAX_STORED_POSITION_IDS,
    idOf: (id) => id,
    isItem: (id): id is string => typeof id === 'string' && /^\d+$/.test(id),
  })

export const loadPositionIds = async (owner: Address): Promise<bigint[]> =>
  (await idsOf(owner).read()).map(BigInt)

export const addPositionIds = (owner: Address, ids: readonly bigint[]): Promise<void> =>
  idsOf(owner).change((stored) => [...new Set([...ids.map(String), ...stored])])

export const forgetPositionIds = (owner: Address, ids: readonly bigint[]): Promise<void> =>
  idsOf(owner).change((stored) => stored.filter((id) => !ids.includes(BigInt(id))))

interface OpenMint {
  readonly hash: Hex
  readonly atMs: number
}

const mintsOf = (owner: Address) =>
  recordList<OpenMint>({
    key: liquidityKeys.openMints + owner.toLowerCase(),
    keep: 50,
    idOf: ({ hash }) => hash,
    isItem: (item): item is OpenMint => isRecord(item) && typeof item['hash'] === 'string',
  })

/** Before the broadcast: a position's id is only in the receipt, which may come when this page is gone. */
export const noteOpenMint = (owner: Address, hash: Hex): Promise<void> =>
  mintsOf(owner).add({ hash, atMs: Date.now() })

/** Stores the ids of the mints that have landed since. */
export async function adoptMints(chain: ChainDescriptor, owner: Address): Promise<void> {
  const adopt = async ({ hash, atMs }: OpenMint) => {
    try {
      const { receipt } = await readReceipt(chain, hash)
      if (receipt.status === 'success') {
        const ids = await findMinted(chain, owner, receipt)
        if (ids.length === 0) return
        await addPositionIds(owner, ids)
      }
    } catch (error) {
      const isUnknown = error instanceof Error && error.name === 'TransactionReceiptNotFoundError'
      if (!isUnknown || Date.now() - atMs < MINT_KEPT_MS) return
    }
    await mintsOf(owner).change((open) => open.filter((mint) => mint.hash !== hash))
  }
  await Promise.all((await mintsOf(owner).read()).map(adopt))
}

/** Some nodes lose a receipt's logs, and with them the only trace of the position: then the others are asked. */
async function findMinted(chain: ChainDescriptor, owner: Address, receipt: TransactionReceipt) {
  const idsIn = ({ logs }: Partial<TransactionReceipt>) => mintedTokenIds(logs ?? [], owner)
  const ids = idsIn(receipt)
  if (ids.length > 0) return ids
  const found = await foundByAny(chain, async (one) => {
    const told = idsIn((await readReceipt(one, receipt.transactionHash)).receipt)
    return told.length > 0 ? told : undefined
  })
  return found ?? []
}
