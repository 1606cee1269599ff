import { holdings } from '#config/deployment/holdings.ts'
import { atMost } from '#lib/atMost.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'

/** One key serves all visitors of the site, and Etherscan refuses more than three requests a second. */
const EVERY_MS = 350
const MOST_TURNS = 3

/**
 * Asks Etherscan for one network after another, without waiting for its answers. On a line on which some requests catch up
 * with others it refuses all the same: those get another turn. Everybody else is asked at once.
 */
export function etherscanInTurn(fetch: Fetch): Fetch {
  const inTurn = atMost(1)
  return async (input, init) => {
    if (typeof input !== 'string' || !input.startsWith(holdings.etherscan)) return fetch(input, init)
    const ask = async (turn: number): Promise<Response> => {
      const { answer } = await inTurn(async () => {
        init?.signal?.throwIfAborted()
        const asked = { answer: fetch(input, init) }
        // It is awaited later, and may fail before.
        asked.answer.catch(() => undefined)
        await pause(EVERY_MS)
        return asked
      })
      const response = await answer
      return turn < MOST_TURNS && (await isTooSoon(response)) ? ask(turn + 1) : response
    }
    return ask(1)
  }
}

/** It says so with status 200, where the list would be. */
async function isTooSoon(response: Response): Promise<boolean> {
  const text = await response
    .clone()
    .text()
    .catch(() => '')
  return text.length < 500 && /rate limit/i.test(text)
}
