// When a watch fires, by the world's price table. Each launchpad has one token on its curve: GLOW and EMBER.

import { TOKENS } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'
import { LISTINGS } from '#world/market/places.ts'
import { MINTS } from '#world/solana/mints.ts'

export interface WatchBody {
  clientId: string
  type: string
  chain?: string
  token?: string
  label?: string
  side?: string
  mode?: string
  /** A price, a multiple, a share of the curve, or the wallet to copy. */
  target?: number | string
  amount?: string
  minJump?: number
  minMcap?: number
  minProgress?: number
  action?: Record<string, string>
}

export interface Condition {
  symbol: string
  address: string
  isMet: () => boolean | Promise<boolean>
}

/** A curve's progress is taken to be its token's market cap over this. */
const GRADUATION_USD = 69_000

const LAUNCHED = [
  ...(TOKENS['monad'] ?? []).map((token) => ({ ...token, network: 'monad' })),
  ...MINTS.map((mint) => ({ ...mint, network: 'solana' })),
].filter(({ onCurve }) => onCurve)

/** Nothing for a watch that this world can't follow. */
export async function conditionOf(
  { market, chains }: Ground,
  watch: WatchBody,
): Promise<Condition | undefined> {
  const { type, chain, token, target } = watch
  const found = (token ? [...LISTINGS, ...LAUNCHED] : LAUNCHED).find(
    ({ network, address }) =>
      (!chain || network === chain) && (!token || address.toLowerCase() === token.toLowerCase()),
  )
  const start = found && market.usd(found.symbol)
  if (!found || !start) return undefined
  const { symbol, address } = found
  const price = () => market.usd(symbol) ?? start
  const cap = () => price() * (market.asset(symbol)?.supply ?? 0)
  const isLargeEnough = () => cap() >= (watch.minMcap ?? 0)
  const when = (isMet: Condition['isMet']) => ({ symbol, address, isMet })

  switch (type) {
    case 'price':
      return when(() => (watch.side === 'below' ? price() <= Number(target) : price() >= Number(target)))
    case 'curveexit':
      return when(
        () => (watch.mode === 'multiple' ? price() / start : cap() / GRADUATION_USD) >= Number(target),
      )
    case 'momentum':
      return when(() => price() >= start * (1 + (watch.minJump ?? 0.3)) && isLargeEnough())
    case 'graduating':
      return when(() => cap() / GRADUATION_USD >= (watch.minProgress ?? 0.8) && isLargeEnough())
    case 'copytrade': {
      // Any new transaction of the wallet counts as a buy of the launchpad's token.
      const latest = async () => (await chains.get(found.network)?.transactionsOf(String(target)))?.[0]
      const before = await latest()
      return when(async () => (await latest()) !== before)
    }
    default:
      return undefined
  }
}
