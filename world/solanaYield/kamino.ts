import { SYSTEM_PROGRAM_ADDRESS } from '@solana-program/system'
import { TOKEN_PROGRAM_ADDRESS } from '@solana-program/token'
import type { Address } from '@solana/kit'

import type { Market } from '#world/market/table.ts'
import { bytesOf, derivedAddress, tokenAccountOf, WRAPPED_SOL } from '#world/solana/addresses.ts'
import type { SolanaEngine } from '#world/solana/engine.ts'
import type { Runtime } from '#world/solana/models.ts'

import {
  anchorProgram,
  dataOf,
  demand,
  demandAccounts,
  keyAt,
  open,
  transfer,
  uintAt,
  update,
  USDC,
  withFields,
} from './layouts.ts'

const PROGRAM = 'KLend2g3cP87fffoy8q1mQqGKjrxjC8boSyAYavgmjD' as Address
const FARMS = 'FarmsPZpWu9i7Kky8tPN37rs2TpmMrAZrC7S7vJa91Hr' as Address
export const KAMINO_MARKET = '7u3HeHxYDLhnCoErrtycNokbQYbWGzLs6JSDqGAv5PfF' as Address
export const KAMINO_USDC = 'D6q6wuQSrifJKZYpR1M8R4YawnLDtDsMmWM1NbBmgJ59' as Address
const KAMINO_SOL = 'd4A2prbA2whesmvHaL88BH6Ewn5N4bTSU2Ze8P6Bc4Q' as Address
const AUTHORITY = derivedAddress(PROGRAM, 'lma', bytesOf(KAMINO_MARKET))
const NONE: Address = SYSTEM_PROGRAM_ADDRESS
const SCOPE = derivedAddress(PROGRAM, 'scope')

const RESERVES = [
  {
    symbol: 'SOL',
    address: KAMINO_SOL,
    mint: WRAPPED_SOL,
    decimals: 9,
    farm: derivedAddress(FARMS, 'sol'),
  },
  { symbol: 'USDC', address: KAMINO_USDC, mint: USDC, decimals: 6, farm: NONE },
].map((reserve) => ({
  ...reserve,
  vault: tokenAccountOf(AUTHORITY, reserve.mint),
  collateralVault: derivedAddress(PROGRAM, 'collateral', reserve.symbol),
}))

/** Offsets in a reserve, and in an obligation. */
const [AVAILABLE, BORROWED, COLLATERAL] = [224, 232, 2592]
const IS_FRESH = 24
const DEPOSITS = Array.from({ length: 8 }, (_, slot) => 96 + 136 * slot)
const SCALE = 2n ** 60n

const obligationOf = (owner: Address) =>
  derivedAddress(PROGRAM, Uint8Array.of(0, 0), ...[owner, KAMINO_MARKET, NONE, NONE].map(bytesOf))
const metadataOf = (owner: Address) => derivedAddress(PROGRAM, 'user_meta', bytesOf(owner))
const farmUserOf = (farm: Address, owner: Address) =>
  derivedAddress(FARMS, 'user', bytesOf(farm), bytesOf(obligationOf(owner)))

/** Each reserve has lent out 80 % of 1.1 million coins, against a million units of collateral. Nobody can borrow. */
export async function addKamino(solana: SolanaEngine, market: Market): Promise<void> {
  for (const { symbol, address, mint, decimals, farm, vault, collateralVault } of RESERVES) {
    const unit = 10n ** BigInt(decimals)
    await solana.pay(AUTHORITY, '220000', mint)
    const reserve = withFields(Buffer.alloc(8624), {
      32: KAMINO_MARKET,
      64: farm,
      128: mint,
      160: vault,
      [AVAILABLE]: [220_000n * unit, 8],
      [BORROWED]: [880_000n * unit * SCALE, 16],
      408: TOKEN_PROGRAM_ADDRESS,
      2560: derivedAddress(PROGRAM, 'mint', symbol),
      [COLLATERAL]: [1_000_000n * unit, 8],
      2600: collateralVault,
      4870: [10, 1],
      // The curve rises from nothing to 10 % a year.
      4928: [10_000, 4],
      4932: [1000, 4],
      5112: SCOPE,
    })
    solana.setAccount(address, PROGRAM, reserve)
  }
  solana.addModel(PROGRAM, lending(market))
}

