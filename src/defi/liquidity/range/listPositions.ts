import { type Address, isAddressEqual, maxUint256 } from 'viem'
import { readContract } from 'viem/actions'

import { agreed } from '#chains/agreed.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { unlessRefused } from '#defi/liquidity/unlessRefused.ts'
import { allReadable } from '#lib/allReadable.ts'
import { UserError } from '#lib/UserError.ts'

import { addPositionIds, adoptMints, forgetPositionIds, loadPositionIds } from './positionIds.ts'
import { v4StepT as t } from './stepTexts.ts'
import { POSITIONS, readPosition, type V4Position } from './v4Reads.ts'

/** Newest first. Ids that have left the wallet are forgotten; one that can't be read is only left out. Throws when none can. */
export async function listPositions(chain: ChainDescriptor, owner: Address): Promise<V4Position[]> {
  await adoptMints(chain, owner)
  const ids = await loadPositionIds(owner)
  if (ids.length === 0) return []
  const nextId = readContract(evmClient(chain), { ...POSITIONS, functionName: 'nextTokenId' })
  const gone: bigint[] = []
  const read = async (id: bigint) => {
    const [isOwn, next] = await Promise.all([owns(chain, owner, id), nextId])
    // A node that is behind the mint refuses its id just as it would a burned one.
    const isHeld = isOwn || id >= next ? isOwn : await ownsForTwo(chain, owner, id)
    if (isHeld) return readPosition(chain, id)
    if (isHeld === false && id < next) gone.push(id)
    return undefined
  }
  const positions = await allReadable(ids.map(read))
  if (gone.length > 0) await forgetPositionIds(owner, gone)
  return positions
}

export async function importPosition(chain: ChainDescriptor, owner: Address, id: bigint): Promise<void> {
  if (id > maxUint256 || !(await owns(chain, owner, id))) throw new UserError(t('notOwned', { id }))
  await addPositionIds(owner, [id])
}

/** The stored id may be all that leads to the position, so no node alone makes the wallet forget it. */
const ownsForTwo = (chain: ChainDescriptor, owner: Address, id: bigint) =>
  agreed(chain, (one) => owns(one, owner, id)).catch(() => undefined)

async function owns(chain: ChainDescriptor, owner: Address, id: bigint): Promise<boolean> {
  const read = readContract(evmClient(chain), { ...POSITIONS, functionName: 'ownerOf', args: [id] })
  const holder = await unlessRefused(read, undefined)
  return holder !== undefined && isAddressEqual(holder, owner)
}
