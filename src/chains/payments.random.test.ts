// Payments of every coin beyond the EVM networks, each cut off in a way that its seed says, and then followed as home does.
// `RUNS=20000 npx vitest run payments.random` tries twenty times as many.

import 'fake-indexeddb/auto'

import { expect, test, vi } from 'vitest'

import { kvStore } from '#lib/kvStore.ts'
import { pollUntil } from '#lib/poll.ts'
import { randomOf } from '#lib/randomOf.ts'

import { lookAtPayment } from './lookAtPayment.ts'
import { isOpenPayment, keepPayment, readPayments } from './payments.ts'
import { COIN_ROWS, type CoinRow } from './testing/coinRows.ts'
import { phraseWallet } from './testing/phraseWallet.ts'
import { RUNS, RUNS_TIMEOUT_MS } from './testing/seededRuns.ts'

/** What becomes of the broadcast, and of the page that made it. */
const CUTS = ['arrives', 'answer is lost', 'never arrives', 'reload, arrived', 'reload, lost'] as const

// The view key is asked of the key ring's worker, and Starknet's first payment is two transactions.
const ROWS = COIN_ROWS.filter(({ chain }) => chain !== 'monero' && chain !== 'starknet')

/** What is in the list and has arrived, beside what should be. */
async function run(row: CoinRow, cut: (typeof CUTS)[number]) {
  const { chain, token, address, balance, plan, broadcast, memo } = row
  const about = `${chain} ${token ?? ''}: ${cut}`
  const { world, account, friend, payer } = await phraseWallet()
  vi.stubGlobal('fetch', world.fetch)
  const withQuantus = async (one: typeof account) =>
    chain === 'quantus'
      ? { ...one, quantusAddress: (await payer.keyring.quantusAccountInfo(one.id)).address }
      : one
  const [from, to] = [address(await withQuantus(account)), address(await withQuantus(friend))]
  if (token) await world.fund(chain, from, '50')
  await world.fund(chain, from, '100', token)
  await world.fund(chain, to, '20', token)

  const isReload = cut.startsWith('reload')
  let reloaded = (): void => undefined
  const gone = new Promise<'gone'>((resolve) => (reloaded = () => resolve('gone')))
  const fetch: typeof globalThis.fetch = async (url, init) => {
    const asked = `${url as string} ${typeof init?.body === 'string' ? init.body : ''}`
    if (!broadcast.test(asked)) return world.fetch(url as string, init)
    if (cut !== 'never arrives' && cut !== 'reload, lost') await world.fetch(url as string, init)
    if (isReload) {
      reloaded()
      return new Promise(() => undefined)
    }
    if (cut === 'arrives') return world.fetch(url as string, init)
    throw new TypeError('Failed to fetch')
  }
  const pay = await plan({ ...payer, fetch, to, amountText: '5', memo: memo ?? '' })
  const payment = {
    network: chain,
    accountId: account.id,
    payer: chain === 'near' ? from : account.id,
    to,
    coin: { address: token ?? 'native', symbol: chain },
    amount: 5,
  }
  const paying = keepPayment(payment, undefined, (onProgress) => pay({ onProgress, timeoutMs: 0 }))
  const outcome = await Promise.race([paying, gone])

  const arrives = !/never|reload, lost/.test(cut)
  const follow = async () => {
    for (const one of await readPayments()) if (isOpenPayment(one)) await lookAtPayment(one)
    const received = (await balance(to, world.fetch)).amount - 20
    return [...(await readPayments()).map(({ end }) => end?.is === 'done'), received]
  }
  // Only what surely never left is missing, and nothing is there twice.
  const isListed = outcome === 'gone' || outcome.is !== 'unsent'
  const truth = arrives ? [true, 5] : isListed ? [false, 0] : [0]
  const isTrue = async () => (await follow()).join() === truth.join() || undefined
  await pollUntil(isTrue, { everyMs: 300, timeoutMs: 20_000 })
  const ended = { about, told: await follow(), truth }
  // The next run is the same wallet on new chains.
  await kvStore.clear()
  world.close()
  return ended
}

test(
  'whatever cuts a payment off, it is in the list once, and with its true end',
  async () => {
    for (let seed = 0; seed < Math.max(1, RUNS / 1000); seed++) {
      const random = randomOf(seed)
      for (const row of ROWS) {
        const { about, told, truth } = await run(row, CUTS[Math.floor(random() * CUTS.length)] ?? 'arrives')
        expect(told, about).toEqual(truth)
      }
    }
  },
  RUNS_TIMEOUT_MS,
)
