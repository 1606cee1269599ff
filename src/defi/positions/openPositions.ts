/*
 * Finds what an owner holds at each kind of venue: loops, Pendle tokens, liquidity ranges, lending
 * vaults and earn strategies. Each finder reads the holdings first and returns their count,
 * whether that count is complete, and a function that describes them. That function works on the
 * records already read, and only for loops and ranges does it fetch anything more, namely prices.
 * A caller that needs just the count therefore never waits for them.
 */
import type { Address } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { EULER_VAULTS, type EulerMarketEntry } from '#config/deployment/lending.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import { appOrigin } from '#config/deployment/profile.ts'
import { lendingKeys } from '#config/storageKeys/lending.ts'
import { isOpenStrategy } from '#defi/earn/core/earnRecords.ts'
import { fetchEarnStrategies } from '#defi/earn/earnClient.ts'
import { fetchPendleMarkets, pendleHoldings } from '#defi/fixedYield/pendleClient.ts'
import { debtUnitUsd, positionEconomics } from '#defi/lending/loops/core/marketFigures.ts'
import { fetchLoopSnapshot } from '#defi/lending/loops/markets/fetchLoopDocuments.ts'
import { readLendLoops } from '#defi/lending/loops/positions/readLoopPositions.ts'
import { readNeverlandLoops } from '#defi/lending/loops/positions/readNeverlandLoops.ts'
import { readCurvance } from '#defi/lending/markets/curvance/readCurvanceUser.ts'
import { readEuler } from '#defi/lending/markets/euler/readEulerAccount.ts'
import { pastedVaults } from '#defi/lending/markets/screens/usePastedVaults.ts'
import { readMarketPrices, usdIn } from '#defi/liquidity/marketPrice.ts'
import { bothSides } from '#defi/liquidity/range/core/liquidityMath.ts'
import { listPositions } from '#defi/liquidity/range/listPositions.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { formatFineAmount } from '#lib/format/amount.ts'
import type { Figure } from '#lib/format/englishNumber.ts'

export interface Count {
  readonly count: number
  /**
   * False when a part couldn't be read. A count of 0 then doesn't prove that there is nothing,
   * which is why askInTurn answers "unknown" for it.
   */
  readonly isWhole: boolean
}

/** "5,427 yUSD − 4,430 USDC", and what that is worth. */
export interface OpenPosition {
  readonly size: string
  /**
   * For an amount above zero, a missing price shows as null in findLoops and as NaN in findRanges
   * and findEuler, so it can't pass for a worth of 0 dollars.
   */
  readonly usd: Figure
}

/** Only a screen reads the positions themselves: their worth may take prices. */
export interface Found extends Count {
  readonly positions: () => Promise<readonly OpenPosition[]> | readonly OpenPosition[]
}

const sizeText = (amount: number, symbol: string) => `${formatFineAmount(amount, 4)} ${symbol}`

export async function findLoops(owner: Address): Promise<Found> {
  // Settled rather than awaited together: when one protocol fails, the loops of the other are
  // still counted and only isWhole turns false.
  const [lend, neverland] = await Promise.allSettled([readLendLoops(owner), readNeverlandLoops(owner)])
  // Both protocols are brought to one shape here. A Neverland position has its debt in `share`,
  // and both of its amounts have 18 decimals.
  const loops = [
    ...(lend.status === 'fulfilled' ? lend.value : []).map(({ market, position }) => ({
      market,
      collateral: displayNumber(position.collateral, position.collateralDecimals),
      debt: displayNumber(position.debt, position.debtDecimals),
    })),
    ...(neverland.status === 'fulfilled' ? neverland.value : []).map(({ market, position }) => ({
      market,
      collateral: displayNumber(position.collateral, 18),
      debt: displayNumber(position.share, 18),
    })),
  ]
  return {
    count: loops.length,
    isWhole: lend.status === 'fulfilled' && neverland.status === 'fulfilled',
    positions: async () => {
      if (loops.length === 0) return []
      // A failed snapshot costs only the dollars: the sizes come from the loops themselves and are
      // still returned.
      const snapshot = await fetchLoopSnapshot(appOrigin).catch(() => undefined)
      return loops.map(({ market, collateral, debt }) => {
        // Ids are compared in lower case, since the two sources may write the same one
        // differently. Without a match, or with a fair price of 0, the worth stays null.
        const priced = snapshot?.markets.find(({ id }) => id.toLowerCase() === market.id.toLowerCase())
        const owed = debt > 0 ? ` − ${sizeText(debt, market.debt.symbol)}` : ''
        return {
          size: sizeText(collateral, market.collateral.symbol) + owed,
          usd:
            snapshot && priced && priced.fairPrice > 0
              ? positionEconomics(priced, collateral, debt).equity * debtUnitUsd(priced, snapshot.monUsd)
              : null,
        }
      })
    },
  }
}

