// What there is to say about whom somebody is about to pay, one function for each rule.

import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import { LENS_CHAIN } from '#core/social/lens/lensDeployment.ts'
import { isCoinAddress, isZeroAddress, type Place } from '#portfolio/core/lostAddresses.ts'

export interface Payee {
  /** The id of the network that the money arrives on. */
  readonly network: string
  /** Where the wallet may not have it among its networks. */
  readonly networkName?: string
  readonly to: string
  /** The contract or id of the coin that is paid, "native" for the network's own, nothing where a contract pays it out. */
  readonly coin?: string | undefined
  /** Chosen or made by the wallet or a service, and typed by nobody: it may be new, and it may be one's own. */
  readonly isGiven?: boolean
  /** No payment to it has arrived on this network yet. */
  readonly isFirstHere?: boolean | undefined
}

export interface KnownAddresses {
  /** The addresses of the account that pays. */
  readonly own: readonly string[]
  /** The addresses of every account of the wallet. */
  readonly wallet: readonly string[]
  /** Those of them that read like an address of another network. */
  readonly alike: readonly Place[]
  /** The account's post-quantum accounts, each a contract on one network. "reading" while their keys are made. */
  readonly postQuantum: readonly Place[] | 'reading'
  /** Whom the wallet's accounts can post as. */
  readonly personas: readonly string[]
  /** Where they get messages. */
  readonly mail: readonly string[]
  /** Who writes posts: on Monad perhaps as a persona, on Lens with an account that is a contract there. */
  readonly authors: readonly Place[]
  readonly recents: readonly string[]
  readonly contacts: readonly { readonly address: string }[]
  /** The contracts of the coins that the account holds. */
  readonly coins: readonly Place[]
}

type Rule = (payee: Payee, known: KnownAddresses) => boolean

const isSame = (one: string, other: string) => normalizeRecipient(one) === normalizeRecipient(other)
const isOneOf = (to: string, addresses: readonly string[]) => addresses.some((one) => isSame(one, to))
const savedIn = ({ contacts }: KnownAddresses) => contacts.map(({ address }) => address)

/** The contract of a coin: what is sent there is lost for good. */
export const isCoinItself: Rule = (payee, { coins }) => isCoinAddress(payee, coins)

const isAt = (places: readonly Place[], network: string) => places.some((one) => one.network === network)

export const isNobodys: Rule = ({ to }) => isZeroAddress(to)

const isOnlyElsewhere = ({ network, to }: Payee, known: readonly Place[]) => {
  const places = known.filter(({ address }) => isSame(address, to))
  return places.length > 0 && !isAt(places, network)
}

/** One's own post-quantum account exists on one network. On any other, its address is a place that nobody can open. */
export const isElsewhere: Rule = (payee, { postQuantum }) =>
  postQuantum !== 'reading' && isOnlyElsewhere(payee, postQuantum)

/** Sui, Aptos and Starknet write addresses alike, and none of them opens another's. */
export const isOtherNetworks: Rule = (payee, { alike }) => isOnlyElsewhere(payee, alike)

/** A persona's key moves only the coin that pays for what it does. Anything else would stay at its address for good. */
export const isStuckAtPersona: Rule = (payee, { personas }) =>
  isOneOf(payee.to, personas) && !isPersonas(payee)
const isPersonas = ({ network, coin = 'native' }: Payee) =>
  coin === 'native' && PERSONA_NETWORKS.includes(network)
/** Lens Chain is among the wallet's networks only where it was added, and has another id there. */
const LENS_NETWORKS = ['lens', `custom-${LENS_CHAIN.chainId}`]
const PERSONA_NETWORKS = ['monad', ...LENS_NETWORKS]

/** An author may be a persona or post with the wallet's own address: nobody else can tell. */
export const isAuthor: Rule = (payee, { authors, own, wallet }) =>
  writesOn('monad', payee.to, authors) && !isPersonas(payee) && !isOneOf(payee.to, [...own, ...wallet])

const writesOn = (network: string, to: string, authors: readonly Place[]) =>
  isOneOf(
    to,
    authors.filter((one) => one.network === network).map(({ address }) => address),
  )

/** An account on Lens is a contract, which no other network has. */
export const isOnlyOnLens: Rule = ({ network, to }, { authors }) =>
  writesOn('lens', to, authors) && !LENS_NETWORKS.includes(network)

/** The key for messages moves nothing. Only MON is of use to it. */
export const isStuckAtMail: Rule = (payee, { mail }) => isOneOf(payee.to, mail) && !isMon(payee)
export const isMailsFees: Rule = (payee, { mail }) => isOneOf(payee.to, mail) && isMon(payee)
const isMon = ({ network, coin = 'native' }: Payee) => network === 'monad' && coin === 'native'

