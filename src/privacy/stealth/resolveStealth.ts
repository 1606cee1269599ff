import { getAddress } from 'viem'

import type { Person } from '#app/contacts/people.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { agreed } from '#chains/agreed.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { STEALTH_SCHEME_HYBRID, STEALTH_SCHEME_SECP256K1 } from '#core/privacy/stealth/stealthSchemes.ts'
import { attempt } from '#lib/attempt.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { UserError } from '#lib/UserError.ts'
import { holderOf } from '#messaging/contacts/holderOf.ts'
import { parseMailUri } from '#messaging/core/mailCard.ts'
import { parseMailTarget } from '#messaging/core/mailTarget.ts'
import { t as mailT } from '#messaging/texts.ts'

import { parseStealthMeta } from './core/parseStealthMeta.ts'
import { type PublishedMeta, lookupPostedMeta, lookupRegistryMeta, metaBytes } from './publishedMeta.ts'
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

/** Null for somebody who hasn't published a meta-address; throws when that can't be found out. */
export async function resolveStealth(typed: string): Promise<StealthRecipient | null> {
  const text = typed.trim()
  if (text.startsWith('st:')) return pasted(text)
  const card = parseMailUri(text)
  if (card) return resolveMailAddress(card.mailAddress, shortAddress(card.mailAddress))
  const target = parseMailTarget(text)
  if (target.kind === 'person') throw new UserError(mailT('nobodyCalled', { name: target.name }))
  if (target.kind === 'invalid') throw new UserError(mailT(target.reason))
  return target.kind === 'address'
    ? resolveAddress(target.address, text)
    : resolveMailAddress(await holderOf(target), text)
}

/** For a mail address, as of a contact card: unlike a wallet's address it has a bucket of its own. */
export const resolveMailAddress = (owner: Hex, label: string): Promise<StealthRecipient | null> =>
  agreedPayee((chain) => resolveOwner(owner, label, chain))

/** Somebody whom the wallet knows, at the address that is saved if that can be paid privately. */
export async function resolvePerson({ names, contacts, mail }: Person): Promise<StealthRecipient | null> {
  const [label = ''] = names
  // A friend may be saved with addresses on several networks.
  const address = contacts.map((contact) => contact.address).find(isHexAddress)
  const found = address && (await resolveAddress(address, label))
  const [owner] = mail
  return found ?? (owner ? resolveMailAddress(getAddress(owner), label) : null)
}

/** A lying node could name its own keys and be paid instead, unnoticed, so several nodes have to agree. */
const agreedPayee = (resolve: (chain: ChainDescriptor) => Promise<StealthRecipient | null>) =>
  agreed(monadChain(), resolve, { same: isSamePayee })

/** A wallet's address has no mail bucket of its own. */
function resolveAddress(address: string, label: string): Promise<StealthRecipient | null> {
  const owner = getAddress(address)
  return agreedPayee(async (chain) => {
    const found = await lookupRegistryMeta(owner, chain)
    return found && { ...found, owner, label, via: 'registry' }
  })
}

export async function resolveOwner(
  owner: Hex,
  label: string = owner,
  chain = monadChain(),
): Promise<StealthRecipient | null> {
  const registered = await lookupRegistryMeta(owner, chain)
  if (registered) return { ...registered, owner, label, via: 'registry' }
  const posted = await lookupPostedMeta(owner, chain)
  return posted && { ...posted, owner, label, via: 'mail' }
}

const isSamePayee = (one: StealthRecipient, other: StealthRecipient) =>
  one.scheme === other.scheme && equalBytes(metaBytes(one), metaBytes(other))

function pasted(text: string): StealthRecipient {
  const [, chainLabel = '', hex = ''] = text.split(':')
  for (const scheme of [STEALTH_SCHEME_HYBRID, STEALTH_SCHEME_SECP256K1]) {
    const meta = attempt(() => parseStealthMeta(text, scheme))
    const label = `st:${chainLabel}:${hex.slice(0, 12)}…${hex.slice(-8)}`
    if (meta) return { scheme, meta, label, via: 'pasted', chainLabel }
  }
  throw new UserError(t('notPayable'))
}
