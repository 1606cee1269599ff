import 'fake-indexeddb/auto'

import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { chainsKeys } from '#config/storageKeys/chains.ts'
import { swapKeys } from '#config/storageKeys/swap.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { kvStore } from '#lib/kvStore.ts'
import { announceBroadcast, type Outcome, report, unsent } from '#lib/outcome.ts'

import { broadcastAndFollow } from './broadcastAndFollow.ts'
import { assertOnce } from './once.ts'
import { keepPayment, type NewPayment, readPayments } from './payments.ts'

const DOGE: NewPayment = {
  network: 'dogecoin',
  accountId: 'a',
  payer: 'DMe',
  to: 'DMira',
  coin: { address: 'native', symbol: 'DOGE' },
  amount: 5,
}

beforeEach(async () => {
  await kvStore.clear()
  vi.resetModules()
})

const listed = async () => (await readPayments()).map(({ hash, end, seen }) => [hash, end?.is, seen])

/** A pipeline that ends like this once its transaction is out. */
const sending =
  (hash: string, outcome: Outcome) =>
  async (onProgress: Parameters<typeof announceBroadcast>[0]): Promise<Outcome> => {
    await announceBroadcast(onProgress, hash)
    expect(await listed()).toEqual([[hash, undefined, undefined]])
    return outcome
  }

const unsure = (later: () => Outcome | undefined): Outcome => ({
  is: 'unsure',
  hash: 'h',
  pending: true,
  error: new Error('not yet'),
  checkStatus: async () => later() as Extract<Outcome, { is: 'done' }>,
})

test('a payment is in the list before its broadcast, and ends there as on the screen', async () => {
  await keepPayment(DOGE, undefined, sending('h', { is: 'done', hash: 'h' }))
  expect(await listed()).toEqual([['h', 'done', true]])
})

test('one that never left is not in it, one that nobody took in the end is named', async () => {
  await keepPayment(DOGE, undefined, sending('h', unsent(new Error('refused'))))
  expect(await listed()).toEqual([])
  const outcome = await keepPayment(
    DOGE,
    undefined,
    sending(
      'h',
      unsure(() => unsent(new Error('expired'))),
    ),
  )
  if (outcome.is === 'unsure') await outcome.checkStatus()
  expect(await listed()).toEqual([['h', 'unsent', true]])
})

test('a second tab that signs the same transaction and is refused leaves the record of the first', async () => {
  const refused = async (onProgress: Parameters<typeof announceBroadcast>[0]) => {
    await announceBroadcast(onProgress, 'h')
    return unsent(new Error('This order is paid.'))
  }
  await keepPayment(DOGE, undefined, async (onProgress) => {
    await announceBroadcast(onProgress, 'h')
    await keepPayment(DOGE, undefined, refused)
    expect(await listed()).toEqual([['h', undefined, undefined]])
    return { is: 'done', hash: 'h' }
  })
  expect(await listed()).toEqual([['h', 'done', true]])
})

test.each([
  ['ran out after its screen could be left', report, true],
  ['ran out behind the lock', () => sessionHooks.lock.run(0), undefined],
])('one that %s is named, too', async (_, then, seen) => {
  await keepPayment(DOGE, undefined, async (onProgress) => {
    await announceBroadcast(onProgress, 'h')
    await then(onProgress, { step: 'waiting' })
    return unsent(new Error('expired'))
  })
  expect(await listed()).toEqual([['h', 'unsent', seen]])
})

test('the same dollars are an equal payment, whatever the price has done since', async () => {
  const pending = unsure(() => undefined)
  await keepPayment({ ...DOGE, amount: 100, usd: 20 }, undefined, async (onProgress) => {
    await announceBroadcast(onProgress, 'h')
    return pending
  })
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')))
  const { repeatedPayment } = await import('./repeat/repeatedPayment.ts')
  const isRepeat = async (amount: number, usd: number | null) =>
    (await repeatedPayment({ ...DOGE, amount, usd })) !== undefined
  expect(await isRepeat(101.01, 19.9999)).toBe(true)
  expect(await isRepeat(100, null)).toBe(true)
  expect(await isRepeat(101.01, 20.2)).toBe(false)
  expect(await isRepeat(101.01, null)).toBe(false)
})

test.each([
  ['refused', () => undefined, []],
  ['refused after the wallet was locked', () => sessionHooks.lock.run(0), [['refused', 'unsent', undefined]]],
])(
  'what a node %s and published later is no longer “not sent” once the retry has found it',
  async (...row) => {
    const [, before, left] = row
    let is: 'missing' | 'done' = 'missing'
    const pay = (hash: string) =>
      keepPayment(DOGE, undefined, (onProgress) =>
        broadcastAndFollow({
          onProgress,
          pollMs: 1,
          sign: async () => ({
            hash,
            broadcast: async () => {
              await before()
              throw new Error('no funds')
            },
            lookUp: async () => ({ is }),
            refusal: { retryKey: 'doge', matches: () => true },
          }),
        }),
      )
    expect((await pay('refused')).is).toBe('unsent')
    expect(await listed()).toEqual(left)
    is = 'done'
    expect(await pay('retry')).toMatchObject({ error: { code: 'earlier-landed' } })
    expect(await listed()).toEqual([['refused', undefined, true]])
  },
)

