/*
 * Drives the shielded sheet as a person would, with a fake engine behind the Capacitor bridge, and
 * checks both what the screen says and what the engine was asked. `phone` installs the engine and
 * has to come before anything calls it. `link` writes the stored tie to an engine account, so that
 * a test can skip the set-up. Payments, logs, caches and stubs outlive a single test, so they are
 * cleared around each one. Much of it turns on one question: after a failed send, is the money
 * surely still here or not.
 */
import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { readPayments, removePayment } from '#chains/payments.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'

import { ZcashShieldedSheet } from './ZcashShieldedSheet.tsx'
import { zcashNative } from './zcashNative.ts'

/**
 * Its word "sausage" is looked for on screens and in logs, where the phrase must not turn up.
 */
const PHRASE = 'legal winner thank year wave sausage worth useful legal winner thank yellow'
const ENGINE_ID = '123e4567-e89b-12d3-a456-426614174000'
/**
 * The id ends in the account's number, hence the `hdIndex` of 2 in the set-up test.
 */
const ACCOUNT = {
  cosmosAddresses: {},
  id: 'hd:w1:2',
  walletId: 'w1',
} as WalletAccount

type Method = keyof typeof zcashNative
type Answers = Record<Method, (options: Record<string, unknown>) => unknown>

/**
 * An engine where all goes well; a test overrides only the methods it is about. Amounts are in
 * zats: 250,000,000 reads as 2.5 ZEC.
 */
const ENGINE: Answers = {
  summary: () => ({
    ok: true,
    ready: true,
    scanned: 3_500_000,
    tip: 3_500_001,
    ironwood: 250_000_000,
    legacy: 0,
    pending: 0,
  }),
  address: () => ({ ok: true, address: 'u1shielded' }),
  sync: () => ({}),
  addAccount: () => ({ ok: true, account: ENGINE_ID }),
  upgrade: () => ({ ok: true }),
  propose: () => ({ ok: true, proposal: { steps: 1 }, fee: 10_000 }),
  send: () => ({ ok: true }),
  rebroadcast: () => ({ ok: true }),
}

/** The phone's engine. What it is asked is listed by method. */
function phone(changed: Partial<Answers> = {}) {
  const asked: [Method, Record<string, unknown>][] = []
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    getPlatform: () => 'android',
    nativePromise: async (_: string, method: Method, options: Record<string, unknown>) => {
      asked.push([method, options])
      return { ...ENGINE, ...changed }[method](options)
    },
  })
  return {
    asked,
    of: (method: Method) => asked.filter(([one]) => one === method).map(([, options]) => options),
  }
}

const logged: unknown[][] = []
beforeEach(async () => {
  logged.length = 0
  // Sealing that changes nothing, so the sealed stores work without an open key ring.
  const seal = async (_: string, __: string, text: string) => text
  Object.assign(keyring, { mailSealStore: seal, mailOpenStore: seal })
  // The list of payments outlives a test; one left over could call up the tick for an equal
  // payment.
  for (const { id } of await readPayments()) await removePayment(id)
  for (const level of ['log', 'warn', 'error', 'info', 'debug'] as const)
    vi.spyOn(console, level).mockImplementation((...said) => void logged.push(said))
  useWalletStore.setState({
    revealMnemonic: async (password) => {
      if (password !== 'right') throw new UserError('That password doesn’t open this wallet.')
      return PHRASE.split(' ')
    },
  })
})
afterEach(() => {
  vi.useRealTimers()
  cleanup()
  queryClient.clear()
  localStorage.clear()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))
const confirm = async (password: string, button = 'Confirm') => {
  fireEvent.change(await screen.findByLabelText('Wallet password'), { target: { value: password } })
  await press(button)
}
const open = () =>
  render(<ZcashShieldedSheet account={ACCOUNT} onClose={() => undefined} />, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  })

async function review(amount: string) {
  open()
  // The button stays shut until the summary is in and the scan is over.
  await vi.waitFor(() =>
    expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Send shielded ZEC' }).disabled).toBe(false),
  )
  await press('Send shielded ZEC')
  fireEvent.change(screen.getByLabelText('To'), { target: { value: ' u1mira ' } })
  fireEvent.change(screen.getByLabelText('Amount in ZEC'), { target: { value: amount } })
}
const link = () =>
  localStorage.setItem('zelvar-zcash-native-accounts', JSON.stringify({ [ACCOUNT.id]: ENGINE_ID }))

test('an account is set up with the phrase, and its balance told to the other screens', async () => {
  const { of } = phone()
  open()
  await press('Set up shielded Zcash')
  await confirm('wrong')
  await screen.findByText('That password doesn’t open this wallet.')
  // A wrong password must not reach the engine.
  expect(of('addAccount')).toEqual([])
  await confirm('right')
  await screen.findByText('2.5')
  expect(of('addAccount')).toEqual([{ mnemonic: PHRASE, hdIndex: 2, birthday: 0 }])
  // The app's own query client, not the one around the sheet: other screens read from there.
  await vi.waitFor(() =>
    expect(queryClient.getQueryData(['zcash-shielded', ACCOUNT.id])).toMatchObject({
      zat: '250000000',
      height: 3_500_000,
    }),
  )
})

