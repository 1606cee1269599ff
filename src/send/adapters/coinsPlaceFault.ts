import { activeChain } from '#chains/activeChain.ts'
import { nearAccountExists } from '#chains/near/nearAccountReads.ts'
import { nearT } from '#chains/near/texts.ts'
import { assertFreeVaultAddress } from '#chains/utxo/assertFreeVaultAddress.ts'
import { accountOwner } from '#chains/solana/solanaTransfer.ts'
import { isImplicitNearAccount } from '#core/chains/near/nearAccountId.ts'
import { isTokenProgram } from '#core/chains/solana/programIds.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { isUserError } from '#lib/UserError.ts'

import { transferT as t } from './texts.ts'

/**
 * What speaks against having a service pay out to this address. On Solana, explorers show a wallet's token accounts beside
 * it, and what is paid to one of them hardly comes out again. An address of one's own Bitcoin vault takes a single deposit, and a
 * name on NEAR has to be somebody's.
 */
export async function coinsPlaceFault(
  network: string,
  to: string,
  solana = activeChain('solana'),
): Promise<string | undefined> {
  if (network === 'bitcoin')
    return assertFreeVaultAddress({ keyring }, to).then(
      () => undefined,
      (error: unknown) => (isUserError(error) ? error.message : undefined),
    )
  if (network === 'near') {
    // Whoever takes a mistyped name later would have what was paid to it.
    const isSomebody = isImplicitNearAccount(to) || (await nearAccountExists(to).catch(() => true))
    return isSomebody ? undefined : nearT('noNamedAccount')
  }
  if (network !== 'solana') return undefined
  // A node that is silent just now says nothing against anybody.
  const owner = await accountOwner(solana, to).catch(() => undefined)
  return isTokenProgram(owner) ? t('plan.coinsPlace') : undefined
}
