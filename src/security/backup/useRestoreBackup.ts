import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { useRun } from '#app/ui/useRun.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { VaultBlob } from '#keyring/core/vaultRecord.ts'
import { isVaultPasswordError } from '#security/isVaultPasswordError.ts'

import { readBackupFile } from './backupFile.ts'
import { useBackupT } from './texts.ts'

export interface ChosenBackup {
  name: string
  vault: VaultBlob
}

/** What a file holds, once its password has opened it. */
export interface OpenedBackup extends ChosenBackup {
  password: string
  address: string
}

/** From a chosen file to its wallet on this device. The wallet that is here goes only after the file has opened. */
export function useRestoreBackup() {
  const t = useBackupT()
  const [backup, setBackup] = useState<ChosenBackup | OpenedBackup>()
  const [error, setError] = useState<string>()
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onError: (thrown) =>
      setError(isVaultPasswordError(thrown) ? t('restore.wrongPw') : humanizeError(thrown)),
  })
  return {
    backup,
    error,
    busy,
    choose: (file: File) =>
      void run(async () => {
        setBackup(undefined)
        setBackup({ name: file.name, vault: await readBackupFile(file) })
      }),
    open: (chosen: ChosenBackup, password: string) =>
      void run(async () => {
        const address = await keyring.previewVault(chosen.vault, password)
        setBackup({ ...chosen, password, address })
      }),
    replace: (opened: OpenedBackup) =>
      // The screen is gone with the old wallet, so a failure also stands in the session.
      void run(() => useWalletStore.getState().replaceVault(opened.vault, opened.password)),
  }
}
