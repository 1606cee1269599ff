import { encodeFunctionData, erc20Abi, isAddress } from 'viem'
import { call } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { decodeRevert } from '#chains/evm/revertReason.ts'
import type { Answer } from '#lib/answer.ts'
import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import type { MarketPair } from '#portfolio/core/marketPair.ts'
import type { PortfolioRow, PortfolioToken } from '#portfolio/core/portfolio.ts'
import { isPegged } from '#portfolio/core/stablecoins.ts'
import { deepestPairs, fetchPairsOf } from '#portfolio/market/dexScreener.ts'
import { hubsFor } from '#swap/core/hubsFor.ts'
import { routeBetween } from '#swap/core/routeBetween.ts'
import { askExit } from '#swap/routing/exitCheck.ts'
import { quoteClassified } from '#swap/routing/routingFacade.ts'

/** A thin pool takes so much of a large bag, too. */
const SUM_USD = 10

/**
 * Is a coin sold to anybody, and bought back from nobody? Pool shares and deposits aren't sold either, so they are none.
 * Never rejects.
 */
export async function isTrap(
  { chainId, token, raw, ui, usd, fakeUsd }: PortfolioRow,
  owner: string,
  ask = quoteClassified,
): Promise<Answer> {
  const worth = usd ?? fakeUsd
  const [dollar] = hubsFor(chainId, token.address)
  if (!worth || !dollar || !isPegged(dollar.symbol)) return 'unknown'
  const pools = await fetchPairsOf(token.address, { fetch: serviceFetch.market }).catch(() => undefined)
  if (!pools) return 'unknown'
  const pool = deepestPairs(pools).find((one) => one.chainId === chainId)?.pair
  // No route leads to a launchpad's curve, which buys by itself.
  if (!pool) return 'no'
  const money = { ...dollar, chainId }
  const quote = (from: typeof money, to: typeof money, amountRaw: bigint) =>
    ask({ ...routeBetween({ ...from, owner }, { ...to, owner }), amountRaw, slippageBps: 300 }).catch(
      () => undefined,
    )

  const some = uiToBaseUnits((ui * SUM_USD) / worth, token.decimals)
  const sale = await quote(token, money, some < raw ? some : raw)
  if (sale?.status === 'ok') return 'no'
  if (sale?.status !== 'no-route') return 'unknown'

  const amountRaw = uiToBaseUnits(SUM_USD, dollar.decimals)
  const purchase = await quote(money, token, amountRaw)
  if (purchase?.status === 'no-route') return 'no'
  if (purchase?.status !== 'ok') return 'unknown'
  const exit = await askExit({ pay: money, amountRaw, out: token, owner }, purchase.quotes.best, ask)
  if (exit?.verdict === 'unknown') return 'unknown'
  return exit?.blocking ? isHeldBack(token, owner, pool) : 'no'
}

/**
 * A provider may sell what it doesn't buy, such as a deposit that it makes. So a trap is only what its contract keeps from
 * the pool, or what nobody has sold there.
 */
async function isHeldBack(
  { chainId, address }: PortfolioToken,
  owner: string,
  pool: MarketPair,
): Promise<Answer> {
  if (pool.sells24h === 0) return 'yes'
  if (!isAddress(address) || !isAddress(owner) || !isAddress(pool.pairAddress)) return 'no'
  const data = encodeFunctionData({
    abi: erc20Abi,
    functionName: 'transfer',
    args: [pool.pairAddress, 1n],
  })
  const moving = call(evmClient(activeChain(chainId)), { account: owner, to: address, data })
  return moving.then(
    () => 'no',
    (error: unknown) => (decodeRevert(error) ? 'yes' : 'unknown'),
  )
}