test('a payment that got no answer may have arrived, and is offered again instead of built again', async () => {
  link()
  const { of } = phone({
    send: ({ mnemonic }) => {
      // The error's text holds the phrase, which gives the last check something to find.
      throw new Error(`Bridge broke in send(${JSON.stringify({ mnemonic })})`)
    },
  })
  await review('1,5')
  await press('Review')
  await confirmReview('Send 1.5 ZEC')
  await confirm('right', 'Send 1.5 ZEC')
  await screen.findByText('It may have gone through')
  // Only the date is faked, 20 seconds ahead and so past the 15 between offers; real timers keep
  // the polling going.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 20_000 })
  await vi.waitFor(() => expect(of('rebroadcast')).toHaveLength(1), 10_000)
  // Time for the engine's "ok" to reach the screen, were it wrongly taken for an arrival.
  await pause(50)
  // The engine may never have got it: then there was nothing to offer.
  expect(screen.getByText('It may have gone through')).toBeTruthy()
  // Proposed once, with the spaces cut from the recipient and "1,5" read as 150,000,000 zats.
  expect(of('propose')).toEqual([{ account: ENGINE_ID, to: 'u1mira', zats: '150000000' }])
  expect(of('send')).toHaveLength(1)
  // Neither on the screen nor in a log.
  expect(
    document.body.textContent +
      JSON.stringify(logged, (_, value) => (value instanceof Error ? String(value) : value)),
  ).not.toContain('sausage')
})

test('an equal payment takes a tick when the phone ended the page while the first was made', async () => {
  link()
  const { of } = phone({ send: () => new Promise(() => undefined) })
  await review('1.5')
  await press('Review')
  await confirmReview('Send 1.5 ZEC')
  await confirm('right', 'Send 1.5 ZEC')
  await vi.waitFor(() => expect(of('send')).toHaveLength(1))
  cleanup()
  const [kept] = await readPayments()
  // The list lies open on the device.
  expect(kept).toMatchObject({ network: 'zcash', to: '', amount: null })

  // The engine answers again. The earlier payment is known only from storage, whose open list
  // names neither recipient nor sum.
  phone()
  await review('1.5')
  await press('Review')
  const another = await screen.findByLabelText<HTMLInputElement>('This is another payment of 1.5 ZEC.')
  expect(screen.getByText(/^You sent 1.5 ZEC there at .*, and it may still arrive$/)).toBeTruthy()
  expect(another.checked).toBe(false)
  cleanup()
  await review('0.2')
  await press('Review')
  await screen.findByRole('button', { name: 'Send 0.2 ZEC' })
  expect(screen.queryByText(/may still arrive/)).toBeNull()
})

test.each([
  [10_000, 'Send 2.4999 ZEC'],
  // Many small coins make a dear payment.
  [35_000, 'Send 2.49965 ZEC'],
])('"Max" leaves a fee of %i', async (fee, button) => {
  link()
  phone({
    // Refuses whatever leaves no room for the fee: with 10,000, at most 249,990,000 of 250,000,000
    // zats pass, which is 2.4999 ZEC.
    propose: ({ zats }) =>
      Number(zats) + fee > 250_000_000 ? { ok: false, error: 'Too much' } : { ok: true, proposal: {}, fee },
  })
  await review('1')
  await press('Max')
  await press('Review')
  expect(await screen.findByRole('button', { name: button })).toBeTruthy()
})

test.each([
  [{ error: `bad seed "${PHRASE}"` }, 'The engine couldn’t send it.'],
  [{ code: 'stale' }, 'The network has moved on since the review.'],
  [{ error: 'Note commitment tree is locked' }, 'Note commitment tree is locked'],
])('after %j nothing was sent, and the screen says why', async (reply, why) => {
  link()
  phone({ send: () => ({ ok: false, ...reply }) })
  await review('0.1')
  await press('Review')
  await confirmReview('Send 0.1 ZEC')
  await confirm('right', 'Send 0.1 ZEC')
  await screen.findByText('Nothing was sent')
  // The first reply's text holds the phrase and must give way to a general sentence; the third's
  // is shown as it came.
  expect(document.body.textContent).toContain(why)
  expect(document.body.textContent).not.toContain('sausage')
})

test('an engine that never answers leaves a payment that may have gone through', async () => {
  phone({ send: () => new Promise(() => undefined) })
  // Faked before the send, or its time limit would run on the real clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const sending = zcashNative.send({}, PHRASE, 2)
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  vi.useRealTimers()
  expect(await sending).toMatchObject({ ok: false, answered: false })
})

test('an engine that forgot the account leads back to its set-up', async () => {
  link()
  // The stored link is there, yet the engine doesn't know the account: the sheet must offer the
  // set-up, not an empty balance.
  phone({ summary: () => ({ ok: false, code: 'unknown_account' }) })
  open()
  expect(await screen.findByRole('button', { name: 'Set up shielded Zcash' })).toBeTruthy()
})
