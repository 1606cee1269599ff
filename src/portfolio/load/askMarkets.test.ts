/*
 * Gives askMarkets one nameless Solana token and a market that also speaks of a second token, then
 * checks which symbols end up in the facts.
 */
import { expect, test } from 'vitest'

import { chainById } from '#core/chains/chains.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { majorTokenFeed } from '#portfolio/market/majorTokens.ts'
import { defaultPrices } from '#portfolio/market/prices.ts'

import { askMarkets } from './askMarkets.ts'
import { noFacts } from './rowsOf.ts'
import { tokenLists } from './tokenLists.ts'

const DOLLAR = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'
const NAMELESS = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV'

test('a market names the tokens it was asked about, and no other', async () => {
  const solana = chainById('solana')
  if (!solana) throw new Error('no Solana')
  const fetch: Fetch = async () =>
    Response.json(
      [NAMELESS, DOLLAR].map((address) => ({
        chainId: 'solana',
        baseToken: { address, symbol: '\u202eGL\u200bOW\u202c, go to glow.example' },
      })),
    )
  const facts = noFacts(tokenLists(solana))
  // The "…" in the symbol is what makes askMarkets ask for a name.
  const token = { chainId: 'solana', address: NAMELESS, symbol: '7EcD…FLtV', decimals: 6 }
  const sources = { node: fetch, market: fetch, explorer: fetch }
  await askMarkets(solana, [token], facts, {
    ...sources,
    prices: defaultPrices(fetch),
    majors: majorTokenFeed(),
  })
  // DOLLAR was in the answer but not in the question, so it gets no entry. The invisible
  // characters are gone from the name, and it ends before the address.
  expect([...facts.symbols]).toEqual([[NAMELESS.toLowerCase(), 'GLOW, go to']])
})
