import { useEffect, useState } from 'react'

import { simpleKeys } from '#config/storageKeys/simple.ts'
import { hasPasskeyAccount, hasPasskeyUnlock } from '#keyring/client/passkeys/passkeyRecords.ts'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'

const RECORD = simpleKeys.backupDownloaded

export interface Safety {
  /** The device's own check opens the wallet. Absent while that is looked up. */
  passkey: boolean | undefined
  /** A backup file was saved from here. */
  backup: boolean
  noteBackup: () => void
}

export function useSafety(): Safety {
  const [passkey, setPasskey] = useState<boolean>()
  const [backup, setBackup] = useState(hasBackup)
  useEffect(() => {
    let gone = false
    opensByPasskey().then(
      (opens) => gone || setPasskey(opens),
      () => gone || setPasskey(false),
    )
    return () => {
      gone = true
    }
  }, [])
  return {
    passkey,
    backup,
    noteBackup: () => {
      setBackup(true)
      try {
        localStorage.setItem(RECORD, '1')
      } catch {
        // The next visit asks for a backup again, which does no harm.
      }
    },
  }
}

async function opensByPasskey(): Promise<boolean> {
  if (!passkeySupported()) return false
  return (await Promise.all([hasPasskeyAccount(), hasPasskeyUnlock()])).includes(true)
}

/** Whether a backup file was ever saved from here. */
export function hasBackup(): boolean {
  try {
    return localStorage.getItem(RECORD) === '1'
  } catch {
    return false
  }
}
