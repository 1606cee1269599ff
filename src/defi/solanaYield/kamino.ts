import { kamino, KAMINO_RESERVES } from '#config/deployment/solanaYield.ts'
import { WSOL_MINT } from '#core/chains/solana/programIds.ts'
import { asList, asNumber, asRecord } from '#lib/asValue.ts'
import { UserError } from '#lib/UserError.ts'

import { withTokenAccount } from './core/instructions.ts'
import {
  collateralToLiquidity,
  decodeKaminoObligation,
  decodeKaminoReserve,
  type KaminoObligation,
  type KaminoReserve,
  kaminoSupplyApy,
  liquidityToCollateral,
} from './core/kaminoAccounts.ts'
import {
  initObligationFarmIx,
  initObligationIx,
  initUserMetadataIx,
  kaminoFarmUserState,
  kaminoMoveIx,
  kaminoObligationAddress,
  kaminoUserMetadataAddress,
  refreshObligationIx,
  refreshReserveIx,
} from './core/kaminoInstructions.ts'
import { accountExists, fetchJsonQuiet, readAccounts, readTokenAccount, readWalletRaw } from './reads.ts'
import { assertAmount, depositOf, withdrawalOf, type YieldTransaction } from './simulateThenSend.ts'
import { yieldErrorT as t } from './texts.ts'

type Listed = (typeof KAMINO_RESERVES)[number]
export type KaminoView = Awaited<ReturnType<typeof loadKaminoView>>

const COMPUTE_UNITS = 600_000
const EVERYTHING = 2n ** 64n - 1n
/** Lamports. */
const RENT = { metadata: 8_000_000n, obligation: 25_000_000n, farm: 5_000_000n }
/** What a first deposit pays for the wallet's accounts there. */
export const KAMINO_RENT = RENT.metadata + RENT.obligation + RENT.farm

/** The reserves, in order, with the wallet's obligation. */
async function readMarket(wallet: string, reserves: readonly string[]) {
  const address = kaminoObligationAddress(wallet)
  const accounts = await readAccounts([...reserves, address])
  const own = accounts.at(-1)
  return {
    reserves: reserves.map((reserve, at) => accounts[at] && decodeKaminoReserve(reserve, accounts[at])),
    obligation: own?.length ? decodeKaminoObligation(address, own) : undefined,
  }
}

export async function loadKaminoView(wallet: string) {
  const [{ reserves: decoded, obligation }, metrics] = await Promise.all([
    readMarket(
      wallet,
      KAMINO_RESERVES.map(({ reserve }) => reserve),
    ),
    fetchJsonQuiet(`${kamino.api}/kamino-market/${kamino.market}/reserves/metrics`),
  ])
  const existing = KAMINO_RESERVES.flatMap((meta, at) => (decoded[at] ? { meta, reserve: decoded[at] } : []))
  const reserves = await Promise.all(
    existing.map(async ({ meta, reserve }) => {
      const figures = asRecord(asList(metrics).find((row) => asRecord(row)['reserve'] === meta.reserve))
      const stated = asNumber(figures['supplyApy'])
      return {
        meta,
        reserve,
        supplyApy: stated ?? kaminoSupplyApy(reserve),
        apySource: stated === null ? 'chain' : 'api',
        totalSupplyUsd: asNumber(figures['totalSupplyUsd']),
        walletRaw: await readWalletRaw(wallet, meta.mint, reserve.liquidityTokenProgram),
      } as const
    }),
  )
  const { deposits = [], borrows = [], depositedValueUsd = 0, borrowedValueUsd = 0 } = obligation ?? {}
  return {
    reserves,
    obligation,
    positions: deposits.flatMap(({ reserve, depositedAmount, marketValueUsd: valueUsd }) => {
      const row = reserves.find(({ meta }) => meta.reserve === reserve)
      return row
        ? { meta: row.meta, liquidity: collateralToLiquidity(row.reserve, depositedAmount), valueUsd }
        : []
    }),
    borrows: borrows.map(({ reserve, marketValueUsd: valueUsd }) => ({
      symbol: KAMINO_RESERVES.find((listed) => listed.reserve === reserve)?.symbol ?? reserve.slice(0, 6),
      valueUsd,
    })),
    ltv: depositedValueUsd > 0 ? borrowedValueUsd / depositedValueUsd : null,
  }
}

