import { afterEach, expect, test, vi } from 'vitest'

import type { AgentBackend, ChatMessage } from '#agent/backend/agentBackend.ts'
import { DEFAULT_AGENT_PERMISSIONS } from '#agent/prompt/permissions.ts'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { TOOL_RESULT_PREFIX, trimHistory } from './history.ts'
import { type TurnOptions, runTurn } from './runTurn.ts'
import { triggeredTools } from './toolCalls.ts'

afterEach(() => void vi.useRealTimers())

/** A turn with a model that gives these replies in order: texts are streamed, objects answer requests for JSON. */
function turn(
  question: string,
  replies: (string | object)[],
  kind: Partial<AgentBackend> = {},
  options: Partial<TurnOptions> = {},
) {
  const seen: { messages: readonly ChatMessage[]; schema?: object }[] = []
  const shown: string[] = []
  const provider: AgentBackend = {
    id: 'test',
    label: 'Test',
    verbose: true,
    ready: () => true,
    ensureReady: async () => undefined,
    async *streamChat(messages) {
      seen.push({ messages })
      yield* (replies.shift() as string).split(/(?= )/)
    },
    ...(kind.verbose === false && {
      completeJSON: async (messages, schema) => {
        seen.push({ messages, schema })
        return replies.shift()
      },
    }),
    ...kind,
  }
  const messages = [
    { role: 'system', content: 'rules' },
    { role: 'user', content: question },
  ] as const
  const result = runTurn(messages, {
    provider,
    permissions: DEFAULT_AGENT_PERMISSIONS,
    runTool: async ({ tool }) => `facts of ${tool}`,
    onText: (text) => shown.push(text),
    ...options,
  })
  return { result, seen, shown, lastSent: () => seen.at(-1)?.messages.at(-1)?.content }
}

const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const OWN = 'DRpbCBMxVnDK7maPM5tGv6MvB3v1sRMC86PZ8okm21hy'
const SMALL = { verbose: false }
const call = (tool: string, params: object = {}) => JSON.stringify({ tool, ...params })
const SWAP = { tool: 'swap', from: 'MON', to: 'USDC' }

test('a look-up is fed back, and an action ends the turn as a proposal', async () => {
  const { result, shown, lastSent } = turn('swap', [
    `{"a":1} ${call('scan', { token: '0x1' })}`,
    JSON.stringify(SWAP),
  ])
  expect(await result).toMatchObject({ action: SWAP, used: ['scan'] })
  expect(shown).toContain('🔎 Scanning 0x1…')
  expect(lastSent()).toBe(
    "Tool result:\nfacts of scan\n\nAnswer the user's question from this. Do not call the same tool again.",
  )
})

test.each([
  [
    [call('swap', { from: 'MON' })],
    'I can set that up — I just need one more thing: to (symbol or contract address).',
  ],
  [
    [call('intents_swap', { from: 'BTC' })],
    'a bit more: to (symbol to receive); to chain (chain to receive on).',
  ],
  [[call('stake')], 'asset (what to stake: MON, SOL, ETH)'],
  [[call('rules'), call('rules')], 'I already looked that up'],
  [[call('rules'), `None. ${call('rules')}`], 'None.'],
  [[1, 2, 3, 4, 5].map((query) => call('search', { query })), "couldn't finish"],
  [['{"tool":"swap", broken}'], 'broken'],
  [['```json\n{"tool":"mint_money"}\n```'], 'That needs the mint_money tool'],
])('%j proposes nothing', async (replies, text) => {
  expect(await turn('hello', replies).result).toEqual({
    text: expect.stringContaining(text),
    used: expect.any(Array),
  })
})

test('a small model picks among the triggered tools, and after a look-up only among actions', async () => {
  const { result, seen } = turn(
    'is 0x1 safe? then swap',
    [{ tool: 'scan' }, { tool: 'scan', token: '0x1' }, 'Fine.', { tool: 'swap' }, SWAP],
    SMALL,
  )
  expect(await result).toEqual({ text: 'Fine.', action: SWAP, used: ['scan'] })
  expect(seen[0]?.schema).toMatchObject({ properties: { tool: { enum: ['scan', 'swap', 'none'] } } })
  expect(seen[3]?.schema).toMatchObject({ properties: { tool: { enum: ['swap', 'none'] } } })
})

