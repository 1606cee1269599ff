import { holdings } from '#config/deployment/holdings.ts'
import { atMost } from '#lib/atMost.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'

/** One key serves all visitors of the site, and Etherscan refuses more than three requests a second. */
const EVERY_MS = 350

/** Asks Etherscan for one network after another. Everybody else is asked at once. */
export function etherscanInTurn(fetch: Fetch): Fetch {
  const inTurn = atMost(1)
  return async (input, init) => {
    if (typeof input !== 'string' || !input.startsWith(holdings.etherscan)) return fetch(input, init)
    return inTurn(async () => {
      init?.signal?.throwIfAborted()
      const [answer] = await Promise.all([fetch(input, init), pause(EVERY_MS)])
      return answer
    })
  }
}
