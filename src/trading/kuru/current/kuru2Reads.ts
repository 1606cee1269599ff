// Account id 0 is nobody's: it has no balance and no order, and the chain isn't asked.
import { getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { allReadable } from '#lib/allReadable.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { KURU2_ACCOUNT_ABI, KURU2_MARKET_ABI as abi } from '#portfolio/kuru/core/kuru2Abi.ts'
import {
  KURU2_ACCOUNT_CORE,
  KURU2_MARKETS,
  KURU2_USDC,
  type Kuru2MarketDef,
} from '#portfolio/kuru/core/kuru2Markets.ts'
import { decodeL2Book2, type Kuru2Market, type SideToken } from '#portfolio/kuru/core/kuru2Units.ts'
import { getKuru2Market, kuruClient } from '#portfolio/kuru/getKuru2Market.ts'

import type { Kuru2Fees } from './checkOrder2.ts'
import type { SlotOrder } from './parseKuru2Receipt.ts'

const KURU2_SLOTS = 62
const BOOK_LEVELS = 12n

const core = { abi: KURU2_ACCOUNT_ABI, address: KURU2_ACCOUNT_CORE } as const

export const getKuru2Markets = (): Promise<Kuru2Market[]> =>
  allReadable(KURU2_MARKETS.map((row) => getKuru2Market(row)))

export async function getL2Book2({ address, params }: Kuru2Market) {
  return decodeL2Book2(
    await readContract(kuruClient(), { abi, address, functionName: 'getL2Book', args: [BOOK_LEVELS] }),
    params,
  )
}

/** 0 until the owner's first deposit. */
export async function rootAccountId(owner: string, client = kuruClient()): Promise<bigint> {
  return BigInt(
    await readContract(client, { ...core, functionName: 'rootAccountIdOf', args: [getAddress(owner)] }),
  )
}

const balanceBy =
  (functionName: 'getBalance' | 'getSpotReservedBalance') => async (accountId: bigint, token: Hex) =>
    accountId === 0n
      ? 0n
      : readContract(kuruClient(), { ...core, functionName, args: [Number(accountId), token] })

export const freeBalanceRaw = balanceBy('getBalance')
export const reservedBalanceRaw = balanceBy('getSpotReservedBalance')

export interface Kuru2Holding extends SideToken {
  readonly free: bigint
  readonly reserved: bigint
}

const TOKENS: readonly SideToken[] = [
  { token: KURU2_USDC, decimals: 6, symbol: 'USDC' },
  ...KURU2_MARKETS.map((row) => ({ token: row.baseToken, decimals: row.baseDecimals, symbol: row.base })),
]

async function holdingOf(accountId: bigint, one: SideToken): Promise<Kuru2Holding> {
  const [free, reserved] = await Promise.all([
    freeBalanceRaw(accountId, one.token),
    reservedBalanceRaw(accountId, one.token),
  ])
  return { ...one, free, reserved }
}

/** What is held of USDC and every base token, zeros included. */
export const kuru2Holdings = (accountId: bigint): Promise<Kuru2Holding[]> =>
  Promise.all(TOKENS.map((one) => holdingOf(accountId, one)))

/** As far as they can be read: one that can't hides no other. `unread` names those. */
export async function readableHoldings(accountId: bigint) {
  const unread: string[] = []
  const reads = TOKENS.map((one) =>
    holdingOf(accountId, one).catch((error: unknown) => {
      unread.push(one.symbol)
      throw error
    }),
  )
  return { holdings: await allReadable(reads), unread }
}

export async function lockedOnBook({ address, params }: Kuru2Market, accountId: bigint) {
  if (accountId === 0n) return { base: 0, quote: 0 }
  const [base, quote] = await readContract(kuruClient(), {
    abi,
    address,
    functionName: 'makerLockedReserves',
    args: [Number(accountId)],
  })
  return { base: displayNumber(base, params.baseDecimals), quote: displayNumber(quote, params.quoteDecimals) }
}

export async function effectiveFees(accountId: bigint, { params }: Kuru2Market): Promise<Kuru2Fees> {
  const rate = async (functionName: `effectiveSpot${'Maker' | 'Taker'}FeePps`, cap: bigint) =>
    BigInt(await readContract(kuruClient(), { ...core, functionName, args: [Number(accountId), cap] }))
  const [makerPps, takerPps] = await Promise.all([
    rate('effectiveSpotMakerFeePps', params.makerFeeCapPps),
    rate('effectiveSpotTakerFeePps', params.takerFeeCapPps),
  ])
  return { makerPps, takerPps }
}

/** Every order of the account that rests in the market. One unreadable slot fails the scan: it isn't empty. */
export async function scanSlots({ address }: Kuru2MarketDef, accountId: bigint): Promise<SlotOrder[]> {
  if (accountId === 0n) return []
  const slots = await Promise.all(
    Array.from({ length: KURU2_SLOTS }, async (_, slot) => ({
      slot,
      orderId: await readContract(kuruClient(), {
        abi,
        address,
        functionName: 'getOrderId',
        args: [Number(accountId), slot],
      }),
    })),
  )
  return slots.filter(({ orderId }) => orderId !== 0n)
}
