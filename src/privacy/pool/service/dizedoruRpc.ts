import { dizedoruUrl, type DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { isRecord } from '#lib/isRecord.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

import { dizedoruFetch, dizedoruTransport } from './dizedoruFetch.ts'

/** The service understood the request and refused it, in its own words. */
export class DizedoruRpcError extends ServiceRefusal {
  readonly code: number | undefined
  readonly data: unknown
  /** The proxy's own answer. The relay in front of it may refuse what the proxy has already taken. */
  readonly isFinal: boolean

  constructor(
    message: string,
    { code, data, isFinal = false }: { code?: unknown; data?: unknown; isFinal?: boolean } = {},
  ) {
    super('Dizedoru', message)
    this.code = typeof code === 'number' ? code : undefined
    this.data = data
    this.isFinal = isFinal
  }
}

let lastId = 0

/** Calls a method of a network's proxy. The result is as it came: check it before use. */
export async function dizedoruRpc(
  network: DizedoruNetwork,
  method: string,
  params: readonly unknown[] = [],
): Promise<unknown> {
  lastId += 1
  const body = JSON.stringify({ jsonrpc: '2.0', id: lastId, method, params })
  const { status, text } = await dizedoruFetch(dizedoruUrl('proxy', network), body)
  const answer = attempt((): unknown => JSON.parse(text))
  if (answer === undefined) throw new UserError(t('noJson', { status }), { code: 'pool-answer' })
  const { error, result } = asRecord(answer)
  // Before the status: a refusal often comes with 500.
  if (error !== undefined && error !== null) {
    const { message, code, data } = asRecord(error)
    const reason = asText(message) || asText(error) || t('refused')
    throw new DizedoruRpcError(reason, { code, data, isFinal: isRecord(error) })
  }
  if (status >= 400) throw new UserError(t('httpStatus', { status }), { code: 'pool-answer' })
  return result
}

/** Asks the deposit guard of a network. The caller judges both status and answer. */
export async function guardRequest(
  network: DizedoruNetwork,
  path: string,
  body?: object,
): Promise<{ status: number; json: unknown }> {
  const url = dizedoruUrl('guard', network) + path
  const { status, text } = await dizedoruFetch(url, body && JSON.stringify(body))
  const json = attempt((): unknown => JSON.parse(text))
  const { error, code } = asRecord(json)
  // These are the relay's own refusals.
  const isRelays = dizedoruTransport() === 'relay' && [403, 451, 503].includes(status)
  if (isRelays && typeof error === 'string') throw new DizedoruRpcError(error, { code })
  return { status, json }
}

/** Every quantity of the service: "0x" alone is 0. */
export function parseQuantity(text: unknown): bigint {
  if (typeof text !== 'string' || !/^0x[\da-f]{0,64}$/i.test(text))
    throw new UserError(t('badBalance'), { code: 'pool-answer' })
  return text === '0x' ? 0n : BigInt(text)
}