/** Bitcoin Cash and Litecoin took over how Bitcoin had written addresses. What goes to a Bitcoin address there is often lost. */
export const isLikeBitcoins: Rule = ({ network, to, isGiven }) =>
  !isGiven && (network === 'bitcoincash' || network === 'litecoin') && /^[13][^:]*$/.test(to.trim())

const WHOLE: Readonly<Record<string, RegExp>> = {
  aptos: /^0x[\da-f]{64}$/i,
  // The first of its 64 digits is always a zero, which many leave out.
  starknet: /^0x(?:0[\da-f]{63}|[1-7][\da-f]{62})$/i,
}

/** Leading zeros may be left out there, so an address that lost its end is one, too, and nobody's. */
export const isShort: Rule = (payee, known) =>
  isNewcomer(payee, known) && WHOLE[payee.network]?.test(payee.to.trim()) === false

/** Whether it is such an account can't be told yet. */
export const isUnread: Rule = ({ to }, { postQuantum }) =>
  postQuantum === 'reading' && isHexAddress(to.trim())

export const isOwnPostQuantum: Rule = ({ network, to }, { postQuantum }) =>
  postQuantum !== 'reading' && postQuantum.some((one) => one.network === network && isSame(one.address, to))

export const isLookalike: Rule = ({ to }, known) => {
  const mine = [...known.own, ...known.wallet]
  return !isOneOf(to, mine) && findLookalike(to, [...known.recents, ...savedIn(known), ...mine]) !== undefined
}

export const isOwn: Rule = ({ to, isGiven }, { own }) => !isGiven && isOneOf(to, own)

export const isContact: Rule = (payee, known) =>
  !isOneOf(payee.to, known.own) && isOneOf(payee.to, savedIn(known))

/** A warning that always appears is none, so an address that can't be known isn't questioned. */
export const isNewcomer: Rule = (payee, known) =>
  !payee.isGiven &&
  !isOwnPostQuantum(payee, known) &&
  !isOneOf(payee.to, [...known.own, ...savedIn(known), ...known.recents])

/** A contact, or somebody who was paid elsewhere. The same address is good on every EVM network, but not at an exchange. */
export const isNewHere: Rule = (payee, known) =>
  payee.isFirstHere === true &&
  !payee.isGiven &&
  isHexAddress(payee.to.trim()) &&
  !isNewcomer(payee, known) &&
  !isOwnPostQuantum(payee, known) &&
  !isOneOf(payee.to, [...known.own, ...known.wallet])

/** Nothing is paid while one of these holds. */
const REFUSALS = {
  nobodys: isNobodys,
  coin: isCoinItself,
  elsewhere: isElsewhere,
  otherNetworks: isOtherNetworks,
  persona: isStuckAtPersona,
  mail: isStuckAtMail,
  unread: isUnread,
}

/** The most urgent first. */
const REMARKS = {
  'mail-fees': isMailsFees,
  author: isAuthor,
  onLens: isOnlyOnLens,
  likeBitcoins: isLikeBitcoins,
  short: isShort,
  lookalike: isLookalike,
  'self-send': isOwn,
  'known-contact': isContact,
  'new-recipient': isNewcomer,
  'new-here': isNewHere,
}

export type RecipientCode = keyof typeof REFUSALS | keyof typeof REMARKS

export function recipientCodes(payee: Payee, known: KnownAddresses): RecipientCode[] {
  if (!payee.to.trim()) return []
  const holding = <Code extends RecipientCode>(rules: Record<Code, Rule>) =>
    (Object.keys(rules) as Code[]).filter((code) => rules[code](payee, known))
  const refusals = holding(REFUSALS)
  return refusals.length > 0 ? refusals.slice(0, 1) : holding(REMARKS)
}

export const isRefusal = (code: RecipientCode): boolean => code in REFUSALS

const FIRST = 6
/** No more than a list shows: what reads the same there is easily mixed up. Names often end alike. */
const lastOf = (address: string) => (address.includes('.') ? 6 : 4)

/**
 * A known address with the same beginning and end and another middle. Thieves make such addresses and pay dust from them,
 * so that they stand in the history where the right one is looked for.
 */
function findLookalike(to: string, candidates: readonly string[]): string | undefined {
  const wanted = normalizeRecipient(to)
  if (wanted.length < 2 * FIRST) return undefined
  return candidates.find((candidate) => {
    const known = normalizeRecipient(candidate)
    return (
      known !== wanted &&
      known.length === wanted.length &&
      known.startsWith(wanted.slice(0, FIRST)) &&
      known.endsWith(wanted.slice(-lastOf(wanted)))
    )
  })
}
