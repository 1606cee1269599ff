import { activeChain } from '#chains/activeChain.ts'
import { sendSolana } from '#chains/solana/sendSolana.ts'
import { latestSolanaBlockhash } from '#chains/solana/solanaTransfer.ts'
import { compileSolanaMessage } from '#core/chains/solana/compileSolanaMessage.ts'
import { pqVaultCloseBufferIx } from '#core/pq/vault/vaultInstructions.ts'
import type { Outcome } from '#lib/outcome.ts'
import { withLock } from '#lib/withLock.ts'

import { vaultLock, type VaultRequest } from './runForPayer.ts'
import { refuseFailing } from './simulateVaultTx.ts'

/** Closes upload buffers, whose rent goes back to the main account. Never throws. */
export function cleanupPqSolana(
  { account, keyring, intent, onProgress }: VaultRequest,
  slots: readonly number[],
): Promise<Outcome> {
  const chain = activeChain('solana')
  const payer = account.solanaAddress
  const build = async () => {
    const latest = await latestSolanaBlockhash(chain)
    const closings = slots.map((slot) => pqVaultCloseBufferIx(payer, slot))
    return { ...latest, messageBytes: compileSolanaMessage(payer, latest.blockhash, closings) }
  }
  // An action that is uploading right now keeps its buffer.
  return withLock(vaultLock(payer), () =>
    sendSolana({
      chain,
      account,
      keyring,
      intent,
      onProgress,
      build,
      check: (message) => refuseFailing(chain, message),
    }),
  )
}
