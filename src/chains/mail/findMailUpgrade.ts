import { mailUpgradeTopic } from '#core/mail/buckets.ts'
import { parseUpgradeNotice } from '#core/mail/upgradeNotice.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'

import { bucketBlockCount, bucketBlocks, envelopePayloadsAt } from './mailBuckets.ts'

/** An address's generation-2 bundle, and the block of the notice that announced it. */
export interface MailUpgrade {
  readonly bundle: Hex
  readonly bundleHash: Hex
  readonly block: bigint
}

// Anybody can fill the topic, so only the ends of its list are read.
const FIRST_BLOCKS = 6
const LAST_BLOCKS = 3

/** `bundle` is the address's generation-1 bundle, whose keys must have signed the notice. */
export async function findMailUpgrade(mailAddress: Hex, bundle: Hex): Promise<MailUpgrade | null> {
  const topic = mailUpgradeTopic(hexToBytes(mailAddress))
  const count = await bucketBlockCount(topic)
  if (count === 0) return null
  const first = await bucketBlocks(topic, 0, Math.min(count, FIRST_BLOCKS))
  const start = Math.max(first.length, count - LAST_BLOCKS)
  const last = start < count ? await bucketBlocks(topic, start, count - start) : []
  for (const block of [...first, ...last]) {
    const upgrade = await firstUpgradeAt(topic, bundle, block, () => true)
    if (upgrade) return upgrade
  }
  return null
}

/** Checks the upgrade that a contact card or a hello names. */
export async function findUpgradeAt(
  mailAddress: Hex,
  bundle: Hex,
  block: bigint,
  bundleHash: string,
): Promise<MailUpgrade | null> {
  return firstUpgradeAt(
    mailUpgradeTopic(hexToBytes(mailAddress)),
    bundle,
    block,
    (hash) => hash === bundleHash.toLowerCase(),
  )
}

async function firstUpgradeAt(
  topic: Hex,
  oldBundle: Hex,
  block: bigint,
  isWanted: (bundleHash: Hex) => boolean,
): Promise<MailUpgrade | null> {
  for (const payload of await envelopePayloadsAt(topic, block)) {
    const notice = parseUpgradeNotice(hexToBytes(payload), hexToBytes(oldBundle))
    if (notice && isWanted(bytesTo0x(notice.bundleHash)))
      return { bundle: bytesTo0x(notice.bundle), bundleHash: bytesTo0x(notice.bundleHash), block }
  }
  return null
}
