import { agreed } from '#chains/agreed.ts'
import { hasReachedDay } from '#chains/mail/mailBuckets.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { mailDay } from '#core/mail/buckets.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { KNOWN_TOKENS, type KnownToken } from './core/knownTokens.ts'
import { type FoundStealthPayment, afterLook, claimsUnknownToken } from './core/scanState.ts'
import { loadScanState, updateScanState } from './scanStore.ts'
import type { StealthAccount } from './StealthAccount.ts'

export interface TokenBalance extends KnownToken {
  readonly balance: bigint
}

/** What a payment's address holds, as read from the network: the announcement is only the payer's word. */
export interface StealthBalance {
  readonly found: FoundStealthPayment
  readonly native: bigint
  readonly tokens: readonly TokenBalance[]
  /** The address couldn't be read: that is not empty. */
  readonly error?: unknown
}

/** Less than this isn't worth its own move. */
const DUST_WEI = 5n * 10n ** 15n
/** Their reads travel as one. */
const AT_ONCE = 20

/**
 * Those that stay empty for a week are forgotten. Anybody can announce payments that never come, so `onRead` gets the
 * likeliest to hold something first.
 */
export async function stealthBalances(
  account: StealthAccount,
  onRead?: (soFar: readonly StealthBalance[]) => void,
): Promise<readonly StealthBalance[]> {
  const { found } = await loadScanState(account)
  const order = found
    .toReversed()
    .toSorted((a, b) => Number(a.emptySince !== undefined) - Number(b.emptySince !== undefined))
  const read = new Map<FoundStealthPayment, StealthBalance>()
  for (let at = 0; at < order.length; at += AT_ONCE) {
    for (const balance of await Promise.all(order.slice(at, at + AT_ONCE).map(readStealthBalance)))
      read.set(balance.found, balance)
    onRead?.([...read.values()])
  }
  const balances = found.flatMap((payment) => read.get(payment) ?? [])

  const now = Date.now()
  const looked = new Map(
    balances
      .filter(({ error }) => error === undefined)
      .map((balance) => [balance.found.stealthAddress, isEmpty(balance)]),
  )
  const look = (payment: FoundStealthPayment) => {
    const empty = looked.get(payment.stealthAddress)
    return empty === undefined ? payment : afterLook(payment, empty, now)
  }
  if (found.every((payment) => look(payment) === payment)) return balances
  // To a node that is behind, money that came since then hasn't come.
  if (!(await hasReachedDay(mailDay(now / 1000)))) return balances
  await Promise.all(
    found.map(async (payment) => {
      if (!look(payment) && !(await isEmptyToOthers(payment))) looked.set(payment.stealthAddress, false)
    }),
  )
  await updateScanState(account, (stored) => ({
    ...stored,
    found: stored.found.flatMap((one) => look(one) ?? []),
  }))
  return balances.flatMap((balance) => {
    const kept = look(balance.found)
    return kept ? [{ ...balance, found: kept }] : []
  })
}

/** Without its record nobody can move the money, so it isn't forgotten on the word of one node. */
async function isEmptyToOthers(found: FoundStealthPayment): Promise<boolean> {
  const ask = async (chain: ChainDescriptor) => {
    const [native, tokens] = await Promise.all([
      readTokenBalance(chain, found.stealthAddress, 'native'),
      knownTokenBalances(found.stealthAddress, chain),
    ])
    return isEmpty({ found, native, tokens })
  }
  return agreed(monadChain(), ask).catch(() => false)
}

export async function readStealthBalance(found: FoundStealthPayment): Promise<StealthBalance> {
  try {
    const [native, tokens] = await Promise.all([
      readTokenBalance(monadChain(), found.stealthAddress, 'native'),
      knownTokenBalances(found.stealthAddress),
    ])
    return { found, native, tokens }
  } catch (error) {
    return { found, native: 0n, tokens: [], error }
  }
}

/** Those that aren't zero. */
export async function knownTokenBalances(owner: Hex, chain = monadChain()): Promise<TokenBalance[]> {
  const balances = await Promise.all(
    [...KNOWN_TOKENS.values()].map(async (token) => ({
      ...token,
      balance: await readTokenBalance(chain, owner, token.address),
    })),
  )
  return balances.filter(({ balance }) => balance > 0n)
}

/** Nothing that would be worth a move of its own. */
export function isEmpty({ found, native, tokens }: StealthBalance): boolean {
  return !claimsUnknownToken(found) && native < DUST_WEI && tokens.length === 0
}

/** Not what only pays for moving a coin that isn't looked for here. */
export function isMovable(balance: StealthBalance): boolean {
  const { found, native, tokens, error } = balance
  const hasCoins = tokens.length > 0 || (native > 0n && !claimsUnknownToken(found))
  return error === undefined && !isEmpty(balance) && hasCoins
}

/** Coins first, then the most MON. What couldn't be read comes before what is empty. */
export function byMoney(one: StealthBalance, other: StealthBalance): number {
  const rank = (balance: StealthBalance) =>
    balance.tokens.length > 0 ? 0 : balance.error !== undefined ? 2 : isEmpty(balance) ? 3 : 1
  return rank(one) - rank(other) || (one.native < other.native ? 1 : one.native > other.native ? -1 : 0)
}
