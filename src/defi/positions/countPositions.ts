/*
 * Counts what an owner has at each venue, without the details that the cards show. Each counter
 * returns a number and whether everything could be read, so 0 means "nothing there" only when
 * `isWhole` is true. `VENUES` pairs the counters with the networks from which money is put in,
 * which lets a caller skip venues on networks an account never used. Earn and Hyperliquid join the
 * list only where the deployment has them.
 */
import { type Address, getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { AAVE, MORPHO_VAULTS } from '#config/deployment/lending.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import { LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import { HYPERLIQUID_ENABLED } from '#config/deployment/venueSwitches.ts'
import { EARN_DOMAIN } from '#config/deployment/yields.ts'
import { EARN_CHAINS } from '#defi/earn/core/earnRecords.ts'
import { AAVE_POOL_ABI } from '#defi/lending/markets/aave/aaveAbi.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { balanceOf, readable } from '#defi/lending/markets/lendReads.ts'
import { lbPositions } from '#defi/liquidity/book/lbReads.ts'
import { fetchAccount } from '#trading/hyperliquid/client/reads.ts'
import { readKuruPositions } from '#trading/kuru/readKuruPositions.ts'

import {
  type Count,
  findCurvance,
  findEarn,
  findEuler,
  findLoops,
  findPendle,
  findRanges,
} from './openPositions.ts'

/**
 * For reads that return the full list or fail altogether: a failure rejects and never arrives here
 * as an empty list.
 */
const whole = ({ length }: readonly unknown[]): Count => ({ count: length, isWhole: true })

/**
 * Counts places and not assets: a pool with three kinds of collateral adds 1, as does a vault with
 * any balance above zero.
 */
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
  // Pools and vaults go into one list so that its length can be compared with what `readable`
  // gives back. If 4 amounts come from 5 reads, the count stands but isn't whole.
  const reads = [...pools, ...MORPHO_VAULTS.map(({ address }) => balanceOf(client, address, owner))]
  const amounts = await readable(reads)
  return { count: amounts.filter((amount) => amount > 0n).length, isWhole: amounts.length === reads.length }
}

/**
 * viem's `getAddress` returns the checksummed form and throws on an address that isn't valid.
 */
async function countBins(owner: Address): Promise<Count> {
  return whole(await lbPositions(activeChain(LIQUIDITY_CHAIN), getAddress(owner)))
}

/**
 * A missing half adds 0 but makes the answer not whole, so a failure isn't mistaken for an empty
 * account.
 */
async function countKuru(owner: Address): Promise<Count> {
  const { current, legacy } = await readKuruPositions(owner)
  const { open = [], foreign = 0, balances = [] } = current ?? {}
  const { orders = 0, margin = [] } = legacy ?? {}
  return {
    count: open.length + foreign + balances.length + orders + margin.length,
    isWhole: Boolean(current?.isWhole && legacy),
  }
}

/**
 * Equity adds 1 at most, whatever its size: 2 positions with equity make 3, and equity alone makes
 * 1.
 */
async function countPerps(owner: Address): Promise<Count> {
  const { positions, equity, unread } = await fetchAccount(owner)
  return { count: positions.length + Number((equity ?? 0) > 0), isWhole: unread.length === 0 }
}

export interface Venue {
  /** Where money is put in from. */
  readonly networks: readonly string[]
  /**
   * May reject; a caller has to tell that from a count of 0.
   */
  readonly count: (owner: Address) => Promise<Count>
}

/**
 * For the venues that are paid into from Monad alone.
 */
const onMonad = (count: Venue['count']): Venue => ({ networks: ['monad'], count })

/** The quickest first. */
export const VENUES: readonly Venue[] = [
  onMonad(countLent),
  ...(EARN_DOMAIN ? [{ networks: [...EARN_CHAINS.values()], count: findEarn }] : []),
  ...[countBins, findRanges, findEuler, findCurvance, findLoops, findPendle, countKuru].map(onMonad),
  ...(HYPERLIQUID_ENABLED ? [{ networks: ['arbitrum'], count: countPerps }] : []),
]