function lending(market: Market) {
  return anchorProgram({
    init_user_metadata: (runtime) =>
      open(runtime, PROGRAM, runtime.signer(1), metadataOf(runtime.signer(0)), 1032),
    init_obligation: (runtime) => {
      const owner = runtime.signer(0)
      demandAccounts(runtime, { 3: KAMINO_MARKET, 6: metadataOf(owner) })
      demand(dataOf(runtime, metadataOf(owner)).length > 0, 'No user metadata')
      open(runtime, PROGRAM, runtime.signer(1), obligationOf(owner), 3344)
      update(runtime, obligationOf(owner), { 32: KAMINO_MARKET, 64: owner })
    },
    init_obligation_farms_for_reserve: (runtime) =>
      open(runtime, FARMS, runtime.signer(0), farmUserOf(runtime.account(5), runtime.account(1)), 920),
    refresh_reserve: (runtime) => demandAccounts(runtime, { 1: KAMINO_MARKET, 2: PROGRAM, 5: SCOPE }),
    refresh_obligation: (runtime) => {
      const obligation = dataOf(runtime, runtime.account(1))
      const used = DEPOSITS.map((start) => keyAt(obligation, start)).filter((reserve) => reserve !== NONE)
      demandAccounts(runtime, Object.fromEntries(used.map((reserve, at) => [2 + at, reserve])))
      update(runtime, runtime.account(1), { [IS_FRESH]: [1, 1] })
    },
    deposit_reserve_liquidity_and_obligation_collateral_v2: (runtime, args) =>
      move(runtime, market, 'deposit', uintAt(args, 0)),
    withdraw_obligation_collateral_and_redeem_reserve_collateral_v2: (runtime, args) =>
      move(runtime, market, 'withdraw', uintAt(args, 0)),
  })
}

function move(runtime: Runtime, market: Market, way: 'deposit' | 'withdraw', amount: bigint): void {
  const owner = runtime.signer(0)
  const listed = RESERVES.find(({ address }) => address === runtime.account(4))
  if (!listed) return demand(false, 'Unknown reserve')
  const { symbol, address, decimals, farm, vault, collateralVault } = listed
  const isDeposit = way === 'deposit'
  const farmUser = farm === NONE ? PROGRAM : farmUserOf(farm, owner)
  demandAccounts(runtime, {
    1: obligationOf(owner),
    3: AUTHORITY,
    [isDeposit ? 6 : 8]: vault,
    [isDeposit ? 8 : 6]: collateralVault,
    14: farmUser,
  })
  demand(runtime.read(farmUser).lamports > 0n, 'No farm user state')
  const [reserve, obligation] = [dataOf(runtime, address), dataOf(runtime, obligationOf(owner))]
  demand(obligation[IS_FRESH] === 1, 'Obligation is stale')

  const slotOf = (wanted: Address) => DEPOSITS.find((start) => keyAt(obligation, start) === wanted)
  const slot = slotOf(address) ?? slotOf(NONE) ?? 0
  const [available, supply, had] = [
    uintAt(reserve, AVAILABLE),
    uintAt(reserve, COLLATERAL),
    uintAt(obligation, slot + 32),
  ]
  const total = available + uintAt(reserve, BORROWED, 16) / SCALE
  const collateral = isDeposit ? (amount * supply) / total : -(amount < had ? amount : had)
  const liquidity = isDeposit ? amount : (collateral * total) / supply
  if (isDeposit) transfer(runtime, [runtime.account(9), vault, owner], liquidity)
  else transfer(runtime, [vault, runtime.account(9), AUTHORITY], -liquidity, true)

  const has = had + collateral
  const usd = (Number((has * total) / supply) / 10 ** decimals) * (market.usd(symbol) ?? 0)
  update(runtime, address, {
    [AVAILABLE]: [available + liquidity, 8],
    [COLLATERAL]: [supply + collateral, 8],
  })
  update(runtime, obligationOf(owner), {
    [IS_FRESH]: [0, 1],
    [slot]: has > 0n ? address : NONE,
    [slot + 32]: [has, 8],
    [slot + 40]: [BigInt(Math.round(usd * Number(SCALE))), 16],
  })
}

/** $100 of USDC borrowed against $400 of SOL, as from Kamino's own app. */
export function openKaminoLoan({ setAccount }: SolanaEngine, owner: Address): void {
  const obligation = withFields(Buffer.alloc(3344), {
    32: KAMINO_MARKET,
    64: owner,
    96: KAMINO_SOL,
    128: [2_000_000_000, 8],
    136: [400n * SCALE, 16],
    1192: [400n * SCALE, 16],
    1208: KAMINO_USDC,
    1312: [100n * SCALE, 16],
    2224: [100n * SCALE, 16],
  })
  setAccount(obligationOf(owner), PROGRAM, obligation)
}