export async function findPendle(owner: Address): Promise<Found> {
  const { holdings, isWhole } = await pendleHoldings(activeChain('monad'), owner, await fetchPendleMarkets())
  return {
    count: holdings.length,
    isWhole,
    // A holding counts once but can give two rows, one for its PT and one for its YT, so there may
    // be more rows than `count` says.
    positions: () =>
      holdings.flatMap((holding) =>
        (['pt', 'yt'] as const)
          .filter((kind) => holding[kind] > 0n)
          .map((kind) => {
            const { symbol, decimals, priceUsd } = holding.market[kind]
            return {
              size: sizeText(displayNumber(holding[kind], decimals), symbol),
              usd: usdValueOf(holding[kind], decimals, priceUsd),
            }
          }),
      ),
  }
}

export async function findRanges(owner: Address): Promise<Found> {
  // A rejected read passes on to the caller, so a result that does arrive is taken as whole.
  const ranges = await listPositions(activeChain(LIQUIDITY_CHAIN), owner)
  return {
    count: ranges.length,
    isWhole: true,
    positions: async () => {
      // One call takes the currencies of all the ranges, rather than one call for each range.
      const prices = await readMarketPrices(
        ranges.flatMap(({ pool }) => pool.tokens.map(({ currency }) => currency)),
      )
      return ranges.map(({ pool, amounts, fees }) => {
        const sides = bothSides((side) => {
          const { symbol, decimals, currency } = pool.tokens[side]
          // Uncollected fees belong to the owner too and are added before the conversion.
          const amount = displayNumber(amounts[side] + fees[side], decimals)
          // The `amount &&` keeps an empty side at 0 when its price is unknown, because 0 × NaN
          // would be NaN and spoil the sum. With 0 of one token and 500 of another at $1, the
          // range is worth 500.
          return { size: sizeText(amount, symbol), usd: amount && amount * (usdIn(prices, currency) ?? NaN) }
        })
        return { size: sides.map(({ size }) => size).join(' + '), usd: sides[0].usd + sides[1].usd }
      })
    },
  }
}

/**
 * Lent and owed become separate rows, the debt with a negative worth: 100 lent and 30 owed at a
 * price of 2 give 200 and −60. A side of 0 gives no row.
 */
const lentAndOwed = (lent: number, owed: number, symbol: string, price: number): OpenPosition[] => [
  ...(lent > 0 ? [{ size: sizeText(lent, symbol), usd: lent * price }] : []),
  ...(owed > 0 ? [{ size: `−${sizeText(owed, symbol)}`, usd: -owed * price }] : []),
]

export async function findEuler(owner: Address): Promise<Found> {
  const pasted = pastedVaults<EulerMarketEntry>(lendingKeys.pastedEulerVaults, 'borrowVault', EULER_VAULTS)
  const { state } = await readEuler(owner, pasted)
  // Kept apart from `held`, because a position marked unread must make isWhole false even if it
  // shows neither shares nor debt.
  const all = [...state.positions.values()]
  const held = all.filter(({ shares, debtRaw }) => shares > 0n || debtRaw > 0n)
  return {
    count: held.length,
    isWhole: !all.some(({ unread }) => unread),
    positions: () =>
      held.flatMap(({ vault, supplied, borrowed }) => {
        // Only a price quoted in USD may be multiplied into dollars. One in another unit of
        // account becomes NaN.
        const price = vault.uoaLabel === 'USD' ? (vault.price ?? NaN) : NaN
        return lentAndOwed(supplied, borrowed, vault.asset.symbol, price)
      }),
  }
}

export async function findCurvance(owner: Address): Promise<Found> {
  const { user } = await readCurvance(owner)
  // Without a user this list is empty, and isWhole below says that the 0 isn't an answer.
  const held = [...(user?.markets.values() ?? [])]
    .flatMap((market) => [...market.tokens.values()])
    .filter(({ shares, debtRaw }) => shares > 0n || debtRaw > 0n)
  return {
    count: held.length,
    isWhole: user !== undefined,
    positions: () =>
      held.flatMap(({ token, assets, debt }) =>
        lentAndOwed(assets, debt, token.asset.symbol, token.assetPrice),
      ),
  }
}

export async function findEarn(owner: Address): Promise<Found> {
  const strategies = (await fetchEarnStrategies(owner)).filter(isOpenStrategy)
  return {
    count: strategies.length,
    isWhole: true,
    positions: () => strategies.map(({ name, usd }) => ({ size: name, usd })),
  }
}
