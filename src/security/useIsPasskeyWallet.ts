import { useEffect, useState } from 'react'

import { hasPasskeyAccount } from '#keyring/client/passkeys/passkeyRecords.ts'

/** Whether the wallet was made from a passkey: then its owner knows no password, and the passkey gives it. */
export function useIsPasskeyWallet(): boolean {
  const [is, set] = useState(false)
  useEffect(() => void hasPasskeyAccount().then(set, () => undefined), [])
  return is
}
