import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

import { dizedoruTransport } from './dizedoruFetch.ts'

const SANCTIONS_TTL_MS = 21_600_000
/** A shorter list is a broken one. */
const LEAST_ADDRESSES = 50
const DEADLINE_MS = 15_000

export class SanctionedAddressError extends UserError {
  override readonly name = 'SanctionedAddressError'
  readonly address: string

  constructor(address: string) {
    super(t('sanctioned'), { code: 'sanctioned' })
    this.address = address
  }
}

let cache: { readonly atMs: number; readonly set: ReadonlySet<string> } | undefined

/** In lower case. Without any list, however old, it throws: the pool is then used by nobody. */
export async function loadSanctionsList(nowMs = Date.now()): Promise<ReadonlySet<string>> {
  if (cache && nowMs - cache.atMs < SANCTIONS_TTL_MS) return cache.set
  let status: number
  let answer: Record<string, unknown>
  try {
    const origin = dizedoruTransport() === 'relay' ? '' : GATEWAY_BASE
    const response = await serviceFetch.backend(`${origin}/dizedoru/sanctions`, {
      credentials: 'omit',
      redirect: 'error',
      cache: 'no-store',
      signal: AbortSignal.timeout(DEADLINE_MS),
    })
    status = response.status
    const text = await response.text()
    answer = asRecord(attempt((): unknown => JSON.parse(text)))
  } catch (cause) {
    if (cache) return cache.set
    throw new UserError(t('noListOffline'), { code: 'no-sanctions-list', cause })
  }
  if (status === 451) throw refusedRegion(answer['error'])
  const set = new Set(
    asList(answer['evm']).flatMap((entry) => {
      const address = asText(entry).toLowerCase()
      return /^0x[\da-f]{40}$/.test(address) ? [address] : []
    }),
  )
  if (status < 200 || status >= 300 || set.size < LEAST_ADDRESSES) {
    if (cache) return cache.set
    throw new UserError(t('noList'), { code: 'no-sanctions-list' })
  }
  cache = { atMs: nowMs, set }
  return set
}

function refusedRegion(error: unknown): Error {
  const reason = asText(error) || asText(asRecord(error)['message'])
  return reason
    ? new ServiceRefusal('ZELVAR', reason)
    : new UserError(t('region'), { code: 'refused-region' })
}

/** Throws for the first listed address. Absent ones, as that of a network's own coin, are skipped. */
export async function assertNotSanctioned(...addresses: readonly (string | undefined)[]): Promise<void> {
  const listed = await loadSanctionsList()
  const hit = addresses.find((address) => address !== undefined && listed.has(address.toLowerCase()))
  if (hit !== undefined) throw new SanctionedAddressError(hit)
}
