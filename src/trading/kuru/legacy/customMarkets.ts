// Markets that a person added by address. Only what Kuru's router knows gets in.
import { erc20Abi, getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { tradingKeys } from '#config/storageKeys/trading.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'
import { UserError } from '#lib/UserError.ts'
import { KURU2_NATIVE } from '#portfolio/kuru/core/kuru2Markets.ts'
import { kuruClient } from '#portfolio/kuru/getKuru2Market.ts'
import { kuruT as t } from '#trading/kuru/texts.ts'
import { cleanSymbol } from '#portfolio/core/cleanSymbol.ts'

import { KURU_ROUTER_ABI } from './kuruAbi.ts'
import {
  decodeKuruMarketParams,
  KURU_ROUTER,
  type KuruMarketDef,
  type KuruMarketParams,
  type RawKuruParams,
} from './kuruProtocol.ts'

export type KuruCustomMarket = KuruMarketDef

/**
 * Lowercase, so that one market has one id however its address was typed.
 */
const idOf = (address: string) => `addr-${address.toLowerCase()}`
export const isCustomMarketId = (id: string): boolean => id.startsWith('addr-0x')
/**
 * Checks the form alone: a lowercase 0x and 40 hex digits. Whether a market is there is for the
 * router to say.
 */
export const isMarketAddress = (text: string): boolean => /^0x[\da-fA-F]{40}$/.test(text)

const listOf = (owner: string) =>
  recordList<KuruCustomMarket>({
    key: tradingKeys.kuruCustomMarkets + owner.toLowerCase(),
    keep: 50,
    idOf: ({ id }) => id,
    // Only the address is checked when the list is read back; the other fields are taken as
    // stored.
    isItem: (value): value is KuruCustomMarket =>
      isRecord(value) && isMarketAddress(String(value['address'])),
  })

export const readCustomMarkets = (owner: string) => listOf(owner).read()

export async function addCustomMarket(owner: string, text: string): Promise<KuruCustomMarket> {
  if (!isMarketAddress(text.trim())) throw new UserError(t('pasteAddress'))
  // Every letter case ends in the same checksummed address, so the stored record doesn't depend on
  // how it was pasted.
  const market = await lookupVerifiedMarket(getAddress(text.trim().toLowerCase()))
  // Thrown before the write, so an unknown address leaves the list as it was.
  if (!market) throw new UserError(t('unknownMarket'))
  await listOf(owner).add(market)
  return market
}

/**
 * Matches by id, so any letter case of the address will do. An address that isn't listed changes
 * nothing.
 */
export function removeCustomMarket(owner: string, address: string): Promise<void> {
  return listOf(owner).change((markets) => markets.filter(({ id }) => id !== idOf(address)))
}

/**
 * Asks the router for the market's parameters and names it after its two tokens. Undefined means
 * that the router doesn't know it; a failed router call rejects instead.
 */
async function lookupVerifiedMarket(address: Hex): Promise<KuruCustomMarket | undefined> {
  const params = parseVerifiedMarket(
    await readContract(kuruClient(), {
      abi: KURU_ROUTER_ABI,
      address: KURU_ROUTER,
      functionName: 'verifiedMarket',
      args: [address],
    }),
  )
  if (!params) return undefined
  const [base, quote] = await Promise.all([tokenSymbolOf(params.baseAsset), tokenSymbolOf(params.quoteAsset)])
  return { id: idOf(address), address, base, quote, label: `${base} / ${quote}` }
}

/**
 * A zero precision counts as an unknown market, since prices and sizes can't be scaled by it.
 */
function parseVerifiedMarket(raw: RawKuruParams): KuruMarketParams | undefined {
  const params = decodeKuruMarketParams(raw)
  return params.pricePrecision > 0n && params.sizePrecision > 0n ? params : undefined
}

async function tokenSymbolOf(address: Hex): Promise<string> {
  // The native coin has no token contract that could be asked.
  if (address === KURU2_NATIVE) return 'MON'
  // A failed call becomes an empty text, so a token without a readable symbol doesn't keep its
  // market out. The fallback is the address cut to 0x and four digits.
  const symbol = await readContract(kuruClient(), { abi: erc20Abi, address, functionName: 'symbol' }).then(
    cleanSymbol,
    () => '',
  )
  return symbol || `${address.slice(0, 6)}…`
}
