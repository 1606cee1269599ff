import { getBalance } from 'viem/actions'

import { claimedIdOf, lookupMailRecord } from '#chains/mail/mailDirectory.ts'
import { claimHandleTx, publishMailBundle } from '#chains/mail/mailWrites.ts'
import { monadClient } from '#chains/mail/monadChain.ts'
import { transactionPage } from '#core/chains/transactionPage.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { checkMailHandle } from '#messaging/core/mailTarget.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { t } from '#messaging/texts.ts'
import { settleReceipt } from '#receipts/settleReceipt.ts'

import { changeMailSettings, freshMailSettings, identityKey, mailSettings } from './mailSettings.ts'

export interface MailIdentityStatus {
  readonly mailAddress: Hex
  readonly rotation: number
  readonly bundle: Hex
  readonly bundleHash: Hex
  /** Null until the keys are published. */
  readonly publishedBlock: bigint | null
  readonly publishedVersion: number | null
  readonly handle: string | null
  readonly id: number | null
  readonly gasWei: bigint
}

/** Keys that it finds published count as onboarded, whichever device or tab published them. */
export async function mailIdentityStatus({ accountId, keyring }: Mailer): Promise<MailIdentityStatus> {
  const { rotation, onboarded } = await freshMailSettings()
  const [keys, mailAddress] = await Promise.all([
    keyring.mailPublicBundle(accountId, rotation),
    keyring.mailAddress(accountId, rotation),
  ])
  const [record, gasWei] = await Promise.all([
    lookupMailRecord(mailAddress),
    getBalance(monadClient(), { address: mailAddress }),
  ])
  const key = identityKey(accountId, rotation)
  // The record only tells the latest publication.
  if (record && !(key in onboarded)) await markOnboarded(key, record.version === 1 ? record.publishedAt : 0n)
  return {
    ...keys,
    mailAddress,
    rotation,
    publishedBlock: record?.publishedAt ?? null,
    publishedVersion: record?.version ?? null,
    handle: record?.handle || null,
    id: record?.id || null,
    gasWei,
  }
}

/** Sends nothing when an earlier try has landed: `hash` is null then. */
export async function publishMailKeys(mailer: Mailer): Promise<{ hash: Hex | null; block: bigint }> {
  const { accountId, keyring, stores } = mailer
  const { rotation, publishedBlock } = await mailIdentityStatus(mailer)
  if (publishedBlock !== null) return { hash: null, block: publishedBlock }
  const { bundle, selfSig } = await keyring.mailBundle(accountId, rotation)
  const { hash, receipt } = orThrow(
    await publishMailBundle({ accountId, keyring, rotation }, bundle, selfSig),
  )
  const key = identityKey(accountId, rotation)
  // Onboarded but unpublished: this is another chain than the one that the cursors count in, such as a local one.
  const isOtherChain = key in mailSettings().onboarded
  if (isOtherChain) await stores.saveMailCursors(accountId, {})
  await markOnboarded(key, isOtherChain ? 0n : receipt.blockNumber)
  settleMailReceipt(hash, 'Published your messaging keys on Monad')
  return { hash, block: receipt.blockNumber }
}

export async function claimMailHandle(
  { accountId, keyring }: Mailer,
  text: string,
): Promise<{ hash: Hex; id: number | null }> {
  const checked = checkMailHandle(text)
  if (!checked.ok) throw new UserError(t(checked.reason))
  const sender = { accountId, keyring, rotation: mailSettings().rotation }
  const { hash } = orThrow(await claimHandleTx(sender, checked.handle))
  const id = await claimedIdOf(hash)
  settleMailReceipt(hash, `Claimed @${checked.handle}${id === null ? '' : ` · #${id}`}`)
  return { hash, id }
}

export function settleMailReceipt(hash: Hex, summary: string): void {
  void settleReceipt('mail', { chainId: 'monad', hash, explorer: transactionPage('monad', hash), summary })
}

const markOnboarded = (key: string, block: bigint) =>
  changeMailSettings(({ onboarded }) => ({ onboarded: { ...onboarded, [key]: String(block) } }))
