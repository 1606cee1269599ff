import { attempt } from '#lib/attempt.ts'

import { fetchJson, type HttpOptions } from './fetchJson.ts'
import { serviceFetch } from './serviceFetch.ts'

export interface BackendClient {
  /** `fetchJson` of a path such as `/intents/v0/quote`, with the access header. */
  json: (path: `/${string}`, options?: Partial<HttpOptions>) => Promise<unknown>
  /** For a URL that a setting or an answer names: the access header on the backend's own origin, else nothing. */
  headersFor: (url: string) => Record<string, string>
}

/** The app's one instance is `backendClient` in `config`. */
export function createBackendClient(backend: { readonly base: string; readonly key: string }): BackendClient {
  const originOf = (url: string) => attempt(() => new URL(url).origin)
  const headersFor: BackendClient['headersFor'] = (url) => {
    const origin = originOf(url)
    // Every opaque origin is spelled "null".
    const isOwn = origin !== undefined && origin !== 'null' && origin === originOf(backend.base)
    return isOwn && backend.key !== '' ? { 'x-zelvar-key': backend.key } : {}
  }
  return {
    headersFor,
    json: (path, { fetch = serviceFetch.backend, headers, ...options } = {}) => {
      const url = backend.base + path
      return fetchJson(url, { ...options, fetch, headers: { ...headersFor(url), ...headers } })
    },
  }
}
