import { backendClient } from '#config/backendClient.ts'
import { LENS_ENDPOINTS } from '#config/deployment/lens.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { HttpError, fetchJson } from '#lib/http/fetchJson.ts'
import { SilentServiceError, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError, isUserError } from '#lib/UserError.ts'
import { t } from '#social/lens/texts.ts'

/** The answer says nothing about what was done. */
const UNHEARD = 'lens-unheard'
const TIMEOUT_MS = 30_000

/** `r` is the request object of the one field. No error quotes the answer or the headers: tokens travel in them. */
export async function lensQuery(
  document: string,
  r?: object,
  accessToken?: string,
): Promise<Record<string, unknown>> {
  const url = LENS_ENDPOINTS.api
  let answer: unknown
  try {
    answer = await fetchJson(url, {
      fetch: (input, init) =>
        serviceFetch.backend(input, { ...init, credentials: 'omit', referrerPolicy: 'no-referrer' }),
      timeoutMs: TIMEOUT_MS,
      headers: {
        ...backendClient.headersFor(url),
        ...(accessToken && { authorization: `Bearer ${accessToken}` }),
      },
      body: { query: document, variables: r ? { r } : {} },
    })
  } catch (error) {
    if (error instanceof HttpError) {
      const { status } = error
      throw new UserError(t('noAnswer', { status }), { code: status >= 500 ? UNHEARD : 'lens-status' })
    }
    if (error instanceof SyntaxError) throw new UserError(t('unexpected'), { code: UNHEARD })
    throw error
  }
  const { data, errors } = asRecord(answer)
  const [first] = asList(errors)
  if (first !== undefined || !isRecord(data)) throw lensRefusal(asRecord(first)['message'])
  return data
}

/** Lens said no. Its reason is shown as its words. */
export function lensRefusal(reason: unknown, otherwise = t('refused')): Error {
  const text = asText(reason).replace(/\s+/g, ' ').trim().slice(0, 140)
  return text ? new ServiceRefusal('Lens', text) : new UserError(otherwise)
}

/** Whether Lens may have done what was asked although this came of it. */
export function mayHaveArrived(error: unknown): boolean {
  if (isUserError(error)) return error.code === UNHEARD
  return !(error instanceof ServiceRefusal) && !(error instanceof SilentServiceError)
}
