import { encodeFunctionData, erc20Abi, getAddress, isAddress } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { type MeasuredCall, measureCalls } from '#chains/evm/measureCalls.ts'
import { decodeRevert } from '#chains/evm/revertReason.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import type { Answer } from '#lib/answer.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { depthOf, type ToldPair } from '#portfolio/core/marketPair.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { toldPairs } from '#portfolio/market/toldPairs.ts'
import { isNeverSold } from '#portfolio/scan/core/tokenScan.ts'

type Token = Pick<PortfolioToken, 'chainId' | 'address'>

interface Trial {
  readonly owner: string
  readonly amount: bigint
  /** What brings the coin to the owner, who hasn't got it yet. */
  readonly first?: readonly MeasuredCall[]
}

/**
 * Does a coin's contract keep it from the pools that give it its price? Most providers of routes read those pools alone, and
 * offer to buy back what never gets there. Pool shares and deposits have none, and a launchpad's curve buys by itself. Never
 * rejects.
 */
export async function isKeptBack(token: Token, trial: Trial): Promise<Answer> {
  const [told] = await toldPairs(token.chainId, [token.address], serviceFetch.market)
  if (!told) return 'unknown'
  // Markets name no depth of a curve.
  const pools = told.filter(({ liquidityUsd }) => liquidityUsd !== null)
  const [deepest] = pools.toSorted((one, other) => depthOf(other) - depthOf(one))
  if (!deepest) return 'no'
  if (isNeverSold(tradesOf(token.address, pools))) return 'yes'
  const asked =
    token.chainId === 'solana' ? isFrozen(token.address, trial.owner) : isStopped(token, deepest, trial)
  return asked.catch(() => 'unknown')
}

function tradesOf(address: string, pools: readonly ToldPair[]) {
  const own = pools.filter(({ baseToken }) => baseToken.address.toLowerCase() === address.toLowerCase())
  const sum = (key: 'buys24h' | 'sells24h') => own.reduce((all, pool) => all + (pool[key] ?? 0), 0)
  return { buys24h: sum('buys24h'), sells24h: sum('sells24h') }
}

/** In percent. Who keeps more of it on the way to the pool buys nothing back. */
const MOST_KEPT = 60n

/** Tries out a payment to the pool, which is what a sale begins with. */
async function isStopped(
  { chainId, address }: Token,
  { pairAddress }: ToldPair,
  { owner, amount, first = [] }: Trial,
): Promise<Answer> {
  // Some exchanges have one contract for all pools, and name them by a number.
  if (![address, owner, pairAddress].every((one) => isAddress(one, { strict: false }))) return 'no'
  const [from, token, pool] = [getAddress(owner), getAddress(address), getAddress(pairAddress)]
  const chain = activeChain(chainId)
  const watched = [
    { holder: from, token },
    { holder: pool, token },
  ]
  const call = (data: Hex) => measureCalls(chain, from, [...first, { to: token, data }], watched)
  // Some exchanges and coins turn trials away, which says nothing about a sale.
  const idle = encodeFunctionData({ abi: erc20Abi, functionName: 'balanceOf', args: [from] })
  const [before, [got, taken]] = await Promise.all([readTokenBalance(chain, from, token), call(idle)])
  // What has just been paid away would look like kept back.
  if (before + (got?.by ?? 0n) < amount) return 'unknown'
  try {
    const payment = encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args: [pool, amount] })
    const [, arrived] = await call(payment)
    const came = (arrived?.by ?? 0n) - (taken?.by ?? 0n)
    return came * 100n < amount * (100n - MOST_KEPT) ? 'yes' : 'no'
  } catch (error) {
    return decodeRevert(error) ? 'yes' : 'unknown'
  }
}

/** Whoever made a coin can keep the right to freeze it where it is. */
async function isFrozen(mint: string, owner: string): Promise<Answer> {
  const params = [owner, { mint }, { encoding: 'jsonParsed' }]
  const answer = await solanaRpc(activeChain('solana').rpcs, 'getTokenAccountsByOwner', params)
  const places = asList(asRecord(answer)['value'])
  const stateOf = (place: unknown) =>
    ['account', 'data', 'parsed', 'info'].reduce((value, key) => asRecord(value[key]), asRecord(place))[
      'state'
    ]
  if (places.length === 0) return 'unknown'
  return places.every((place) => stateOf(place) === 'frozen') ? 'yes' : 'no'
}
