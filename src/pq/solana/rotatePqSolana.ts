import { pqVaultRotateIx } from '#core/pq/vault/vaultInstructions.ts'
import { compileSolanaMessage } from '#core/chains/solana/compileSolanaMessage.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { vaultDeadline } from './executeVaultOp.ts'
import { readVaultState } from './readVaultState.ts'
import { runForPayer, type VaultOutcome, type VaultRequest } from './runForPayer.ts'
import { vaultT as t } from './texts.ts'
import { findFreeBufferSlot, uploadToBuffer } from './uploadToBuffer.ts'

/** Moves the vault to its next everyday key, which the root key signs for. Never throws. */
export function rotatePqSolana(request: VaultRequest): Promise<VaultOutcome> {
  return runForPayer(request, async (vault) => {
    const { chain, info, tell } = vault
    const state = await readVaultState(chain, info.state)
    if (!state) throw new UserError(t('notUsedYet'))
    const validUntil = await vaultDeadline(chain)
    tell('sign')
    const rotation = { nonce: String(state.nonce), validUntil, hotIndex: state.hotIndex }
    const { signature, newHot, newIndex } = await request.keyring.signPqSolanaRotate(
      request.account.id,
      rotation,
    )
    const slot = await findFreeBufferSlot(vault)
    await uploadToBuffer(vault, slot, hexToBytes(signature))
    const rotate = pqVaultRotateIx({
      payer: info.payer,
      vaultId: hexToBytes(info.vaultId),
      slot,
      validUntil,
      newHot: hexToBytes(newHot),
      newIndex,
    })
    return (blockhash) => compileSolanaMessage(info.payer, blockhash, [rotate])
  })
}
