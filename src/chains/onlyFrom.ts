import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

/** For this `fetch` all other servers are down, so a client that tries several speaks for these alone. */
export const onlyFrom =
  (servers: readonly string[], fetch: Fetch = serviceFetch.node): Fetch =>
  async (url, init) => {
    if (!servers.includes(url as string)) throw new Error('Another server is asked.')
    return fetch(url, init)
  }
