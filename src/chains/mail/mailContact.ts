import type { ScanPosition } from '#core/mail/mailCursors.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { MailUpgrade } from './findMailUpgrade.ts'

/** Somebody the person writes with, as the messenger keeps them. Times are milliseconds. */
export interface MailContact {
  /** The mail address in lower case. */
  readonly key: string
  readonly mailAddress: Hex
  readonly bundleHash: Hex
  readonly bundleBlock: bigint
  /** Generation 1. It also decides the contact's inbox buckets. */
  readonly bundle: Hex
  readonly handle: string | null
  readonly id: number | null
  /** Only a card gives one. */
  readonly walletAddress: Hex | null
  readonly source: 'qr' | 'address' | 'handle' | 'id'
  readonly verifiedInPerson: boolean
  readonly displayName: string
  readonly addedAt: number
  readonly upgrade?: MailUpgrade | undefined
  readonly upgradeCheckedAt?: number | undefined
  /** Their hellos are dropped. They are read again from here once the person is let in. */
  readonly blockedAt?: ScanPosition | undefined
}
