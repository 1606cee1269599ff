import { serviceFetch } from '#lib/http/serviceFetch.ts'

import { TransientRouteError } from './errors.ts'

export type ProviderFetch = (url: string, init?: RequestInit) => Promise<Response>

export const defaultProviderFetch: ProviderFetch = serviceFetch.route

/** Turns what may pass by itself into a `TransientRouteError`. Any other answer is the caller's to judge. */
export async function guardedProviderFetch(
  provider: string,
  fetchFn: ProviderFetch,
  url: string,
  init?: RequestInit,
): Promise<Response> {
  let response: Response
  try {
    response = await fetchFn(url, init)
  } catch {
    throw new TransientRouteError(provider, 'network')
  }
  if (response.status === 429 || response.status >= 500)
    throw new TransientRouteError(provider, response.status)
  return response
}
