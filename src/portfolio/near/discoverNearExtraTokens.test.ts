import { expect, onTestFinished, test } from 'vitest'

import { createWorld } from '#world/world.ts'

import { discoverNearExtraTokensStrict } from './discoverNearExtraTokens.ts'
import { getJustHootMarket } from './getJustHootMarket.ts'

const ME = 'me.near'
const LAUNCHPAD = 'launchpad.justhoot.near'
const ICON = 'data:image/png;base64,AAAA'

async function setUp() {
  const world = await createWorld({ with: ['near'] })
  onTestFinished(world.close)
  const near = world.feature('near')
  const hold = (id: string, facts: object = {}) =>
    near.addToken(id, { symbol: 'HOOT', name: 'Hoot', decimals: 2, ...facts }).mint(ME, 150n)
  const launch = (label: string, quote: string, config: object = {}) => {
    const id = `${label}.${LAUNCHPAD}`
    const pool = { platform_id: LAUNCHPAD, dcl_pool_id: `${id}|${quote}|10000`, dcl_quote_token_id: quote }
    hold(id)
    near.deploy(id, { views: { get_config: () => ({ ...pool, ...config }) } })
    return id
  }
  return { world, near, hold, launch, fetch: world.fetch }
}

test('tracked tokens come first, then at most 40 in all; others stay hidden', async () => {
  const { hold, fetch } = await setUp()
  for (let at = 0; at < 45; at++) hold(`t${at}.${LAUNCHPAD}`)
  hold('spam.near')
  hold('plain.near', { icon: ICON })
  hold('sly.near', { symbol: '\u200b', name: '', icon: 'https://sly.example/seen.png' })
  hold('odd.near', { decimals: 200 })
  const rows = await discoverNearExtraTokensStrict(ME, {
    fetch,
    tracked: ['Plain.near', 'sly.near', 'odd.near', 'gone.near'],
  })
  expect(rows).toHaveLength(39)
  expect(rows.slice(0, 3)).toMatchObject([
    { contractId: 'plain.near', amount: 1.5, tracked: true, icon: ICON },
    { contractId: 'sly.near', symbol: '?', name: '?', icon: undefined },
    { contractId: `t0.${LAUNCHPAD}`, tracked: false },
  ])
})

test('a tracked JustHoot token is priced by its pool, over one more pool at most', async () => {
  const { near, launch, fetch } = await setUp()
  const first = launch('first', 'wrap.near')
  const second = launch('second', first)
  const third = launch('third', second)
  const quote = ({ output_token }: { output_token: string }) => ({
    amount: String(output_token === 'wrap.near' ? 198n * 10n ** 22n : 297n),
  })
  near.deploy('dclv2.ref-labs.near', { views: { quote } })
  const rows = await discoverNearExtraTokensStrict(ME, {
    fetch,
    tracked: [first, second, third],
    nearUsd: 2.5,
  })
  expect(rows.map(({ priceUsd }) => priceUsd)).toEqual([expect.closeTo(5), expect.closeTo(15), undefined])
})

test.each([
  [{ platform_id: 'other.near' }, 'as its platform'],
  [{ dcl_setup_failed: true }, 'never got its pool'],
  [{ dcl_exchange_id: 'other.near' }, "an exchange ZELVAR doesn't know"],
  [{ transfer_fee_pips: 50_001 }, 'a tax outside'],
  [{ dcl_pool_id: null }, 'no pool yet'],
  [{ dcl_pool_id: 'other.near|wrap.near|100' }, "doesn't hold it"],
])('a launch with %j has no market', async (config, sentence) => {
  const { launch, fetch } = await setUp()
  await expect(getJustHootMarket(launch('bad', 'wrap.near', config), fetch)).rejects.toThrow(sentence)
})
