import { NEAR_STORAGE_MIN_FALLBACK } from '#core/chains/near/nearCosts.ts'
import { NEAR_TOKENS, type NearToken } from '#core/chains/near/nearTokens.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import { nearViewCall } from './nearViewCall.ts'
import { nearT as t } from './texts.ts'

export interface NearTokenBalance extends NearToken {
  readonly name: string
  readonly raw: bigint
  readonly amount: number
}

/** 0.1 NEAR, eighty times the usual. A token names its own deposit and may keep it. */
const MOST_STORAGE_DEPOSIT = 10n ** 23n

export async function getNearFtBalance(
  contractId: string,
  accountId: string,
  fetch?: Fetch,
): Promise<bigint> {
  const answer = await nearViewCall(contractId, 'ft_balance_of', { account_id: accountId }, fetch)
  const raw = asUnits(answer || '0')
  if (raw === undefined) throw new TypeError(`${contractId} reports an unreadable balance`)
  return raw
}

/** The built-in tokens, zero balances included, and the contracts that could not be read. */
export async function getNearTokenHoldingsDetailed(
  accountId: string,
  fetch?: Fetch,
): Promise<{ held: NearTokenBalance[]; failed: string[] }> {
  const reads = await Promise.all(
    NEAR_TOKENS.map(async (token) => ({
      token,
      raw: await getNearFtBalance(token.contractId, accountId, fetch).catch(() => undefined),
    })),
  )
  return {
    held: reads.flatMap(({ token, raw }) =>
      raw === undefined ? [] : { ...token, raw, amount: displayNumber(raw, token.decimals) },
    ),
    failed: reads.filter(({ raw }) => raw === undefined).map(({ token }) => token.contractId),
  }
}

/** Undefined for an account that is not registered on the token, and so can't receive it. */
export async function getNearStorageBalance(
  contractId: string,
  accountId: string,
  fetch?: Fetch,
): Promise<{ total: bigint } | undefined> {
  const answer = await nearViewCall(contractId, 'storage_balance_of', { account_id: accountId }, fetch)
  return answer === null ? undefined : { total: asUnits(asRecord(answer)['total']) ?? 0n }
}

/** Never throws. */
export async function getNearStorageMin(contractId: string, fetch?: Fetch): Promise<bigint> {
  const bounds = await nearViewCall(contractId, 'storage_balance_bounds', {}, fetch).catch(() => undefined)
  return asUnits(asRecord(bounds)['min']) ?? NEAR_STORAGE_MIN_FALLBACK
}

/** The deposit to attach to a registration. Throws when the token asks for an absurd one. */
export function nearStorageDepositFor(storageMin: bigint, symbol: string): bigint {
  if (storageMin > MOST_STORAGE_DEPOSIT) throw new UserError(t('dearStorage', { symbol }))
  return storageMin
}
