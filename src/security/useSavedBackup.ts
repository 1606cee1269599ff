import { useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'

import { isSavedBackupWhole, noteSavedBackup } from './backup/savedBackup.ts'

/** Whether a backup file was saved from here that holds the whole wallet, and how to note that one was. */
export function useSavedBackup(): [isSaved: boolean, note: () => void] {
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const [, setNotes] = useState(0)
  const note = () => {
    noteSavedBackup(accounts)
    setNotes((notes) => notes + 1)
  }
  return [isSavedBackupWhole(accounts), note]
}