test('the same after a reload, by which the page has lost what could look it up', async () => {
  const payment = { ...DOGE, id: 'dogecoin:refused', hash: 'refused', at: Date.now() }
  const { noteRefusal } = await import('./refusedPayments.ts')
  const { addPayment, removePayment } = await import('./payments.ts')
  await addPayment(payment)
  await noteRefusal('doge', { hash: 'refused', lookUp: async () => ({ is: 'missing' }) })
  await removePayment(payment.id)
  vi.resetModules()
  vi.doMock('./findCoinPayment.ts', () => ({ findCoinPayment: async () => ({ is: 'done' }) }))
  onTestFinished(() => vi.doUnmock('./findCoinPayment.ts'))
  const { assertNoRefusedLanded } = await import('./refusedPayments.ts')
  await expect(assertNoRefusedLanded('doge', 'retry')).rejects.toMatchObject({ code: 'earlier-landed' })
  expect(await listed()).toEqual([['refused', undefined, true]])
  await assertNoRefusedLanded('doge', 'retry')
})

test('whoever locks the wallet meanwhile has not seen the end, and the next of its name says so once', async () => {
  const once = { ...DOGE, once: 'defi' }
  await keepPayment(once, undefined, async (onProgress) => {
    await announceBroadcast(onProgress, 'h')
    await sessionHooks.lock.run(0)
    return { is: 'done', hash: 'h' }
  })
  const next = () => assertOnce({ id: 'dogecoin' } as ChainDescriptor, 'DMe', 'defi')
  await expect(next()).rejects.toMatchObject({ code: 'earlier-landed' })
  await next()
})

test('the lists of earlier versions are read into it once', async () => {
  const sent = {
    id: 's',
    chainId: 'base',
    accountId: 'a',
    from: '0x1',
    to: '0xcoin',
    data: '0xa9059cbb00',
    recipient: '0x2',
    symbol: 'USDC',
    amountUi: 7,
    usdAtSend: 7,
    createdAt: 2,
    nonce: 0,
    attempts: [{ hash: '0xh' }],
    outcome: { state: 'confirmed', kind: 'original', hash: '0xh', at: 3 },
  }
  await kvStore.set(chainsKeys.sentEvm, [sent])
  // A page of its own, which hasn't read them yet.
  const { readPayments: read } = await import('./payments.ts')
  expect(await read()).toMatchObject([
    {
      network: 'base',
      to: '0x2',
      amount: 7,
      coin: { address: '0xcoin', symbol: 'USDC' },
      end: { is: 'done' },
      seen: true,
    },
  ])
  await kvStore.del(chainsKeys.sentEvm)
  expect(await read()).toHaveLength(1)
})

test('swaps that an earlier version left open are read from their own list', async () => {
  const now = Date.now()
  const run = (hash: string, leg: object, createdAt = now) => ({
    id: hash,
    accountId: 'a',
    createdAt,
    provider: 'lifi',
    fromChainId: 'monad',
    legs: [
      { label: 'Approve USDC (exact)', status: 'done', hash: '0xapproval' },
      { label: 'Swap / bridge via LI.FI', hash, ...leg },
    ],
    swap: { inSymbol: 'USDC', outSymbol: 'ETH', inAmount: 5, toChainId: 'base' },
  })
  const open = { status: 'error', unconfirmed: true }
  await kvStore.set(swapKeys.routes, [
    run('0xopen', open),
    run('0xdone', { status: 'done' }),
    run('0xcleared', open),
    run('0xlongago', open, now - 8 * 24 * 3_600_000),
  ])
  await kvStore.set(chainsKeys.pendingDismissed, ['0xcleared'])
  const { readPayments: read } = await import('./payments.ts')
  const gets = { network: 'base', symbol: 'ETH' }
  const found = await read()
  expect(found).toMatchObject([{ hash: '0xopen', network: 'monad', amount: 5, use: 'swap', gets }])
  expect(found[0]).not.toHaveProperty('end')

  const { repeatedPayment } = await import('./repeat/repeatedPayment.ts')
  const next = {
    network: 'monad',
    accountId: 'a',
    payer: '0x1',
    to: '',
    amount: 5,
    use: 'swap',
    gets,
  } as const
  const coin = { address: '0xusdc', symbol: 'USDC' }
  expect(await repeatedPayment({ ...next, coin })).toMatchObject({ is: 'open', payment: { hash: '0xopen' } })
  expect(await repeatedPayment({ ...next, coin, amount: 6 })).toBeUndefined()
  expect(await repeatedPayment({ ...next, coin, accountId: 'b' })).toBeUndefined()
})
