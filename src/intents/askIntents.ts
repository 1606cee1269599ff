import { HttpError, fetchJson, type HttpOptions } from '#lib/http/fetchJson.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

const lenientJson = (text: string) => attempt((): unknown => JSON.parse(text))

/** The 1Click API explains itself in the body of an error status too. Throws only when no answer comes. */
export async function askIntents(
  url: string,
  options: HttpOptions,
): Promise<{ errorStatus?: number; body: Record<string, unknown> }> {
  try {
    return { body: asRecord(await fetchJson(url, { ...options, parse: lenientJson })) }
  } catch (error) {
    if (!(error instanceof HttpError)) throw error
    return { errorStatus: error.status, body: asRecord(lenientJson(error.text)) }
  }
}
