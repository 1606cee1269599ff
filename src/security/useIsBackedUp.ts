import { useEffect, useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'

import { listPasskeyBackups, stalePasskeyBackups, useBackupsNoted } from './passkeys/passkeyBackupList.ts'
import { useSavedBackup } from './useSavedBackup.ts'

/** Whether a backup file or a sealed copy on Monad holds all of the wallet. Counts as a yes while that is looked up. */
export const useIsBackedUp = (): boolean => useBackup() === 'whole'

/** "stale": the copies on Monad lack something, as an account that was imported since. */
export function useBackup(): 'whole' | 'stale' | 'none' {
  const [isSaved] = useSavedBackup()
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const noted = useBackupsNoted()
  const [copy, setCopy] = useState<'whole' | 'stale' | 'none'>('whole')
  useEffect(() => {
    let isLatest = true
    Promise.all([listPasskeyBackups(), stalePasskeyBackups()]).then(
      ([all, stale]) =>
        isLatest && setCopy(all.length > stale.length ? 'whole' : all.length > 0 ? 'stale' : 'none'),
      () => isLatest && setCopy('none'),
    )
    return () => {
      isLatest = false
    }
  }, [accounts, noted])
  return isSaved ? 'whole' : copy
}