/** Kamino moves nothing unless the obligation and all its reserves were refreshed in the same transaction. */
async function kaminoRefreshSet(wallet: string, obligation: KaminoObligation | undefined, target: string) {
  const used = obligation ? [...obligation.deposits, ...obligation.borrows].map(({ reserve }) => reserve) : []
  const addresses = [...new Set([...used, target])]
  const accounts = await readAccounts(addresses)
  const refreshes = addresses.map((address, at) => {
    const data = accounts[at]
    if (!data) throw new UserError(t('kamino.reserveGone', { reserve: address.slice(0, 6) }))
    return refreshReserveIx(decodeKaminoReserve(address, data))
  })
  return [...refreshes, refreshObligationIx(kaminoObligationAddress(wallet), used)]
}

/** Neither move works without the wallet's account in the reserve's farm, and a reserve can get its farm after a deposit. */
async function openingInFarm(wallet: string, reserve: KaminoReserve) {
  const farm = reserve.farmCollateral
  if (!farm || (await accountExists(kaminoFarmUserState(farm, kaminoObligationAddress(wallet))))) return []
  return [{ open: initObligationFarmIx(wallet, reserve, farm), rent: RENT.farm }]
}

export async function kaminoDeposit(wallet: string, meta: Listed, amount: bigint): Promise<YieldTransaction> {
  assertAmount(amount)
  const {
    reserves: [reserve],
    obligation,
  } = await readMarket(wallet, [meta.reserve])
  if (!reserve) throw new UserError(t('kamino.noReserve'))
  if (reserve.status !== 0) throw new UserError(t('kamino.closed'))
  const [refreshes, source, hasMetadata, farmOpening] = await Promise.all([
    kaminoRefreshSet(wallet, obligation, meta.reserve),
    readTokenAccount(wallet, meta.mint, reserve.liquidityTokenProgram),
    accountExists(kaminoUserMetadataAddress(wallet)),
    openingInFarm(wallet, reserve),
  ])
  const openings = [
    ...(hasMetadata ? [] : [{ open: initUserMetadataIx(wallet), rent: RENT.metadata }]),
    ...(obligation ? [] : [{ open: initObligationIx(wallet), rent: RENT.obligation }]),
    ...farmOpening,
  ]
  const deposit = [...refreshes, kaminoMoveIx('deposit', reserve, source, amount)]
  return {
    instructions: [...openings.map(({ open }) => open), ...withTokenAccount(source, amount, deposit)],
    lamports: openings.reduce((sum, { rent }) => sum + rent, meta.mint === WSOL_MINT ? amount : 0n),
    computeUnits: COMPUTE_UNITS,
    paid: depositOf(meta.reserve, meta, amount),
  }
}

export async function kaminoWithdraw(
  wallet: string,
  meta: Listed,
  amount: bigint,
  everything: boolean,
): Promise<YieldTransaction> {
  const {
    reserves: [reserve],
    obligation,
  } = await readMarket(wallet, [meta.reserve])
  if (!reserve || !obligation) throw new UserError(t('kamino.noPosition'))
  const deposit = obligation.deposits.find((one) => one.reserve === meta.reserve)
  if (!deposit) throw new UserError(t('kamino.noDeposit', { symbol: meta.symbol }))
  const collateral = everything ? EVERYTHING : liquidityToCollateral(reserve, amount)
  if (!everything && (collateral === 0n || collateral > deposit.depositedAmount))
    throw new UserError(t('overDeposit'))
  const [refreshes, destination, openings] = await Promise.all([
    kaminoRefreshSet(wallet, obligation, meta.reserve),
    readTokenAccount(wallet, meta.mint, reserve.liquidityTokenProgram),
    openingInFarm(wallet, reserve),
  ])
  const withdrawal = [...refreshes, kaminoMoveIx('withdraw', reserve, destination, collateral)]
  return {
    instructions: [...openings.map(({ open }) => open), ...withTokenAccount(destination, 0n, withdrawal)],
    lamports: openings.reduce((sum, { rent }) => sum + rent, 0n),
    computeUnits: COMPUTE_UNITS,
    paid: withdrawalOf(meta.reserve, meta),
  }
}
