import { UserError } from '#lib/UserError.ts'
import { type MailCard, buildMailUri } from '#messaging/core/mailCard.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { t } from '#messaging/texts.ts'

import { mailIdentityStatus } from './mailIdentity.ts'
import { mailUpgradeStatus } from './mailUpgrade.ts'

/** The account's own card. It never names the wallet's address. */
export async function mailContactCard(
  mailer: Mailer,
): Promise<{ text: string; handle: string | null; id: number | null }> {
  const { mailAddress, bundleHash, publishedBlock, rotation, handle, id } = await mailIdentityStatus(mailer)
  if (publishedBlock === null) throw new UserError(t('cardNeedsKeys'))
  const upgrade = await ownUpgrade(mailer, rotation).catch(() => undefined)
  const card = { mailAddress, bundleHash, bundleBlock: publishedBlock, handle: handle ?? undefined, upgrade }
  return { text: buildMailUri(card), handle, id }
}

async function ownUpgrade(mailer: Mailer, rotation: number): Promise<MailCard['upgrade']> {
  const { block } = await mailUpgradeStatus(mailer)
  if (block === null) return undefined
  const { bundleHash } = await mailer.keyring.mailPublicBundle(mailer.accountId, rotation, 2)
  return { bundleHash, block }
}
