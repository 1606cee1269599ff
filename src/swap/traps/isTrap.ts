import { encodeFunctionData, erc20Abi, getAddress, isAddress } from 'viem'
import { call } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { measureCalls } from '#chains/evm/measureCalls.ts'
import { decodeRevert } from '#chains/evm/revertReason.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import type { Answer } from '#lib/answer.ts'
import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { depthOf, type ToldPair } from '#portfolio/core/marketPair.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { toldPairs } from '#portfolio/market/toldPairs.ts'
import { isNeverSold } from '#portfolio/scan/core/tokenScan.ts'

/**
 * Is a coin that somebody sent kept from the pools that give it its price? Route providers aren't asked: most of them read
 * those pools alone. Pool shares and deposits have none, and a launchpad's curve buys by itself. Never rejects.
 */
export async function isTrap(row: PortfolioRow, owner: string): Promise<Answer> {
  const { chainId, token } = row
  const [told] = await toldPairs(chainId, [token.address], serviceFetch.market)
  if (!told) return 'unknown'
  // Markets name no depth of a curve.
  const pools = told.filter(({ liquidityUsd }) => liquidityUsd !== null)
  const [deepest] = pools.toSorted((one, other) => depthOf(other) - depthOf(one))
  if (!deepest) return 'no'
  if (isNeverSold(tradesOf(token.address, pools))) return 'yes'
  const asked = chainId === 'solana' ? isFrozen(token.address, owner) : isHeldBack(row, owner, deepest)
  return asked.catch(() => 'unknown')
}

function tradesOf(address: string, pools: readonly ToldPair[]) {
  const own = pools.filter(({ baseToken }) => baseToken.address.toLowerCase() === address.toLowerCase())
  const sum = (key: 'buys24h' | 'sells24h') => own.reduce((all, pool) => all + (pool[key] ?? 0), 0)
  return { buys24h: sum('buys24h'), sells24h: sum('sells24h') }
}

/** Some coins limit how much may leave at once. */
const SUM_USD = 10
/** In percent. Who keeps more of it on the way to the pool buys nothing back. */
const MOST_KEPT = 60n

async function isHeldBack(
  { chainId, token, raw, ui, usd, fakeUsd }: PortfolioRow,
  owner: string,
  { pairAddress }: ToldPair,
): Promise<Answer> {
  // Some exchanges have one contract for all pools, and name them by a number.
  if (![token.address, owner, pairAddress].every((one) => isAddress(one, { strict: false }))) return 'no'
  const [from, to, pool] = [getAddress(owner), getAddress(token.address), getAddress(pairAddress)]
  const some = uiToBaseUnits((ui * SUM_USD) / (usd ?? fakeUsd ?? SUM_USD), token.decimals)
  const amount = some < raw ? some : raw
  const chain = activeChain(chainId)
  // What has just been paid away would look like held back.
  if ((await readTokenBalance(chain, from, to)) < amount) return 'unknown'
  const data = encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args: [pool, amount] })
  try {
    await call(evmClient(chain), { account: from, to, data })
  } catch (error) {
    return decodeRevert(error) ? 'yes' : 'unknown'
  }
  const [arrived] = await measureCalls(chain, from, [{ to, data }], [{ holder: pool, token: to }])
  return arrived && arrived.by * 100n < amount * (100n - MOST_KEPT) ? 'yes' : 'no'
}

/** Whoever made a coin can keep the right to freeze it where it is. */
async function isFrozen(mint: string, owner: string): Promise<Answer> {
  const params = [owner, { mint }, { encoding: 'jsonParsed' }]
  const places = asList(
    asRecord(await solanaRpc(activeChain('solana').rpcs, 'getTokenAccountsByOwner', params))['value'],
  )
  const stateOf = (place: unknown) =>
    ['account', 'data', 'parsed', 'info'].reduce((value, key) => asRecord(value[key]), asRecord(place))[
      'state'
    ]
  if (places.length === 0) return 'unknown'
  return places.every((place) => stateOf(place) === 'frozen') ? 'yes' : 'no'
}
