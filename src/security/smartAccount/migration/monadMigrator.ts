import { getTransactionCount } from 'viem/actions'

import { isModalOpen } from '#app/session/modalHolds.ts'
import { biometricSignoffDue } from '#app/session/signingGate.ts'
import { toast } from '#app/ui/toast.ts'
import { activeChain } from '#chains/activeChain.ts'
import { monadPublicClient } from '#chains/evm/monad.ts'
import { nextNonce } from '#chains/evm/nextNonce.ts'
import { withAccountLock } from '#chains/evm/withAccountLock.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { readCode } from '#security/smartAccount/accountReads.ts'
import { PASSKEY_ACCOUNT_V2 } from '#security/smartAccount/passkeyDelegation.ts'
import { passkeyMigrationEnabled, postDelegate } from '#security/smartAccount/passkeyRelay.ts'

import { createPasskeyMigrator, type MigrateAll } from './createPasskeyMigrator.ts'

export function monadMigrator(isStopped: () => boolean): MigrateAll {
  return createPasskeyMigrator({
    migrationEnabled: passkeyMigrationEnabled,
    readCode,
    nonces: async (address) => {
      const latest = await getTransactionCount(monadPublicClient(), { address })
      return { latest, pending: await nextNonce(activeChain('monad'), address).catch(() => latest) }
    },
    holdNonce: (address, work) => withAccountLock(activeChain('monad'), address, work),
    signAuthorization: (accountId, nonce) =>
      keyring.signAuthorization(accountId, PASSKEY_ACCOUNT_V2, MONAD_CHAIN_ID, nonce),
    postDelegate,
    // A signature that is due a passkey check would put a prompt on the screen out of nowhere.
    userBusy: () => isStopped() || isModalOpen() || biometricSignoffDue() || keyring.signingRecently(),
    notify: (text) => toast(text, 'positive'),
    log: console.warn,
  })
}
