import { findMailUpgrade } from '#chains/mail/findMailUpgrade.ts'
import { postEnvelope } from '#chains/mail/mailWrites.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { type Mailer, nowSeconds } from '#messaging/Mailer.ts'
import { t } from '#messaging/texts.ts'

import { mailIdentityStatus, settleMailReceipt } from './mailIdentity.ts'
import { changeMailSettings, identityKey, mailSettings } from './mailSettings.ts'

const NONE = 'none'

/** The block of the account's own upgrade notice. A search that found none is repeated only with `force`. */
export async function mailUpgradeStatus(
  { accountId, keyring }: Mailer,
  force = false,
): Promise<{ block: bigint | null }> {
  const { rotation, upgraded } = mailSettings()
  const key = identityKey(accountId, rotation)
  const known = upgraded[key]
  if (known !== undefined && known !== NONE) return { block: BigInt(known) }
  if (known === NONE && !force) return { block: null }
  const { bundle } = await keyring.mailPublicBundle(accountId, rotation)
  const found = await findMailUpgrade(await keyring.mailAddress(accountId, rotation), bundle)
  const isOwn =
    found && found.bundleHash === (await keyring.mailPublicBundle(accountId, rotation, 2)).bundleHash
  const block = isOwn ? found.block : null
  await remember(key, block)
  return { block }
}

/** Announces the generation-2 keys. `hash` is null when a notice is there already. */
export async function enableMailUpgrade(mailer: Mailer): Promise<{ hash: Hex | null; block: bigint }> {
  const { accountId, keyring } = mailer
  const { rotation, publishedBlock } = await mailIdentityStatus(mailer)
  if (publishedBlock === null) throw new UserError(t('publishFirst'))
  const { block } = await mailUpgradeStatus(mailer, true)
  if (block !== null) return { hash: null, block }
  const { topic, payload } = await keyring.mailUpgradeNotice(accountId, rotation, nowSeconds())
  const { hash, receipt } = orThrow(await postEnvelope({ accountId, keyring, rotation }, topic, payload))
  await remember(identityKey(accountId, rotation), receipt.blockNumber)
  settleMailReceipt(hash, 'Turned on stronger messaging keys')
  return { hash, block: receipt.blockNumber }
}

/** A slow search that found nothing doesn't replace a block. */
const remember = (key: string, block: bigint | null) =>
  changeMailSettings(({ upgraded }) => ({
    upgraded: { ...upgraded, [key]: String(block ?? upgraded[key] ?? NONE) },
  }))
