import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { isStrongPassword } from '#app/settings/passwordStrength.ts'
import { useRun } from '#app/ui/useRun.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { VaultBlob } from '#keyring/core/vaultRecord.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { isVaultPasswordError } from '#security/isVaultPasswordError.ts'
import { useIsPasskeyWallet } from '#security/useIsPasskeyWallet.ts'
import { walletPasswordOrPasskey } from '#security/walletPasswordOrPasskey.ts'

import { saveJsonBackupFile } from './backupFile.ts'
import { useBackupT } from './texts.ts'

/** `wallet` asks for the wallet's password, `file` for one that is good enough to leave the device. */
export type BackupStep =
  | { at: 'closed'; saved: boolean }
  | { at: 'wallet' }
  | { at: 'file'; why: 'passkey' | 'weak'; walletPassword: string }

export function useBackupFile(
  {
    filePrefix,
    startOpen = false,
    onDone,
  }: {
    filePrefix?: string | undefined
    startOpen?: boolean
    onDone?: (() => void) | undefined
  },
  ring: Pick<KeyringCalls, 'exportVault' | 'confirmPassword'> = keyring,
) {
  const t = useBackupT()
  const [step, go] = useState<BackupStep>(startOpen ? { at: 'wallet' } : { at: 'closed', saved: false })
  const [error, setError] = useState<string>()
  const byPasskey = useIsPasskeyWallet()
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onError: (thrown) => setError(isVaultPasswordError(thrown) ? t('bf.wrongPw') : humanizeError(thrown)),
  })

  const save = async (vault: VaultBlob) => {
    const outcome = await saveJsonBackupFile(vault, filePrefix)
    if (outcome === 'cancelled') {
      go({ at: 'wallet' })
      setError(t('bf.notSaved'))
      return
    }
    go({ at: 'closed', saved: true })
    onDone?.()
  }

  return {
    step,
    error,
    busy,
    byPasskey,
    open: () => go({ at: 'wallet' }),
    cancel: () => {
      setError(undefined)
      go({ at: 'closed', saved: false })
    },
    /** Saves the vault as it is stored, unless its password is no protection for a file. */
    confirm: (typed: string) =>
      run(async () => {
        const walletPassword = await walletPasswordOrPasskey(typed)
        if (walletPassword === undefined) setError(t('bf.enterPw'))
        else if (!byPasskey && isStrongPassword(walletPassword))
          await save(await ring.exportVault(walletPassword))
        else {
          await ring.confirmPassword(walletPassword)
          go({ at: 'file', why: byPasskey ? 'passkey' : 'weak', walletPassword })
        }
      }),
    saveUnder: (filePassword: string) =>
      run(async () => {
        if (step.at === 'file') await save(await ring.exportVault(step.walletPassword, filePassword))
      }),
  }
}
