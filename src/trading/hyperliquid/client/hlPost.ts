/*
 * Posts a JSON body to one of two venue paths and turns every failure into an error fit to show to
 * a user. A failed '/exchange' post may also be marked `unsure`, so that a caller doesn't take it
 * for one that did nothing.
 */
import { HL } from '#config/deployment/perps.ts'
import { HttpError, fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { withFate } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { describeError, unreadable } from './replies.ts'
import { clientT as t } from './texts.ts'

/** An action that got anything but an answer or a refusal throws as `unsure`. */
export async function hlPost(
  path: '/info' | '/exchange',
  body: object,
  fetch: Fetch = serviceFetch.route,
): Promise<unknown> {
  try {
    return await fetchJson(HL.api + path, { fetch, body })
  } catch (cause) {
    // A 400 or 429 counts as a refusal; a 408, a 502, a broken connection or a body that can't be
    // parsed leaves the outcome open.
    const wasRefused = cause instanceof HttpError && cause.status < 500 && cause.status !== 408
    throw path === '/exchange' && !wasRefused ? withFate(errorOf(cause), 'unsure') : errorOf(cause)
  }
}

export const hlInfo = (body: object, fetch?: Fetch): Promise<unknown> => hlPost('/info', body, fetch)

function errorOf(cause: unknown): Error {
  if (cause instanceof SyntaxError) return unreadable(cause)
  if (!(cause instanceof HttpError)) return new UserError(t('unreachable'), { cause })
  if (cause.status === 429) return new UserError(t('rateLimited'), { cause })
  return describeError(cause.text.slice(0, 200) || cause.message)
}
