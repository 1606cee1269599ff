import { useEffect, useState } from 'react'

import { hasPasskeyAccount, hasPasskeyUnlock } from '#keyring/client/passkeys/passkeyRecords.ts'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'

import { useSavedBackup } from './useSavedBackup.ts'

export interface Safety {
  /** The device's own check opens the wallet. Absent while that is looked up. */
  passkey: boolean | undefined
  /** A backup file that holds the whole wallet was saved from here. */
  backup: boolean
  noteBackup: () => void
}

export function useSafety(): Safety {
  const [passkey, setPasskey] = useState<boolean>()
  const [backup, noteBackup] = useSavedBackup()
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
  return { passkey, backup, noteBackup }
}

async function opensByPasskey(): Promise<boolean> {
  if (!passkeySupported()) return false
  return (await Promise.all([hasPasskeyAccount(), hasPasskeyUnlock()])).includes(true)
}
