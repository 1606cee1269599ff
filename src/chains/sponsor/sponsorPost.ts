import { backendClient } from '#config/backendClient.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { HttpError } from '#lib/http/fetchJson.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'

export const SPONSOR_PATH = '/monad-sponsor'

/** The relay answers once its transaction is in a block. */
const RELAY_TIMEOUT_MS = 45_000

export interface SponsorAnswer {
  /** The HTTP status was a success. */
  readonly ok: boolean
  /** Absent when no reply came, or a success that can't be read. */
  readonly status?: number
  /** Empty when no JSON came. */
  readonly body: Record<string, unknown>
  /** For a caller that finds the answer wanting: the relay's own reason, or what became of the request. */
  readonly failure: Error | undefined
}

/** Asks the relay to pay for something. Never throws; after any answer it may have acted all the same. */
export async function sponsorPost(path: `/${string}`, request: object): Promise<SponsorAnswer> {
  try {
    const options = { body: request, timeoutMs: RELAY_TIMEOUT_MS }
    const body = asRecord(await backendClient.json(`${SPONSOR_PATH}${path}`, options))
    return { ok: true, status: 200, body, failure: refusalIn(body) }
  } catch (cause) {
    if (!(cause instanceof HttpError))
      return { ok: false, body: {}, failure: new Error('Sponsor unreachable', { cause }) }
    const body = asRecord(attempt((): unknown => JSON.parse(cause.text)))
    const { status } = cause
    return { ok: false, status, body, failure: refusalIn(body) ?? new Error(`Sponsor returned ${status}`) }
  }
}

/** A plain no. A server error, a timeout or an unreadable reply says nothing about what the relay did. */
export function isRefusal({ status = 500, body }: Pick<SponsorAnswer, 'status' | 'body'>): boolean {
  if (status >= 500 || status === 408) return false
  return status >= 400 || body['sponsored'] === false || body['ok'] === false
}

function refusalIn(body: Record<string, unknown>): ServiceRefusal | undefined {
  const reason = asText(body['error'])
  return reason ? new ServiceRefusal('ZELVAR Relay', reason) : undefined
}
