import type { Contact } from '#app/contacts/contact.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

export type RecipientCode = 'self-send' | 'known-contact' | 'new-recipient' | 'lookalike'

export interface KnownAddresses {
  /** Of the account that pays. */
  own: readonly string[]
  /** Of every account of the wallet. */
  wallet: readonly string[]
  recents: readonly string[]
  contacts: readonly Pick<Contact, 'address'>[]
}

/** What there is to say about whom the user is about to pay, the most urgent first. */
export function recipientCodes(to: string, known: KnownAddresses): RecipientCode[] {
  const recipient = to.trim()
  if (!recipient) return []
  const saved = known.contacts.map(({ address }) => address)
  const isOneOf = (addresses: readonly string[]) =>
    addresses.some((address) => normalizeRecipient(address) === normalizeRecipient(to))
  const codes: RecipientCode[] = isOneOf(known.own)
    ? ['self-send']
    : isOneOf(saved)
      ? ['known-contact']
      : isOneOf(known.recents)
        ? []
        : ['new-recipient']
  const mine = [...known.own, ...known.wallet]
  const isMine = mine.some((address) => normalizeRecipient(address) === normalizeRecipient(recipient))
  if (!isMine && findLookalike(recipient, [...known.recents, ...saved, ...mine])) codes.unshift('lookalike')
  return codes
}

const ENDS = 6

/**
 * A known address with the same beginning and end and another middle. Thieves make such addresses and pay dust from them,
 * so that they stand in the history where the right one is looked for.
 */
export function findLookalike(to: string, candidates: readonly string[]): string | undefined {
  const wanted = normalizeRecipient(to)
  if (wanted.length < 2 * ENDS) return undefined
  return candidates.find((candidate) => {
    const known = normalizeRecipient(candidate)
    return (
      known !== wanted &&
      known.length === wanted.length &&
      known.startsWith(wanted.slice(0, ENDS)) &&
      known.endsWith(wanted.slice(-ENDS))
    )
  })
}

/** Every address that the account can be paid at. */
export function ownAddressesOf(account: WalletAccount): string[] {
  return [
    account.evmAddress,
    account.solanaAddress,
    account.bitcoinAddress,
    account.dogecoinAddress,
    account.litecoinAddress,
    account.bitcoinCashAddress,
    account.zcashAddress,
    account.moneroAddress,
    account.suiAddress,
    account.aptosAddress,
    account.xrpAddress,
    account.stellarAddress,
    account.tronAddress,
    account.tonAddress,
    account.nearAddress,
    ...Object.values(account.cosmosAddresses),
  ].filter(Boolean)
}

/** One list for the review: where both know the same thing, the words of the prepared transfer stand. */
export function mergeWarnings<Warning extends { readonly code: string }>(
  recipient: readonly Warning[],
  transfer: readonly Warning[],
): Warning[] {
  const left = recipient.filter(({ code }) => !transfer.some((one) => one.code === code))
  const isLookalike = ({ code }: Warning) => code === 'lookalike'
  return [...left.filter(isLookalike), ...transfer, ...left.filter((one) => !isLookalike(one))]
}
