import { type ContractFunctionReturnType, getAddress, zeroHash } from 'viem'
import { multicall, readContract } from 'viem/actions'

import { monadClient } from '#chains/mail/monadChain.ts'
import { market as prices } from '#config/deployment/market.ts'
import { GLISK_QUOTER_ADDRESS } from '#config/deployment/social.ts'
import { type GLISK_ABI, GLISK_QUOTER_ABI } from '#core/social/contracts/gliskAbi.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { remembered } from '#lib/remembered.ts'

import { MARKET, market } from './marketContract.ts'

/** A post whose copies are traded. Amounts are ZELVAR with 18 decimals. */
export interface Glisk {
  /** The id of the post, in lower case. */
  readonly id: Hex
  /** In checksum form. */
  readonly author: Hex
  /** The most copies that can be out. */
  readonly cap: number
  /** Copies out now. */
  readonly supply: number
  /** Its place in `GLISK_PRESETS`. */
  readonly preset: number
  /** Unix seconds. */
  readonly ignitedAt: number
  /** Who founded the Brethel that it belongs to. */
  readonly founder: Hex | undefined
  readonly brethel: Hex | undefined
  readonly volume: bigint
}

/** The same trade in ZELVAR, as the curve has it, and in MON through the pool: 0 while the pool doesn't answer a sale. */
export interface GliskQuote {
  readonly zelvar: bigint
  readonly mon: bigint
}

export interface MarketTotals {
  readonly reserve: bigint
  readonly burned: bigint
  readonly glisks: number
}

const WEEK = 604_800

export const gliskLive = market.isLive

const known = remembered(
  (id) =>
    market.inTurn(() =>
      readContract(monadClient(), { ...MARKET, functionName: 'gliskOf', args: [id as Hex] }),
    ),
  15_000,
)

/** A post's Glisk. Kept for 15 seconds; `force` reads it anew. */
export async function gliskOf(givenId: Hex, force = false): Promise<Glisk | undefined> {
  if (!(await gliskLive())) return undefined
  const id = givenId.toLowerCase() as Hex
  return gliskFrom(id, await known.read(id, force))
}

export const forgetGlisk = (id: Hex): void => known.forget(id.toLowerCase())

export const quoteGliskBuy = (id: Hex, amount: number): Promise<GliskQuote> => quote('quoteBuy', id, amount)
export const quoteGliskSell = (id: Hex, amount: number): Promise<GliskQuote> => quote('quoteSell', id, amount)

async function quote(functionName: 'quoteBuy' | 'quoteSell', id: Hex, amount: number): Promise<GliskQuote> {
  const [zelvar, mon] = await market.inTurn(() =>
    readContract(monadClient(), { ...MARKET, functionName, args: [id, amount] }),
  )
  return { zelvar, mon }
}

/** As many as a node reads at once. */
const PAGE = 200

/** The newest first. */
export async function listGlisks(n: number): Promise<readonly Glisk[]> {
  if (!(await gliskLive())) return []
  const total = Number(await readContract(monadClient(), { ...MARKET, functionName: 'total' }))
  const first = Math.max(0, total - n)
  const starts = Array.from({ length: Math.ceil((total - first) / PAGE) }, (_, at) => first + at * PAGE)
  const pages = starts.map((from) =>
    market.inTurn(async () => {
      const args = [BigInt(from), BigInt(Math.min(PAGE, total - from))] as const
      const [ids, structs] = await readContract(monadClient(), { ...MARKET, functionName: 'page', args })
      return ids.flatMap((id, at) => (structs[at] && gliskFrom(id.toLowerCase() as Hex, structs[at])) ?? [])
    }),
  )
  return (await Promise.all(pages)).flat().toReversed()
}

const LOOKED_THROUGH = 2000
/** Bytes of calls in one request. */
const TOGETHER = 16_384

export interface HeldGlisk {
  readonly glisk: Glisk
  readonly copies: number
}

/** What somebody has copies of, the newest first: also of posts that are shown nowhere any more. */
export async function heldGlisks(owner: Hex): Promise<readonly HeldGlisk[]> {
  const traded = (await listGlisks(LOOKED_THROUGH)).filter(({ supply }) => supply > 0)
  if (traded.length === 0) return []
  const held = await multicall(monadClient(), {
    contracts: traded.map(
      ({ id }) => ({ ...MARKET, functionName: 'balanceOf', args: [owner, BigInt(id)] }) as const,
    ),
    allowFailure: false,
    batchSize: TOGETHER,
  })
  return traded.flatMap((glisk, at) => (held[at] ? [{ glisk, copies: Number(held[at]) }] : []))
}

export async function gliskCopiesHeld(owner: Hex, id: Hex): Promise<number> {
  if (!(await gliskLive())) return 0
  const args = [owner, BigInt(id)] as const
  return Number(
    await market.inTurn(() => readContract(monadClient(), { ...MARKET, functionName: 'balanceOf', args })),
  )
}

/** What the market owes to an author or founder. */
export async function gliskOwed(who: Hex): Promise<bigint> {
  if (!(await gliskLive())) return 0n
  return market.inTurn(() => readContract(monadClient(), { ...MARKET, functionName: 'owed', args: [who] }))
}

/** How much was traded this week in the posts of a Brethel. */
export async function brethelHeat(brethelId: Hex): Promise<bigint> {
  if (!(await gliskLive())) return 0n
  const week = BigInt(Math.floor(Date.now() / 1000 / WEEK))
  return market.inTurn(() =>
    readContract(monadClient(), { ...MARKET, functionName: 'heat', args: [week, brethelId] }),
  )
}

export async function marketTotals(): Promise<MarketTotals> {
  if (!(await gliskLive())) return { reserve: 0n, burned: 0n, glisks: 0 }
  const [reserve, burned, total] = await market.inTurn(() =>
    Promise.all([
      readContract(monadClient(), { ...MARKET, functionName: 'totalReserve' }),
      readContract(monadClient(), { ...MARKET, functionName: 'totalBurned' }),
      readContract(monadClient(), { ...MARKET, functionName: 'total' }),
    ]),
  )
  return { reserve, burned, glisks: Number(total) }
}

/** The MON that it takes to obtain that much ZELVAR; nothing when that can't be told. */
export async function zelvarToMon(amount: bigint): Promise<bigint | undefined> {
  if (amount <= 0n) return 0n
  const { zelvarToken } = prices
  if (!GLISK_QUOTER_ADDRESS || !zelvarToken) return undefined
  const question = {
    address: GLISK_QUOTER_ADDRESS,
    abi: GLISK_QUOTER_ABI,
    functionName: 'getAmountIn',
    args: [zelvarToken as Hex, amount],
  } as const
  return market.inTurn(() => readContract(monadClient(), question)).catch(() => undefined)
}

type Struct = ContractFunctionReturnType<typeof GLISK_ABI, 'view', 'gliskOf'>

function gliskFrom(id: Hex, { author, founder, brethel, ...rest }: Struct): Glisk | undefined {
  if (BigInt(author) === 0n) return undefined
  return {
    ...rest,
    id,
    author: getAddress(author),
    founder: BigInt(founder) === 0n ? undefined : getAddress(founder),
    brethel: brethel === zeroHash ? undefined : (brethel.toLowerCase() as Hex),
  }
}
