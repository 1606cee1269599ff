// A post-quantum signature is three times as long as a Solana transaction. So it is uploaded into an account first.

import { compileSolanaMessage, type SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'
import { SYSTEM_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import { pqVaultBufferPda, VAULT_BUFFER_SLOTS } from '#core/pq/vault/vaultAddresses.ts'
import { pqVaultWriteBufferIx } from '#core/pq/vault/vaultInstructions.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { getAccountsBatched } from '#guard/solana/getAccountsBatched.ts'
import { UserError } from '#lib/UserError.ts'

import type { OpenVault } from './runForPayer.ts'
import { vaultT as t } from './texts.ts'

const MOST_TRANSACTION_BYTES = 1232
/** The count of signatures and the one signature. */
const SIGNED_HEAD_BYTES = 65

export const fitsTransaction = (message: Uint8Array): boolean =>
  SIGNED_HEAD_BYTES + message.length <= MOST_TRANSACTION_BYTES

/** The payer's upload buffers that hold something. */
export async function heldBufferSlots(chain: ChainDescriptor, payer: string): Promise<number[]> {
  const slots = Array.from({ length: VAULT_BUFFER_SLOTS }, (_, slot) => slot)
  const buffers = slots.map((slot) => pqVaultBufferPda(payer, slot).address)
  const accounts = await getAccountsBatched(chain, buffers, { withoutData: true })
  return slots.filter((slot) => accounts[slot]?.owner === PQ_VAULT_PROGRAM_ID)
}

export async function findFreeBufferSlot({ chain, info }: OpenVault): Promise<number> {
  const held = await heldBufferSlots(chain, info.payer)
  for (let slot = 0; slot < VAULT_BUFFER_SLOTS; slot++) if (!held.includes(slot)) return slot
  throw new UserError(t('slotsFull'), { code: 'vault-slots-full' })
}

/** One instruction for each transaction, as large as it can be. */
export function planBufferWrites(payer: string, slot: number, content: Uint8Array): SolanaInstruction[] {
  const write = (offset: number, end: number) =>
    pqVaultWriteBufferIx(payer, {
      slot,
      totalLength: content.length,
      offset,
      chunk: content.subarray(offset, end),
    })
  const writes: SolanaInstruction[] = []
  for (let offset = 0; offset < content.length;) {
    // Any 32 bytes stand for the blockhash. The longer chunk takes one byte more for its length.
    const empty = compileSolanaMessage(payer, SYSTEM_PROGRAM_ID, [write(offset, offset)])
    const end = offset + MOST_TRANSACTION_BYTES - SIGNED_HEAD_BYTES - empty.length - 1
    writes.push(write(offset, end))
    offset = end
  }
  return writes
}

export async function uploadToBuffer(vault: OpenVault, slot: number, content: Uint8Array): Promise<void> {
  vault.tell('upload')
  const [first, ...others] = planBufferWrites(vault.info.payer, slot, content)
  if (!first) return
  await vault.land([first])
  // A node that hasn't seen the new buffer yet would call them wrong.
  await Promise.all(others.map((write) => vault.land([write], { trusting: true })))
}
