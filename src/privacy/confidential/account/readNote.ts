import { getAbiItem, isAddressEqual } from 'viem'

import { readLogs } from '#chains/evm/readLogs.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { hexToBytes, type Hex } from '#lib/encoding/hex.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'
import { wrapperV3Abi } from '#privacy/confidential/contracts/confidentialAbis.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

import type { SealedNote } from './openPendingEntries.ts'

export interface NotePlace {
  readonly wrapper: Hex
  readonly to: Hex
  readonly index: bigint
  /** The block in which it was queued. */
  readonly block: bigint
}

/** A note that can't be found ends the read: it must never pass for one that doesn't open. */
export async function readNote(chain: ChainDescriptor, place: NotePlace): Promise<SealedNote> {
  for (let failures = 0; ;) {
    // Each try begins with another node, since a lagging one may not have the block's logs yet.
    const found = await findNote(startingWith(chain, failures), place).catch((error: unknown) => {
      if (failures === TRIES - 1) throw error
      return undefined
    })
    if (found) return found
    failures += 1
    if (failures === TRIES)
      throw new UserError(t('noteMissing', { index: place.index, block: place.block }), {
        code: 'note-missing',
      })
    await pause(400 * failures)
  }
}

const TRIES = 3

/** `undefined` when the node doesn't have it. */
export async function findNote(
  chain: ChainDescriptor,
  { wrapper, to, index, block }: NotePlace,
): Promise<SealedNote | undefined> {
  const logs = await readLogs(chain, {
    address: wrapper,
    event: NOTED,
    args: { to, index },
    fromBlock: block,
    toBlock: block,
  })
  const found = logs.find(
    ({ address, blockNumber, args }) =>
      isAddressEqual(address, wrapper) &&
      blockNumber === block &&
      isAddressEqual(args.to, to) &&
      args.index === index &&
      args.ciphertext !== '0x',
  )
  return found && { ciphertext: hexToBytes(found.args.ciphertext), from: found.args.from }
}

const NOTED = getAbiItem({ abi: wrapperV3Abi, name: 'Noted' })

function startingWith(chain: ChainDescriptor, at: number): ChainDescriptor {
  const { rpcs } = chain
  const first = at % rpcs.length
  return first === 0 ? chain : { ...chain, rpcs: [...rpcs.slice(first), ...rpcs.slice(0, first)] }
}
