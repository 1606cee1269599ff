// Payments on every kind of network, each cut off in a way that its seed says, while home follows them in another tab.
// `RUNS=20000 npx vitest run payments.random` tries twenty times as many.

import 'fake-indexeddb/auto'

import { AsyncLocalStorage } from 'node:async_hooks'

import { getAddress } from 'viem'
import { expect, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { appOrigin } from '#config/deployment/profile.ts'
import { kvStore } from '#lib/kvStore.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { pollUntil } from '#lib/poll.ts'
import { randomOf } from '#lib/randomOf.ts'
import type { World } from '#world/world.ts'

import { activeChain } from './activeChain.ts'
import { sendCall } from './evm/sendCall.ts'
import { readTokenBalance } from './evm/tokenReads.ts'
import { keepPayment, type PaymentOutcome } from './payments.ts'
import { sendSolana } from './solana/sendSolana.ts'
import { solanaRpc } from './solana/solanaRpc.ts'
import { buildSolTransfer } from './solana/solanaTransfer.ts'
import { COIN_ROWS, type CoinRow } from './testing/coinRows.ts'
import { phraseWallet } from './testing/phraseWallet.ts'
import { RUNS, RUNS_TIMEOUT_MS } from './testing/seededRuns.ts'

/** What becomes of the broadcast, and of the page that made it. */
const CUTS = [
  'arrives',
  'answer is lost',
  'never arrives',
  'lock, arrived',
  'reload, arrived',
  'reload, lost',
] as const

interface Row extends Pick<
  CoinRow,
  'chain' | 'token' | 'address' | 'balance' | 'plan' | 'broadcast' | 'memo'
> {
  /** Its pipeline keeps the list by itself. */
  readonly isKept?: true
}

const lamports = async (owner: string) => {
  const { value } = (await solanaRpc(activeChain('solana').rpcs, 'getBalance', [owner])) as { value: number }
  return { amount: value / 1e9 }
}

const ROWS: readonly Row[] = [
  {
    chain: 'monad',
    address: ({ evmAddress }) => evmAddress,
    balance: async (owner) => ({
      amount: Number(await readTokenBalance(activeChain('monad'), owner, 'native')) / 1e18,
    }),
    plan: async ({ account, keyring, to }) => {
      const call = { to: getAddress(to), value: 5n * 10n ** 18n }
      const record = { to, coin: { address: 'native', symbol: 'monad' }, amount: 5 }
      return ({ onProgress, timeoutMs = 0 } = {}) =>
        sendCall({ chain: activeChain('monad'), account, keyring, call, record, onProgress, timeoutMs })
    },
    broadcast: /eth_sendRawTransaction/,
    isKept: true,
  },
  {
    chain: 'solana',
    address: ({ solanaAddress }) => solanaAddress,
    balance: lamports,
    plan: async ({ account, keyring, to }) => {
      const chain = activeChain('solana')
      const build = () => buildSolTransfer(chain, account.solanaAddress, to, 5_000_000_000n)
      return (options) => sendSolana({ chain, account, keyring, build, ...options })
    },
    broadcast: /"sendTransaction"/,
  },
  // The view key is asked of the key ring's worker, and Starknet's first payment is two transactions.
  ...COIN_ROWS.filter(({ chain }) => chain !== 'monero' && chain !== 'starknet'),
]

/** The page that asks. One that is gone reaches nobody, so it never learns an end. */
const asking = new AsyncLocalStorage<{ isGone: boolean }>()

/** Its modules are its own; only the store is shared. */
async function secondTab() {
  vi.resetModules()
  const [{ lookAtPayment }, { isOpenPayment, readPayments }, { repeatedPayment }] = await Promise.all([
    import('./lookAtPayment.ts'),
    import('./payments.ts'),
    import('./repeat/repeatedPayment.ts'),
  ])
  const follow = async () => {
    for (const one of await readPayments()) if (isOpenPayment(one)) await lookAtPayment(one)
  }
  return { follow, readPayments, repeatedPayment }
}

/** The world reaches its EVM engines through the real fetch. */
function reach(world: World) {
  const real = fetch
  const asked = (url: string, init?: RequestInit) =>
    (String(url).startsWith(`${appOrigin}/`) ? world.fetch : real)(url, init)
  vi.stubGlobal('fetch', asked)
  return asked
}

/** A node of Solana that tries a transaction first would refuse what it has already. */
const unchecked = (init: RequestInit | undefined) =>
  typeof init?.body === 'string' && init.body.includes('"sendTransaction"')
    ? { ...init, body: init.body.replace('"encoding":"base64"', '"encoding":"base64","skipPreflight":true') }
    : init

/** What is in the list and has arrived, beside what should be. */
async function run(row: Row, cut: (typeof CUTS)[number]) {
  const { chain, token, address, balance, plan, broadcast, memo, isKept } = row
  const about = `${chain} ${token ?? ''}: ${cut}`
  const { world, account, friend, payer } = await phraseWallet()
  vi.unstubAllGlobals()
  const honest = reach(world)
  const withQuantus = async (one: typeof account) =>
    chain === 'quantus'
      ? { ...one, quantusAddress: (await payer.keyring.quantusAccountInfo(one.id)).address }
      : one
  const [from, to] = [address(await withQuantus(account)), address(await withQuantus(friend))]
  if (token) await world.fund(chain, from, '50')
  await world.fund(chain, from, '100', token)
  await world.fund(chain, to, '20', token)
  const { amount: before } = await balance(to, world.fetch)
  const received = async () => Math.round((await balance(to, world.fetch)).amount - before)

  const page = { isGone: false }
  let reloaded = (): void => undefined
  const gone = new Promise<'gone'>((resolve) => (reloaded = () => resolve('gone')))
  const cutting: typeof globalThis.fetch = async (url, given) => {
    const asked = `${url as string} ${typeof given?.body === 'string' ? given.body : ''}`
    if (asking.getStore()?.isGone) throw new TypeError('Failed to fetch')
    const init = broadcast.test(asked) ? unchecked(given) : given
    if (!broadcast.test(asked)) return honest(url as string, init)
    if (cut !== 'never arrives' && cut !== 'reload, lost') await honest(url as string, init)
    if (cut.startsWith('reload')) {
      page.isGone = true
      reloaded()
    }
    if (cut === 'lock, arrived') await sessionHooks.lock.run(0)
    if (cut === 'arrives' || cut === 'lock, arrived') return honest(url as string, init)
    throw new TypeError('Failed to fetch')
  }
  vi.stubGlobal('fetch', cutting)
  const pay = await plan({ ...payer, fetch: cutting, to, amountText: '5', memo: memo ?? '' })
  const payment = {
    network: chain,
    accountId: account.id,
    payer: isKept || chain === 'near' || chain === 'solana' ? from : account.id,
    to,
    coin: { address: token ?? 'native', symbol: chain },
    amount: 5,
  }
  const home = await secondTab()
  let isHomeOpen = true
  const followAgain = async () => {
    await home.follow()
    return isHomeOpen ? undefined : true
  }
  const following = pollUntil(followAgain, { everyMs: 50, timeoutMs: RUNS_TIMEOUT_MS })
  const send = (onProgress?: OnProgress): Promise<PaymentOutcome> => pay({ onProgress, timeoutMs: 0 })
  const paying = asking.run(page, () => (isKept ? send() : keepPayment(payment, undefined, send)))
  const outcome = await Promise.race([paying, gone])

  const arrives = !/never|reload, lost/.test(cut)
  // Only what surely never left is missing, and nothing is there twice.
  const isListed = outcome === 'gone' || outcome.is !== 'unsent'
  const isSeen = outcome !== 'gone' && outcome.is === 'done' && cut !== 'lock, arrived'
  const next = arrives ? (isSeen ? undefined : 'arrived') : isListed ? 'open' : undefined
  const truth = [arrives ? 5 : 0, ...(isListed ? [arrives] : []), next]
  const tell = async () => {
    await home.follow()
    const ends = (await home.readPayments()).map(({ end }) => end?.is === 'done')
    return [await received(), ...ends, (await home.repeatedPayment(payment))?.is]
  }
  const isTrue = async () => (await tell()).join() === truth.join() || undefined
  await pollUntil(isTrue, { everyMs: 300, timeoutMs: 20_000 })
  const ended = { about, told: await tell(), truth }
  isHomeOpen = false
  await Promise.all([following, paying])
  // The next run is the same wallet on new chains.
  await kvStore.clear()
  world.close()
  return ended
}

test(
  'whatever cuts a payment off, it is in the list once, with its true end, and an equal one is told of it',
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
