import { getBalance } from 'viem/actions'

import { foundByAny } from '#chains/agreed.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import {
  type MailRecord,
  agreedMailRecord,
  claimedIdOf,
  lookupMailRecord,
} from '#chains/mail/mailDirectory.ts'
import { claimHandleTx, publishMailBundle } from '#chains/mail/mailWrites.ts'
import { monadChain, monadClient } from '#chains/mail/monadChain.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { checkMailHandle } from '#messaging/core/mailTarget.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { t } from '#messaging/texts.ts'
import { settleReceipt } from '#receipts/settleReceipt.ts'
import { refuseOurName } from '#security/outgoing/heldBack.ts'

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
export async function mailIdentityStatus(mailer: Mailer): Promise<MailIdentityStatus> {
  const { accountId, keyring } = mailer
  if (Object.keys((await freshMailSettings()).onboarded).length === 0) await findIdentities(mailer)
  const { rotation, onboarded } = mailSettings()
  const key = identityKey(accountId, rotation)
  const [keys, mailAddress] = await Promise.all([
    keyring.mailPublicBundle(accountId, rotation),
    keyring.mailAddress(accountId, rotation),
  ])
  const [record, gasWei] = await Promise.all([
    ownRecord(mailAddress, key in onboarded),
    getBalance(monadClient(), { address: mailAddress }),
  ])
  if (record && !(key in onboarded)) await markOnboarded(key, firstBlockOf(record))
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

/**
 * A node that is behind must not make published keys look unpublished: they would be paid for again. Nor is one enough
 * for keys that are new to the device: it would pass over earlier mail for good.
 */
async function ownRecord(address: Hex, isKnown: boolean): Promise<MailRecord | null> {
  const record = await lookupMailRecord(address)
  if (record && !isKnown) return agreedMailRecord(address)
  if (record || !isKnown) return record
  const look = async (one: ChainDescriptor) => (await lookupMailRecord(address, evmClient(one))) ?? undefined
  return (await foundByAny(monadChain(), look)) ?? null
}

/** As many changes of keys without a publication are looked past. */
const ROTATIONS_AHEAD = 4

/**
 * The wallet may have changed its keys on another device. Contacts write to the latest, whose mail key also holds the money.
 */
export async function findIdentities({ accountId, keyring }: Mailer): Promise<void> {
  const { rotation: current, onboarded: known } = mailSettings()
  const news: { rotation: number; block: bigint }[] = []
  for (let from = current, isMore = true; isMore; from += ROTATIONS_AHEAD) {
    const next = await Promise.all(
      Array.from({ length: ROTATIONS_AHEAD }, async (_, at) => {
        const rotation = from + at
        const isKnown = identityKey(accountId, rotation) in known
        return {
          rotation,
          isKnown,
          record: await ownRecord(await keyring.mailAddress(accountId, rotation), isKnown),
        }
      }),
    )
    for (const { rotation, isKnown, record } of next)
      if (record && !isKnown) news.push({ rotation, block: firstBlockOf(record) })
    isMore = next.some(({ record }) => record !== null)
  }
  const latest = news.at(-1)
  if (!latest) return
  await changeMailSettings(({ rotation, onboarded }) => ({
    rotation: Math.max(rotation, latest.rotation),
    onboarded: {
      ...onboarded,
      ...Object.fromEntries(news.map((one) => [identityKey(accountId, one.rotation), String(one.block)])),
    },
  }))
  announceMailActivity()
}

/** The record only tells the latest publication. */
const firstBlockOf = ({ version, publishedAt }: MailRecord) => (version === 1 ? publishedAt : 0n)

/** Sends nothing when an earlier try has landed: `hash` is null then. */
export async function publishMailKeys(mailer: Mailer): Promise<{ hash: Hex | null; block: bigint }> {
  const { accountId, keyring, stores } = mailer
  const { rotation, publishedBlock, mailAddress } = await mailIdentityStatus(mailer)
  if (publishedBlock !== null) return { hash: null, block: publishedBlock }
  const key = identityKey(accountId, rotation)
  const known = await ownRecord(mailAddress, true)
  if (known) {
    // Perhaps a single node's word: no mail is passed over for it.
    await markOnboarded(key, 0n)
    return { hash: null, block: known.publishedAt }
  }
  const { bundle, selfSig } = await keyring.mailBundle(accountId, rotation)
  const { hash, receipt } = orThrow(
    await publishMailBundle({ accountId, keyring, rotation }, bundle, selfSig),
  )
  // Onboarded but unpublished: this is another chain than the one that the cursors count in, such as a local one.
  const isOtherChain = key in mailSettings().onboarded
  if (isOtherChain) await stores.saveMailCursors(accountId, {})
  // Nobody wrote to the wallet before this device was there.
  if ((await stores.loadMailFirstBlock(accountId)) === null) await stores.saveMailFirstBlock(accountId, 0n)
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
  refuseOurName(checked.handle)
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
