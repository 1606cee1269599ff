import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import { smartAccounts } from '#config/deployment/smartAccounts.ts'
import { MONAD_ACCOUNT_RESERVE } from '#core/chains/gasReserve.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asRecord } from '#lib/asValue.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { SPONSOR_PATH } from './sponsorPost.ts'

export const GASLESS_CHAIN = 'monad'

const SPONSOR_HEALTH_TTL_MS = 60_000
/** One lost request isn't the sponsor's word: it only spares the next questions of the same review. */
const SILENCE_TTL_MS = 10_000
/** A review waits for this answer. */
const HEALTH_TIMEOUT_MS = 5000
const LEAST_SPENDABLE_WEI = 15n * 10n ** 16n

export type GaslessStatus =
  | { readonly available: true }
  | {
      readonly available: false
      readonly reason: string
      /** Why there was no answer: the sponsor may be able to pay. */
      readonly silence?: unknown
    }

let cached: { atMs: number; forMs: number; status: Promise<GaslessStatus> } | undefined

/** Whether the sponsor can pay now. Never throws. */
export async function gaslessStatus(
  chainId: string,
  fetch: Fetch = serviceFetch.backend,
): Promise<GaslessStatus> {
  if (chainId !== GASLESS_CHAIN) return unavailable('Gasless is Monad-only for now')
  if (!smartAccounts.gaslessDelegator) return unavailable('Sponsor is offline')
  if (cached && Math.abs(Date.now() - cached.atMs) < cached.forMs) return cached.status
  const asked = { atMs: Date.now(), forMs: SPONSOR_HEALTH_TTL_MS, status: readStatus(fetch) }
  cached = asked
  const status = await asked.status
  if ('silence' in status) asked.forMs = SILENCE_TTL_MS
  return status
}

export function clearSponsorHealthCache(): void {
  cached = undefined
}

async function readStatus(fetch: Fetch): Promise<GaslessStatus> {
  try {
    const url = `${GATEWAY_BASE}${SPONSOR_PATH}/health`
    return statusOf(asRecord(await fetchJson(url, { fetch, timeoutMs: HEALTH_TIMEOUT_MS })))
  } catch (error) {
    return error instanceof HttpError
      ? unavailable('Sponsor is offline')
      : { available: false, reason: 'Sponsor unreachable', silence: error }
  }
}

function statusOf(health: Record<string, unknown>): GaslessStatus {
  const wei = (field: string) => {
    const amount = asUnits(health[field] ?? 0)
    if (amount === undefined) throw new TypeError(`The sponsor's ${field} is no integer.`)
    return amount
  }
  const [spent, cap] = [wei('spentTodayWei'), wei('dailyCapWei')]
  const spendable = 'spendableWei' in health ? wei('spendableWei') : wei('balanceWei') - MONAD_ACCOUNT_RESERVE
  if (health['ok'] !== true) return unavailable('Sponsor is offline')
  if (cap > 0n && spent >= cap) return unavailable("Today's sponsorship budget is used up")
  if (health['canSponsor'] === false || spendable < LEAST_SPENDABLE_WEI)
    return unavailable('Sponsor is low on funds')
  return { available: true }
}

const unavailable = (reason: string): GaslessStatus => ({ available: false, reason })
