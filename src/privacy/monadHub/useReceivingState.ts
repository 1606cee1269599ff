/*
 * Works out whether an account can be paid privately, under what name, and how many found payments
 * still wait to be moved. The hook turns the account into a mailer and passes readState to a live
 * read. That function combines the mail identity, the local scan state and, if the identity is
 * current, whether receiving is published.
 */
import { useCallback } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { mailIdentityStatus } from '#messaging/identity/mailIdentity.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { mailerOf } from '#messaging/mailerOf.ts'
import { useMailRead } from '#messaging/screens/useMailRead.ts'
import { receivingPublished } from '#privacy/stealth/receivingPublished.ts'
import { loadScanState } from '#privacy/stealth/scanStore.ts'

export interface ReceivingState {
  is: 'setup' | 'off' | 'on'
  /** "@bob" or "#12". */
  name: string | undefined
  /** Found payments that haven't been moved. */
  found: number
}

/** Neither until it is known; `error` when it can't be found out. */
export function useReceivingState(account: WalletAccount): {
  state: ReceivingState | undefined
  error: unknown
} {
  const mailer = mailerOf(account)
  const rotation = useSettingsStore(({ mail }) => mail.rotation)
  // Keeps the same function between renders until the mailer or the rotation changes.
  const read = useCallback(() => readState(mailer, rotation), [mailer, rotation])
  const { value, error } = useMailRead(read, { live: true })
  return { state: value, error }
}

async function readState(mailer: Mailer, rotation: number): Promise<ReceivingState> {
  // A scan state that can't be loaded counts as zero payments, while a failing identity status
  // rejects the whole read.
  const [{ handle, id, publishedBlock, ...identity }, found] = await Promise.all([
    mailIdentityStatus(mailer),
    loadScanState(mailer).then(
      ({ found }) => found.filter(({ swept, emptySince }) => !swept && emptySince === undefined).length,
      () => 0,
    ),
  ])
  const name = handle ? `@${handle}` : id ? `#${id}` : undefined
  // An identity that is unpublished or from another rotation ends here as setup, without asking
  // whether receiving is published.
  if (publishedBlock === null || identity.rotation !== rotation) return { is: 'setup', name, found }
  const { published } = await receivingPublished(mailer)
  return { is: published ? 'on' : 'off', name, found }
}