test.each([
  ['MON 现在多少钱？', 'search'],
  ['このコインは安全？詐欺じゃない？', 'scan'],
  ['내 비트코인 주소가 뭐야', 'address'],
  ['把 5 USDC 换成 MON', 'swap'],
  ['ミラに5 USDCを送って', 'send'],
  ['MON이 0.05달러 되면 알려 줘', 'watch'],
] as const)('%s is heard as %s', (text, tool) => expect(triggeredTools(text)).toContain(tool))

test.each([
  ['You hold 5 MON.', 'You hold 5 MON.\n\nYour address on Solana: '],
  [`It is ${MIRA}.`, 'Your address on Solana: '],
])('the wallet tells the person their address itself, after "%s"', async (words, told) => {
  const context = { account: { solanaAddress: OWN } as WalletAccount, homeBase: 'MON' }
  const reply = `${words} ${call('address', { chain: 'solana' })}`
  expect((await turn('balance, and address?', [reply], {}, { context }).result).text).toBe(told + OWN)
})

test('a pick outside the candidates is no pick', async () => {
  expect(await turn('swap', [{ tool: 'send' }, 'Which?'], SMALL).result).toEqual({ text: 'Which?', used: [] })
})

test.each([
  [SWAP, SWAP],
  [{ tool: 'none' }, undefined],
])('a model that only talks of an action is asked once what it meant: %j', async (meant, action) => {
  const result = await turn('swap my MON', ['I will set it up.', meant], { ...SMALL, writesCalls: true })
    .result
  expect(result).toEqual({ text: 'I will set it up.', action, used: [] })
})

test.each([
  [`Send 5 MON to ${MIRA}`, MIRA.toLowerCase(), true],
  ['Send 5 MON to 0x 71C7 656E C7ab 88b0 98de fB75 1B74 01B5 f6d8 976F', MIRA, true],
  [`Send 5 MON to ${MIRA}`, MIRA.replace('b098', 'b089'), false],
  ['Send 5 SOL to my other wallet', OWN, true],
  ['Send 5 SOL to my other wallet', OWN.toLowerCase(), false],
  ['Send 5 MON to mira dot eth', 'mira.eth', true],
  [`Send 5 MON to ${MIRA}`, `${MIRA}.eth`, false],
])('after "%s" a payment to %s is proposed: %s', async (question, to, isProposed) => {
  const context = { account: { solanaAddress: OWN } as WalletAccount, homeBase: 'MON' }
  const { action, text } = await turn(question, [call('send', { token: 'MON', to })], {}, { context }).result
  expect([action?.['to'], text.includes('one more thing: to')]).toEqual(
    isProposed ? [to, false] : [undefined, true],
  )
})

test.each<[() => Promise<string>, string]>([
  [() => new Promise(() => undefined), "didn't respond in time"],
  [() => Promise.reject(new Error('down')), 'That look-up failed.'],
])('a look-up without an answer is told to the model: %#', async (runTool, told) => {
  vi.useFakeTimers()
  const { result, lastSent } = turn('hello', [call('rules'), 'Sorry.'], {}, { runTool })
  await vi.advanceTimersByTimeAsync(25_000)
  expect((await result).text).toBe('Sorry.')
  expect(lastSent()).toContain(told)
})

test.each([
  [`${JSON.stringify(SWAP)} done`, 'swap', JSON.stringify(SWAP)],
  [call('rules'), '🔎', ''],
])('an abort during %s proposes nothing', async (reply, at, text) => {
  const stop = new AbortController()
  const onText = (shown: string) => shown.includes(at) && stop.abort()
  expect(await turn('hello', [reply], {}, { signal: stop.signal, onText }).result).toEqual({
    text,
    used: expect.any(Array),
  })
})

test.each([
  [2000, [100, 1607, 200]],
  [2010, [100, 100, 1607, 200]],
  [10, [100, 1607, 200]],
])('a history of %i characters keeps the system message and the newest two', (budget, lengths) => {
  const user = (content: string) => ({ role: 'user', content }) as const
  const messages = [
    { role: 'system', content: 's'.repeat(100) } as const,
    ...['a'.repeat(100), 'b'.repeat(100), TOOL_RESULT_PREFIX + 'c'.repeat(3000), 'd'.repeat(200)].map(user),
  ]
  expect(trimHistory(messages, budget).map(({ content }) => content.length)).toEqual(lengths)
})
