import { useEffect, useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'

import { listPasskeyBackups, stalePasskeyBackups, useBackupsNoted } from './passkeys/passkeyBackupList.ts'
import { useSavedBackup } from './useSavedBackup.ts'

/** Whether a backup file or a sealed copy on Monad holds all of the wallet. Counts as a yes while that is looked up. */
export function useIsBackedUp(): boolean {
  const [isSaved] = useSavedBackup()
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const noted = useBackupsNoted()
  const [isCopied, setIsCopied] = useState(true)
  useEffect(() => {
    let isLatest = true
    Promise.all([listPasskeyBackups(), stalePasskeyBackups()]).then(
      ([all, stale]) => isLatest && setIsCopied(all.length > stale.length),
      () => isLatest && setIsCopied(false),
    )
    return () => {
      isLatest = false
    }
  }, [accounts, noted])
  return isSaved || isCopied
}
