// A relic key carries an NFT like a banknote: whoever has its text can take what it holds. The text is never stored.

import { randomBytes } from '@noble/hashes/utils.js'

import { tagOfSecret } from '#core/privacy/confidential/confidentialHashes.ts'
import { encodeRelicKey, parseRelicKey } from '#core/privacy/relics/relicCodes.ts'
import { randomRelicSecret } from '#core/privacy/relics/relicSecrets.ts'
import { UserError } from '#lib/UserError.ts'
import type { MonadOutcome, MonadSender } from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { confidentialV2Keys } from '#privacy/confidential/keys.ts'

import { type RelicInHand, moveRelic } from './moveRelic.ts'
import { nextOwnTag } from './scanRelics.ts'
import { relicsT as t } from './texts.ts'
import { type RelicRecord, readRelic } from './vault.ts'

export interface HandOver {
  readonly key: string
  /** Until this is called, the key holds nothing. */
  readonly commit: (sender: MonadSender, relic: RelicInHand) => Promise<MonadOutcome>
}

export function prepareHandOver(relicId: bigint): HandOver {
  const fresh = randomRelicSecret(randomBytes)
  return {
    key: encodeRelicKey(fresh, relicId),
    commit: (sender, relic) => moveRelic(sender, relic, { passTo: tagOfSecret(fresh) }),
  }
}

export interface FoundRelic {
  readonly secret: bigint
  readonly relic: RelicRecord
}

/** `null` when the key holds nothing any more. Throws for a text that is no key. */
export async function lookUpRelicKey(text: string): Promise<FoundRelic | null> {
  const { secret, relicId } = parseRelicKey(text)
  const relic = await readRelic(relicId)
  return relic?.tag === tagOfSecret(secret) ? { secret, relic } : null
}

/** Passes what a key holds to the account's own next tag: it stays in the vault, and the key is empty. */
export function claimRelic(sender: MonadSender, { secret, relic }: FoundRelic): Promise<MonadOutcome> {
  return moveRelic(sender, { relicId: relic.relicId, secret }, async () => {
    const held = await readRelic(relic.relicId)
    if (held?.tag !== tagOfSecret(secret)) throw new UserError(t('keyClaimed'), { code: 'relic-moved' })
    const { tag } = await nextOwnTag((await confidentialV2Keys(sender)).secret)
    return { passTo: tag }
  })
}
