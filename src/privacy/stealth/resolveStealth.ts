import { getAddress } from 'viem'

import { ownerOfId, resolveHandle } from '#chains/mail/mailDirectory.ts'
import { STEALTH_SCHEME_HYBRID, STEALTH_SCHEME_SECP256K1 } from '#core/privacy/stealth/stealthSchemes.ts'
import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { type MailTarget, parseMailTarget } from '#messaging/core/mailTarget.ts'

import { parseStealthMeta } from './core/parseStealthMeta.ts'
import { type PublishedMeta, lookupPostedMeta, lookupRegistryMeta } from './publishedMeta.ts'
import { stealthT as t } from './texts.ts'

/** Somebody who can be paid privately. */
export interface StealthRecipient extends PublishedMeta {
  /** Whose meta-address it is; none for a pasted one. */
  readonly owner?: Hex
  /** What the person reads. */
  readonly label: string
  readonly via: 'pasted' | 'registry' | 'mail'
  /** The network that a pasted meta-address names. */
  readonly chainLabel?: string
}

/**
 * Takes a handle, a #id, an address or a pasted "st:" meta-address. Null for somebody who hasn't published one; throws
 * when that can't be found out.
 */
export async function resolveStealth(typed: string): Promise<StealthRecipient | null> {
  const text = typed.trim()
  if (text.startsWith('st:')) return pasted(text)
  const target = parseMailTarget(text)
  // A wallet's address has no mail bucket of its own.
  if (target.kind === 'address') {
    const owner = getAddress(target.address)
    const found = await lookupRegistryMeta(owner)
    return found && { ...found, owner, label: text, via: 'registry' }
  }
  const owner = await ownerOf(target)
  return owner && resolveOwner(owner, text)
}

export async function resolveOwner(owner: Hex, label: string = owner): Promise<StealthRecipient | null> {
  const registered = await lookupRegistryMeta(owner)
  if (registered) return { ...registered, owner, label, via: 'registry' }
  const posted = await lookupPostedMeta(owner)
  return posted && { ...posted, owner, label, via: 'mail' }
}

async function ownerOf(target: MailTarget): Promise<Hex | null> {
  if (target.kind === 'handle') return resolveHandle(target.handle)
  return target.kind === 'id' ? ownerOfId(target.id) : null
}

function pasted(text: string): StealthRecipient {
  const [, chainLabel = '', hex = ''] = text.split(':')
  for (const scheme of [STEALTH_SCHEME_HYBRID, STEALTH_SCHEME_SECP256K1]) {
    const meta = attempt(() => parseStealthMeta(text, scheme))
    const label = `st:${chainLabel}:${hex.slice(0, 12)}…${hex.slice(-8)}`
    if (meta) return { scheme, meta, label, via: 'pasted', chainLabel }
  }
  throw new UserError(t('notPayable'))
}
