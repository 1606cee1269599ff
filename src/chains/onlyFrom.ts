import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

/** For this `fetch` all other servers are down, so a client that tries several speaks for one of them alone. */
export const onlyFrom =
  (server: string, fetch: Fetch = serviceFetch.node): Fetch =>
  async (url, init) => {
    if (url !== server) throw new Error('Another server is asked.')
    return fetch(url, init)
  }
