// How many positions an account has at each venue outside its total.

import { type Address, getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { AAVE, EULER_VAULTS, type EulerMarketEntry, MORPHO_VAULTS } from '#config/deployment/lending.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import { LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import { HYPERLIQUID_ENABLED } from '#config/deployment/venueSwitches.ts'
import { EARN_DOMAIN } from '#config/deployment/yields.ts'
import { lendingKeys } from '#config/storageKeys/lending.ts'
import { EARN_CHAINS, isOpenStrategy } from '#defi/earn/core/earnRecords.ts'
import { fetchEarnStrategies } from '#defi/earn/earnClient.ts'
import { fetchPendleMarkets, pendleHoldings } from '#defi/fixedYield/pendleClient.ts'
import { readLendLoops } from '#defi/lending/loops/positions/readLoopPositions.ts'
import { readNeverlandLoops } from '#defi/lending/loops/positions/readNeverlandLoops.ts'
import { AAVE_POOL_ABI } from '#defi/lending/markets/aave/aaveAbi.ts'
import { readCurvance } from '#defi/lending/markets/curvance/readCurvanceUser.ts'
import { readEuler } from '#defi/lending/markets/euler/readEulerAccount.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { balanceOf, readable } from '#defi/lending/markets/lendReads.ts'
import { pastedVaults } from '#defi/lending/markets/screens/usePastedVaults.ts'
import { lbPositions } from '#defi/liquidity/book/lbReads.ts'
import { listPositions } from '#defi/liquidity/range/listPositions.ts'
import { fetchAccount } from '#trading/hyperliquid/client/reads.ts'
import { readKuruPositions } from '#trading/kuru/readKuruPositions.ts'

export interface Count {
  readonly count: number
  readonly isWhole: boolean
}

const whole = ({ length }: readonly unknown[]): Count => ({ count: length, isWhole: true })

export async function countLoops(owner: Address): Promise<Count> {
  const reads = await Promise.allSettled([readLendLoops(owner), readNeverlandLoops(owner)])
  const known = reads.flatMap((read) => (read.status === 'fulfilled' ? [read.value] : []))
  return { count: known.flat().length, isWhole: known.length === reads.length }
}

export async function countPendle(owner: Address): Promise<Count> {
  const { holdings, isWhole } = await pendleHoldings(activeChain('monad'), owner, await fetchPendleMarkets())
  return { count: holdings.length, isWhole }
}

export async function countEuler(owner: Address): Promise<Count> {
  const pasted = pastedVaults<EulerMarketEntry>(lendingKeys.pastedEulerVaults, 'borrowVault', EULER_VAULTS)
  const { state } = await readEuler(owner, pasted)
  const positions = [...state.positions.values()]
  return {
    count: positions.filter(({ shares, debtRaw }) => shares > 0n || debtRaw > 0n).length,
    isWhole: !positions.some(({ unread }) => unread),
  }
}

export async function countCurvance(owner: Address): Promise<Count> {
  const { user } = await readCurvance(owner)
  const tokens = [...(user?.markets.values() ?? [])].flatMap((market) => [...market.tokens.values()])
  return {
    count: tokens.filter(({ shares, debtRaw }) => shares > 0n || debtRaw > 0n).length,
    isWhole: user !== undefined,
  }
}

export const countEarn = async (owner: Address) =>
  whole((await fetchEarnStrategies(owner)).filter(isOpenStrategy))
export const countRanges = async (owner: Address) =>
  whole(await listPositions(activeChain(LIQUIDITY_CHAIN), owner))

/** Aave, Neverland and Morpho, in a handful of reads. */
async function countLent(owner: Address): Promise<Count> {
  const client = lendClient()
  const pools = [AAVE.pool, LOOP_CONTRACTS.NEVERLAND_POOL].map(async (address) => {
    const [collateral] = await readContract(client, {
      abi: AAVE_POOL_ABI,
      address,
      functionName: 'getUserAccountData',
      args: [owner],
    })
    return collateral
  })
  const reads = [...pools, ...MORPHO_VAULTS.map(({ address }) => balanceOf(client, address, owner))]
  const amounts = await readable(reads)
  return { count: amounts.filter((amount) => amount > 0n).length, isWhole: amounts.length === reads.length }
}

async function countBins(owner: Address): Promise<Count> {
  return whole(await lbPositions(activeChain(LIQUIDITY_CHAIN), getAddress(owner)))
}

async function countKuru(owner: Address): Promise<Count> {
  const { current, legacy } = await readKuruPositions(owner)
  const { open = [], foreign = 0, balances = [] } = current ?? {}
  const { orders = 0, margin = [] } = legacy ?? {}
  return {
    count: open.length + foreign + balances.length + orders + margin.length,
    isWhole: Boolean(current?.isWhole && legacy),
  }
}

async function countPerps(owner: Address): Promise<Count> {
  const { positions, equity, unread } = await fetchAccount(owner)
  return { count: positions.length + Number((equity ?? 0) > 0), isWhole: unread.length === 0 }
}

export interface Venue {
  /** Where money is put in from. */
  readonly networks: readonly string[]
  readonly count: (owner: Address) => Promise<Count>
}

const onMonad = (count: Venue['count']): Venue => ({ networks: ['monad'], count })

/** The quickest first. */
export const VENUES: readonly Venue[] = [
  onMonad(countLent),
  ...(EARN_DOMAIN ? [{ networks: [...EARN_CHAINS.values()], count: countEarn }] : []),
  ...[countBins, countRanges, countEuler, countCurvance, countLoops, countPendle, countKuru].map(onMonad),
  ...(HYPERLIQUID_ENABLED ? [{ networks: ['arbitrum'], count: countPerps }] : []),
]
