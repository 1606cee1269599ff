import { useEffect, useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { keyring } from '#keyring/client/keyring.ts'

import { hasSavedBackup, isSavedBackupWhole, noteSavedBackup } from './backup/savedBackup.ts'

/** Whether a backup file was saved from here that holds the whole wallet, and how to note that one was. */
export function useSavedBackup(): [isSaved: boolean, note: () => void] {
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const [isSaved, setSaved] = useState(hasSavedBackup)
  useEffect(() => {
    let gone = false
    void isSavedBackupWhole(keyring).then((whole) => gone || setSaved(whole))
    return () => {
      gone = true
    }
  }, [accounts])
  const note = () => {
    setSaved(true)
    noteSavedBackup(keyring).catch(() => undefined)
  }
  return [isSaved, note]
}
