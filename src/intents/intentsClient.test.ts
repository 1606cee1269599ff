import { afterEach, expect, test, vi } from 'vitest'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { fetchIntentTokens } from './fetchIntentTokens.ts'
import { type IntentQuoteInput, intentQuote } from './intentQuote.ts'
import { intentsListFetch } from './intentsListFetch.ts'
import { intentStatus } from './intentStatus.ts'

const INPUT: IntentQuoteInput = {
  origin: { id: 'nep141:sol.omft.near' },
  destination: { id: 'nep141:eth.omft.near' },
  amountRaw: 25n,
  refundTo: '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV',
  recipient: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F',
  deadlineHours: 2,
  dry: false,
}

const answering =
  (body: string, status = 200): Fetch =>
  async () =>
    new Response(body, { status })

/** `echo` is laid over the request; null leaves the echo out. */
const echoing =
  (echo: object | null, quote: object = {}): Fetch =>
  async (_, init) =>
    Response.json({
      ...(echo && { quoteRequest: { ...asRecord(JSON.parse(init?.body as string)), ...echo } }),
      quote: { amountIn: '25', amountOut: '9', ...quote },
    })

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each<[Partial<IntentQuoteInput>, object | null, object, string]>([
  [{}, null, {}, 'the answer does not say which request it priced'],
  [{ dry: true, confidentiality: 'basic' }, null, {}, 'the answer does not say which request it priced'],
  [{}, { recipient: `0x${'1'.repeat(40)}` }, {}, 'its recipient is not the one requested'],
  [{}, { refundTo: INPUT.refundTo.toLowerCase() }, {}, 'its refundTo is not the one requested'],
  [{}, { destinationAsset: 'nep141:wrap.near' }, {}, 'its destinationAsset is not the one requested'],
  [{}, { amount: '26' }, {}, 'its amount is not the one requested'],
  [{}, { recipientType: 'INTENTS' }, {}, 'its recipientType is not the one requested'],
  [
    { confidentiality: 'basic' },
    { confidentiality: 'public' },
    {},
    'it is not the confidentiality that was requested',
  ],
  [{}, { dry: true }, {}, 'it answers a different kind of request'],
  [{}, {}, { amountIn: '250' }, 'it prices a different input amount'],
])('a quote for %j that echoes %j and prices %j is refused', async (input, echo, quote, reason) => {
  await expect(intentQuote({ ...INPUT, ...input }, echoing(echo, quote))).rejects.toThrow(
    `Refusing this intents quote: ${reason}. Nothing was sent.`,
  )
})

test.each<[Partial<IntentQuoteInput>, object | null, object]>([
  [{ dry: true }, null, {}],
  [{}, { recipient: INPUT.recipient.toLowerCase(), amount: 25, dry: undefined }, { amountIn: undefined }],
])('a quote for %j that echoes %j passes', async (input, echo, quote) => {
  expect(await intentQuote({ ...INPUT, ...input }, echoing(echo, quote))).toMatchObject({
    amountOut: 9n,
    minAmountOut: 0n,
  })
})

test('a quote without referral names neither the wallet nor a public confidentiality', async () => {
  vi.useFakeTimers({ now: Date.UTC(2030, 0, 1) })
  const { raw } = await intentQuote({ ...INPUT, confidentiality: 'public' }, echoing({}), {
    noReferral: true,
  })
  expect(JSON.stringify(raw['quoteRequest'])).toMatch(
    /"slippageTolerance":100,.*"deadline":"2030-01-01T02:00:00.000Z"}$/,
  )
})

test.each([
  ['{"message":"Try at least 5"}', 400, /NEAR Intents.*Try at least 5/],
  ['<html>', 502, /^Intents quote failed \(502\)$/],
])('the failure %s is told', async (body, status, told) => {
  expect(await intentQuote(INPUT, answering(body, status)).catch(humanizeError)).toMatch(told)
})

test.each([
  ['<html>', 200, { status: 'PENDING_DEPOSIT', explicit: false }],
  ['', 500, { status: 'UNKNOWN', explicit: false }],
  [
    '{"status":"SUCCESS","swapDetails":{"destinationChainTxHashes":[{"hash":"0xa"}]}}',
    200,
    { status: 'SUCCESS', destinationTx: '0xa', explicit: true },
  ],
])('the status answer %j with HTTP %i', async (body, status, reply) => {
  expect(await intentStatus('a', null, answering(body, status))).toMatchObject(reply)
})

test('the token list is shared, kept for five minutes, and never kept from a failure', async () => {
  vi.useFakeTimers()
  const list = JSON.stringify([{ assetId: 'a', blockchain: 'btc', symbol: 'BTC', decimals: 8 }])
  const fetch = vi.fn<Fetch>(answering(list)).mockImplementationOnce(answering('', 503))
  vi.stubGlobal('fetch', fetch)
  const load = () => fetchIntentTokens(intentsListFetch)
  await expect(load()).rejects.toThrow('NEAR Intents token list unavailable (503)')
  await Promise.all([load(), load()])
  vi.advanceTimersByTime(299_000)
  expect(await load()).toHaveLength(1)
  expect(fetch).toHaveBeenCalledTimes(2)
  vi.advanceTimersByTime(1_000)
  fetch.mockImplementation(answering('[]'))
  await expect(load()).rejects.toThrow('NEAR Intents returned an empty token list.')
})

test('a memo that comes as a number is kept', async () => {
  expect(await intentQuote(INPUT, echoing({}, { depositMemo: 0 }))).toMatchObject({ depositMemo: '0' })
})
