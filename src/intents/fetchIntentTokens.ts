import { queryOptions } from '@tanstack/react-query'

import { INTENTS_RELAY } from '#config/deployment/intents.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import { type IntentToken, parseIntentTokens } from './core/intentTokens.ts'
import { intentsListFetch } from './intentsListFetch.ts'
import { intentsT as t } from './texts.ts'

/** The catalogue as every screen holds it: for `useQuery` and `fetchQuery`. */
export const intentTokensQuery = queryOptions({
  queryKey: ['intents-tokens'],
  queryFn: () => fetchIntentTokens(intentsListFetch),
  staleTime: 600_000,
  retry: 1,
})

export async function fetchIntentTokens(
  fetch: Fetch = serviceFetch.backend,
  base = INTENTS_RELAY,
): Promise<IntentToken[]> {
  const published = await fetchJson(`${base}/tokens`, { fetch }).catch((error: unknown) => {
    throw error instanceof HttpError ? new UserError(t('list.unavailable', { status: error.status })) : error
  })
  const tokens = parseIntentTokens(published)
  if (tokens.length === 0) throw new UserError(t('list.empty'))
  return tokens
}
