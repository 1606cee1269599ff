/*
 * Tests the step from a model's raw output to an action: which values survive, which are reported
 * missing and which calls are refused. It also covers the catalogue that this step relies on, both
 * its tools under the public profile and its trigger patterns.
 */
import { expect, test } from 'vitest'

import { asPublicProfile } from '#config/testing/asPublicProfile.ts'

import { AGENT_TOOLS, type AgentToolName } from './agentTools.ts'
import { missingParams, parseToolCall } from './parseToolCall.ts'

// An absent key means nothing usable was given; an empty text means a choice that wasn't
// understood, as with `buy` for the side of hl_perps. The search row begins with a space and still
// keeps 200 letters, because trimming comes before cutting.
test.each<[unknown, object, string[]]>([
  [{ tool: 'swap', from: ' SOL ', amount: 0.5, slippage: '1' }, { from: 'SOL', amount: '0.5' }, ['to']],
  [
    { tool: 'kuru_limit', market: 'cbbtc/usdc', side: 'BUY' },
    { market: 'cbBTC/USDC', side: 'buy' },
    ['price', 'size'],
  ],
  [{ tool: 'hl_perps', market: 'BTC', side: 'buy' }, { market: 'BTC', side: '' }, ['side']],
  [{ tool: 'open', screen: 'keys' }, { screen: '' }, ['screen']],
  // What the tool may leave out, it doesn't leave out of "5 ETH" or "every month".
  [{ tool: 'pay_link', amount: '5', token: 'ETH' }, { amount: '5', token: '' }, ['token']],
  [{ tool: 'set_rule', kind: 'dca', interval: 'monthly' }, { kind: 'dca', interval: '' }, ['interval']],
  [{ tool: 'watch', kind: 'price', chain: 'base' }, { kind: 'price', chain: '' }, []],
  [{ tool: 'watch', kind: 'momentum', chain: 'base' }, { kind: 'momentum', chain: '' }, ['chain']],
  [{ tool: 'pay_link', amount: '5', token: 'none' }, { amount: '5' }, []],
  [{ tool: 'pay_link', amount: '5', token: 'aUSD|USDC|MON' }, { amount: '5' }, []],
  [{ tool: 'send', token: '…', to: '<address>', amount: ' ' }, {}, ['token', 'to']],
  [{ tool: 'pay', amount: true, to: ['0x1'], chain: {}, memo: null }, {}, ['amount', 'to']],
  [{ tool: 'search', query: ` ${'a'.repeat(250)}` }, { query: 'a'.repeat(200) }, []],
  [{ tool: 'sell', token: 'MON\u2067', amount: '\u202E500' }, { token: 'MON', amount: '500' }, []],
  [{ tool: 'rules' }, {}, []],
])('%j keeps only what the tool takes', (call, params, missing) => {
  const action = parseToolCall(call)
  expect(action).toEqual({ tool: (call as { tool: string }).tool, ...params })
  expect(action && missingParams(action)).toEqual(missing)
})

// `toString` is inherited by plain objects, and `['swap']` would turn into a valid name if it were
// coerced.
test.each([{ tool: 'none' }, { tool: 'toString' }, { tool: ['swap'] }, 'swap', null])(
  '%j is no call',
  (value) => {
    expect(parseToolCall(value)).toBeUndefined()
  },
)

test('the tool of a venue that is off is known, and not offered', async () => {
  await asPublicProfile()
  // Imported after the switch of profile, since the import at the top ran before it.
  const { AGENT_TOOL_NAMES, isAgentTool } = await import('./agentTools.ts')
  expect(isAgentTool('hello_perps')).toBe(true)
  expect(AGENT_TOOL_NAMES).not.toContain('hello_perps')
})

// The misses are near ones: "priceless" begins with a trigger of search but runs on past it.
test.each<[AgentToolName, string, string]>([
  ['pay', '$20 to bob', 'payment'],
  ['protect_position', 'some Protection', 'slow tps'],
  ['kuru_limit', 'buy at $0.02', 'what 5'],
  ['hl_perps', 'BTC 10 x', '0xabc'],
  ['quote', 'how many USDC would I get', 'converted too'],
  ['address', 'my bitcoin address', 'my\naddress'],
  ['search', 'what’s GLOW', 'priceless'],
])('%s is triggered by %j and not by %j', (tool, hit, miss) => {
  expect([hit, miss].map((text) => AGENT_TOOLS[tool].triggers.test(text))).toEqual([true, false])
})
