/*
 * Fetches OpenRouter's public model list and reduces it to id and label pairs, reading each field
 * defensively because the answer is untyped.
 */
import { cloudModelHosts } from '#config/deployment/models.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import type { CloudModel } from './cloudProviders.ts'

/** OpenRouter's newest models that can call tools. Empty for other providers, and on any failure. */
export async function listCloudModels(
  providerId: string,
  fetch: Fetch = serviceFetch.model,
): Promise<CloudModel[]> {
  if (providerId !== 'openrouter') return []
  const answer = await fetchJson(`${cloudModelHosts.openrouter.base}/models`, { fetch }).catch(
    () => undefined,
  )
  // Sorting comes before the mapping, which drops the created time. A model without that time
  // counts as 0 and goes last, so the cut to 120 loses the oldest first.
  return asList(asRecord(answer)['data'])
    .map(asRecord)
    .filter((model) => asList(model['supported_parameters']).includes('tools'))
    .sort((a, b) => (asNumber(b['created']) ?? 0) - (asNumber(a['created']) ?? 0))
    .map(({ id, name }) => ({ id: asText(id), label: asText(name) || asText(id) }))
    .filter(({ id }) => id !== '' && !id.endsWith(':batch'))
    .slice(0, 120)
}
