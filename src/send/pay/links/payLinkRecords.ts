// A record holds the key by which a link's money is taken back, so only a settled one is ever dropped. The link itself is
// stored sealed: whoever reads it can claim it.

import { agreed, SOON_MS } from '#chains/agreed.ts'
import { monad } from '#chains/evm/monad.ts'
import { endPayout } from '#chains/payments.ts'
import { sendKeys } from '#config/storageKeys/send.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { hexToUtf8, utf8ToHex } from '#lib/encoding/utf8Hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'

import { type PayLinkStatus, readPayLink } from './escrow.ts'

const KEEP = 200
const REFRESHED = 20
const STORE_LABEL = 'paylink'

export interface PayLinkRecord {
  readonly claimKey: Hex
  readonly sealedUrl?: string | undefined
  /** Never written; `sealStoredLinks` takes it out of a list that has it. */
  readonly url?: string | undefined
  readonly token: Hex
  readonly symbol: string
  readonly decimals: number
  readonly amount: string
  readonly memo?: string | undefined
  /** In seconds. */
  readonly expiresAt: number
  /** In milliseconds. */
  readonly createdAt: number
  /** Empty until it is known. */
  readonly createHash: string
  /** "pending": the escrow isn't known to have it. */
  readonly status: 'pending' | Exclude<PayLinkStatus, 'none'>
}

export interface LinkOwner {
  readonly account: Pick<WalletAccount, 'id' | 'evmAddress'>
  readonly keyring: Pick<KeyringCalls, 'mailSealStore' | 'mailOpenStore'>
}

export function payLinkRecords(address: string) {
  const list = recordList<PayLinkRecord>({
    key: sendKeys.payLinks + address.toLowerCase(),
    keep: Infinity,
    idOf: ({ claimKey }) => claimKey.toLowerCase(),
    isItem: (value): value is PayLinkRecord => isRecord(value) && typeof value['claimKey'] === 'string',
  })
  return {
    read: list.read,
    add: (record: PayLinkRecord) => list.change((records) => capped([record, ...records])),
    patch: (claimKey: Hex, change: (record: PayLinkRecord) => PayLinkRecord) =>
      list.patch(claimKey.toLowerCase(), change),
    remove: (claimKey: Hex) => list.change((records) => records.filter((one) => one.claimKey !== claimKey)),
  }
}

function capped(records: readonly PayLinkRecord[]): readonly PayLinkRecord[] {
  if (records.length <= KEEP) return records
  const settled = records.filter(({ status }) => status === 'claimed' || status === 'cancelled')
  const dropped = new Set(settled.slice(KEEP - records.length))
  return records.filter((record) => !dropped.has(record))
}

/** Compares the newest unsettled ones with the escrow. A failed read changes nothing. */
export async function refreshPayLinks(address: string): Promise<readonly PayLinkRecord[]> {
  const list = payLinkRecords(address)
  const records = await list.read()
  const unsettled = ['pending', 'open'].flatMap((wanted) => records.filter(({ status }) => status === wanted))
  await Promise.allSettled(
    unsettled.slice(0, REFRESHED).map(async ({ claimKey, createHash, status: before }) => {
      const link = await readPayLink(claimKey)
      // A lagging node says "none" of a funded link too, so it stays among those that are asked again.
      const status = link.status === 'none' ? 'pending' : link.status
      const isSettled = status === 'claimed' || status === 'cancelled'
      if (status === before || (isSettled && !(await isAgreed(claimKey, status)))) return
      await list.patch(claimKey, (now) => (now.status === before ? { ...now, status } : now))
      if (isSettled) await tellPayout(createHash, status)
    }),
  )
  return list.read()
}

/** Until then home only says of the link's money that it has left. */
export async function tellPayout(createHash: string, status: 'claimed' | 'cancelled'): Promise<void> {
  if (createHash) await endPayout(createHash, status === 'claimed' ? 'arrived' : 'returned')
}

/** A settled link is neither asked about again nor taken back, so no single node is believed. */
async function isAgreed(claimKey: Hex, status: PayLinkStatus): Promise<boolean> {
  const read = async (one: ReturnType<typeof monad>) => (await readPayLink(claimKey, one)).status
  return (await agreed(monad(), read, { patience: SOON_MS }).catch(() => undefined)) === status
}

export function sealLink({ account, keyring }: LinkOwner, url: string): Promise<string> {
  return keyring.mailSealStore(account.id, STORE_LABEL, utf8ToHex(url))
}

export async function sealStoredLinks(owner: LinkOwner): Promise<void> {
  const list = payLinkRecords(owner.account.evmAddress)
  for (const { claimKey, url, sealedUrl: kept } of await list.read()) {
    if (url === undefined) continue
    const sealedUrl = kept ?? (await sealLink(owner, url).catch(() => undefined))
    await list.patch(claimKey, ({ url: _plain, ...record }) => ({ ...record, sealedUrl }))
  }
}

/** `null` when the link wasn't kept, or doesn't open. */
export async function payLinkUrl(
  { account, keyring }: LinkOwner,
  { url, sealedUrl }: PayLinkRecord,
): Promise<string | null> {
  if (url !== undefined || sealedUrl === undefined) return url ?? null
  return keyring
    .mailOpenStore(account.id, STORE_LABEL, sealedUrl)
    .then(hexToUtf8)
    .catch(() => null)
}
