import { type Clock, HOUR } from '#world/clock.ts'
import { Panic } from '#world/coins/journal.ts'
import type { Near } from '#world/coins/near/chain.ts'

const NEAR = 10n ** 24n
/** Four epochs. */
const UNBONDING_MS = 48 * HOUR
const META_POOL = 'meta-pool.near'
const ST_NEAR_PRICE = (138n * NEAR) / 100n
const INSTANT_FEE_BPS = 25n

const VALIDATORS = [
  { id: 'aurora-borealis.poolv1.near', millions: 31n, feeBps: 500, chunks: 998 },
  { id: 'tidewater.pool.near', millions: 12n, feeBps: 750, chunks: 973 },
  { id: 'sleepy.poolv1.near', millions: 4n, feeBps: 1000, chunks: 610, isPaused: true },
  { id: 'too-good.pool.near', millions: 1n, feeBps: 0, chunks: 1000, isUnlisted: true },
]

type Owner = { account_id: string }

/** NEAR that waits out the unbonding time; each unstake starts the wait anew. */
function unbonding(near: Near, clock: Clock) {
  const waiting = near.store<{ amount: bigint; freeAtMs: number }>()
  const amountOf = (account: string) => waiting.get(account)?.amount ?? 0n
  const isFree = (account: string) => clock.now() >= (waiting.get(account)?.freeAtMs ?? 0)
  return {
    amountOf,
    isFree,
    add: (account: string, amount: bigint) =>
      waiting.set(account, { amount: amountOf(account) + amount, freeAtMs: clock.now() + UNBONDING_MS }),
    take: (account: string) => {
      const amount = amountOf(account)
      if (amount === 0n) throw new Panic('Withdrawal amount should be positive')
      if (!isFree(account))
        throw new Panic('The unstaked balance is not yet available due to unstaking delay')
      waiting.set(account, undefined)
      return amount
    },
  }
}

/** The validators with their staking pools, and the whitelist. Stake earns nothing here. */
export function deployValidators(near: Near, clock: Clock): void {
  const listed = VALIDATORS.filter(({ isUnlisted }) => !isUnlisted).map(({ id }) => id)
  near.deploy('lockup-whitelist.near', {
    views: {
      is_whitelisted: (args: { staking_pool_account_id: string }) =>
        listed.includes(args.staking_pool_account_id),
    },
  })
  for (const validator of VALIDATORS) {
    near.validators.push({
      account_id: validator.id,
      stake: String(validator.millions * 1_000_000n * NEAR),
      is_slashed: false,
      num_produced_chunks: validator.chunks,
      num_expected_chunks: 1000,
    })
    deployStakingPool(near, clock, validator)
  }
}

function deployStakingPool(
  near: Near,
  clock: Clock,
  { id, feeBps, isPaused = false }: (typeof VALIDATORS)[number],
) {
  const staked = near.store<bigint>()
  const unstaked = unbonding(near, clock)
  const stakeOf = (account: string) => staked.get(account) ?? 0n
  const unstake = (account: string, amount: bigint) => {
    if (amount === 0n || amount > stakeOf(account)) throw new Panic('Not enough staked balance to unstake')
    staked.set(account, stakeOf(account) - amount)
    unstaked.add(account, amount)
  }
  near.deploy(id, {
    views: {
      get_reward_fee_fraction: () => ({ numerator: feeBps, denominator: 10_000 }),
      is_staking_paused: () => isPaused,
      get_account: ({ account_id }: Owner) => ({
        account_id,
        staked_balance: String(stakeOf(account_id)),
        unstaked_balance: String(unstaked.amountOf(account_id)),
        can_withdraw: unstaked.isFree(account_id),
      }),
    },
    calls: {
      deposit_and_stake: (_, { predecessor, deposit }) => {
        staked.set(predecessor, stakeOf(predecessor) + deposit)
        near.stakingPools.set(predecessor, new Set(near.stakingPools.get(predecessor)).add(id))
      },
      unstake: ({ amount }: { amount: string }, { predecessor }) => unstake(predecessor, BigInt(amount)),
      unstake_all: (_, { predecessor }) => unstake(predecessor, stakeOf(predecessor)),
      withdraw_all: (_, { predecessor, pay }) => pay(predecessor, unstaked.take(predecessor)),
    },
  })
}

export function deployMetaPool(near: Near, clock: Clock): void {
  const stNear = near.tokens.get(META_POOL)
  if (!stNear) throw new Error('NEAR has no stNEAR here.')
  const unstaked = unbonding(near, clock)
  const sharesFor = (yocto: bigint) => (yocto * NEAR) / ST_NEAR_PRICE
  near.credit(META_POOL, 1_000_000n * NEAR)
  near.deploy(META_POOL, {
    views: {
      get_contract_state: () => ({
        st_near_price: String(ST_NEAR_PRICE),
        nslp_current_discount_basis_points: Number(INSTANT_FEE_BPS),
      }),
      get_account_info: ({ account_id }: Owner) => ({
        account_id,
        st_near: String(stNear.balance(account_id) ?? 0n),
        unstaked: String(unstaked.amountOf(account_id)),
        can_withdraw: unstaked.isFree(account_id),
      }),
    },
    calls: {
      deposit_and_stake: (_, { predecessor, deposit }) => {
        if (deposit < NEAR) throw new Panic('minimum deposit amount is 1 NEAR')
        stNear.mint(predecessor, sharesFor(deposit))
      },
      unstake: ({ amount }: { amount: string }, { predecessor }) => {
        stNear.burn(predecessor, sharesFor(BigInt(amount)))
        unstaked.add(predecessor, BigInt(amount))
      },
      liquid_unstake: (
        args: { st_near_to_burn: string; min_expected_near: string },
        { predecessor, pay },
      ) => {
        const burnt = BigInt(args.st_near_to_burn)
        const paid = (((burnt * ST_NEAR_PRICE) / NEAR) * (10_000n - INSTANT_FEE_BPS)) / 10_000n
        if (paid < BigInt(args.min_expected_near)) throw new Panic('Price changed')
        stNear.burn(predecessor, burnt)
        pay(predecessor, paid)
      },
      withdraw_unstaked: (_, { predecessor, pay }) => pay(predecessor, unstaked.take(predecessor)),
    },
  })
}
