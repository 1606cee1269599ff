import { useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { PERMIT2_ADDRESS } from '#config/deployment/routes.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isNeverExpiring, isUnlimitedAmount } from '#guard/core/allowance.ts'
import { clipText } from '#guard/core/clipText.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { asText } from '#lib/asValue.ts'
import { shortAddress } from '#lib/format/address.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'

import { t } from './texts.ts'

const DAY_MS = 86_400_000

/** Permit2 is named: by itself it takes nothing, and whoever it is told to may take what it was allowed. */
export function addressText(address: unknown): string {
  const short = shortAddress(clipText(address), 10, 6)
  return asText(address).toLowerCase() === PERMIT2_ADDRESS ? `Permit2 (${short})` : short
}

/** Only the wallet's own token list gives decimals and a symbol: a token could claim any. */
export function listedToken(chain: ChainDescriptor | undefined, token: unknown) {
  const address = asText(token).toLowerCase()
  return chain && address.startsWith('0x') ? curatedToken(chain.id, address) : undefined
}

export function tokenListAmountText(chain: ChainDescriptor | undefined, token: unknown, raw: bigint): string {
  const listed = listedToken(chain, token)
  return listed ? `${amountText(raw, listed.decimals)} ${listed.symbol}` : t('v.rawUnits', { raw })
}

/** For an order: whole coins of the wallet's list, and less than nothing of any other token. */
export function coinsOf(chain: ChainDescriptor | undefined, token: unknown, raw: bigint): number {
  const listed = listedToken(chain, token)
  return listed ? displayNumber(raw, listed.decimals) : -1
}

export function allowanceText(chain: ChainDescriptor | undefined, token: unknown, raw: bigint): string {
  if (!isUnlimitedAmount(raw)) return tokenListAmountText(chain, token, raw)
  const symbol = listedToken(chain, token)?.symbol
  return symbol ? t('v.anyAmount', { symbol }) : t('v.unlimited')
}

export function formatExpiry(seconds: bigint): string {
  if (isNeverExpiring(seconds)) return t('v.never')
  if (seconds <= 0n) return String(seconds)
  const ms = Number(seconds) * 1000
  const date = new Date(ms)
  // Date ends in the year 275760, well before a time counts as "never".
  const when = Number.isNaN(date.getTime())
    ? String(seconds)
    : date.toLocaleDateString(useLocaleStore.getState().locale, {
        year: 'numeric',
        month: 'short',
        day: 'numeric',
      })
  const days = Math.round((ms - Date.now()) / DAY_MS)
  if (days > 365) return t('v.whenYears', { when, n: Math.round(days / 365) })
  return days > 1 ? t('v.whenDays', { when, n: days }) : when
}
