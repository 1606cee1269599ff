// What there is to say about whom somebody is about to pay, one function for each rule.

import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { NEAR_TOKENS } from '#core/chains/near/nearTokens.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import { STARKNET_TOKENS } from '#core/chains/starknet/starknetTokens.ts'
import { SWAP_OUTPUT_TOKENS } from '#core/chains/swapOutputTokens.ts'
import { TRON_TOKENS } from '#core/chains/tron/tronTokens.ts'
import { BUNDLED_TOKENS } from '#portfolio/core/bundledTokens.ts'
import { STOCK_TOKENS } from '#portfolio/stocks/core/stockTokens.ts'

export interface Payee {
  /** The id of the network that the money arrives on. */
  readonly network: string
  readonly to: string
  /** The contract or id of the coin that is paid, "native" for the network's own. */
  readonly coin?: string | undefined
  /** Chosen or made by the wallet or a service, and typed by nobody: it may be new, and it may be one's own. */
  readonly isGiven?: boolean
}

export interface KnownAddresses {
  /** The addresses of the account that pays. */
  readonly own: readonly string[]
  /** The addresses of every account of the wallet. */
  readonly wallet: readonly string[]
  /** The account's post-quantum accounts, each a contract on one network. "reading" while their keys are made. */
  readonly postQuantum: readonly Place[] | 'reading'
  readonly recents: readonly string[]
  readonly contacts: readonly { readonly address: string }[]
  /** The contracts of the coins that the account holds. */
  readonly coins: readonly Place[]
}

/** What a contract's address means on one network, it doesn't mean on another. */
export interface Place {
  readonly network: string
  readonly address: string
}

type Rule = (payee: Payee, known: KnownAddresses) => boolean

const isSame = (one: string, other: string) => normalizeRecipient(one) === normalizeRecipient(other)
const isOneOf = (to: string, addresses: readonly string[]) => addresses.some((one) => isSame(one, to))
const savedIn = ({ contacts }: KnownAddresses) => contacts.map(({ address }) => address)

const KNOWN_COINS: readonly Place[] = [
  ...[...BUNDLED_TOKENS, ...STOCK_TOKENS].map(({ chainId, address }) => ({ network: chainId, address })),
  ...TRON_TOKENS.map(({ contract }) => ({ network: 'tron', address: contract })),
  ...NEAR_TOKENS.map(({ contractId }) => ({ network: 'near', address: contractId })),
  // Sui names a coin by its package and its type.
  ...SWAP_OUTPUT_TOKENS.map(({ chain, identifier }) => ({
    network: chain,
    address: identifier.split('::')[0] ?? '',
  })),
  ...Object.values(STARKNET_TOKENS).map(({ address }) => ({ network: 'starknet', address })),
]

/** Such an address stands on every coin's page, ready to be copied. What is sent there is lost for good. */
export const isCoinItself: Rule = ({ network, to, coin = '' }, { coins }) => {
  const places = [...KNOWN_COINS, ...coins, { network, address: coin }].filter(({ address }) =>
    isSame(address, to),
  )
  // On its own EVM network, a contract either wraps the network's coin or reverts before anything is signed.
  const takesIt = coin === 'native' && isHexAddress(to.trim())
  return places.length > 0 && !(takesIt && isAt(places, network))
}

const isAt = (places: readonly Place[], network: string) => places.some((one) => one.network === network)

/** Solana's system program and Tron's zero address. Elsewhere it is written in zeros. */
const ZEROS = ['1'.repeat(32), 'T9yD14Nj9j7xAB4dbGeiX9h8unkKHxuWwb']

/** A wrong script or an empty field gives the zero address, and nobody has its key. */
export const isNobodys: Rule = ({ to }) => /^0x0+$/i.test(to.trim()) || ZEROS.includes(to.trim())

/** One's own post-quantum account exists on one network. On any other, its address is a place that nobody can open. */
export const isElsewhere: Rule = ({ network, to }, { postQuantum }) => {
  if (postQuantum === 'reading') return false
  const places = postQuantum.filter(({ address }) => isSame(address, to))
  return places.length > 0 && !isAt(places, network)
}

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

/** Nothing is paid while one of these holds. */
const REFUSALS = { nobodys: isNobodys, coin: isCoinItself, elsewhere: isElsewhere, unread: isUnread }

/** The most urgent first. */
const REMARKS = {
  lookalike: isLookalike,
  'self-send': isOwn,
  'known-contact': isContact,
  'new-recipient': isNewcomer,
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
