/*
 * Tests when a portfolio is read again: by hand, by the clock, when the page or the connection
 * comes back, when a network is switched on and by a pull. `open` loads the portfolio of `anna`
 * once and then records each fetch that starts, and `pass` moves the fake clock. In most tests all
 * networks are off, so a load asks nobody and only the number and the time of the reads count.
 * Settings and clock are put back after each test.
 */
import { focusManager, onlineManager, QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, fireEvent, render, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'

import { holdModal } from '#app/session/modalHolds.ts'
import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { CHAINS } from '#core/chains/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useActivity } from './activity/useActivity.ts'
import { PullToRefresh } from './PullToRefresh.tsx'
import { useOtherPortfolios } from './useOtherPortfolios.ts'
import { portfolioQuery, usePortfolio } from './usePortfolio.ts'
import { usePortfolioRefresh } from './usePortfolioRefresh.ts'
import { useWatchForMoney } from './useWatchForMoney.ts'

const SECOND = 1000

beforeEach(() => {
  vi.useFakeTimers({ now: Date.now() + 60 * SECOND })
  // Nobody is asked: a load ends at once.
  const chainEnabled = Object.fromEntries(CHAINS.map(({ id }) => [id, false]))
  useSettingsStore.setState({ privacyMode: true, chainEnabled })
})
afterEach(() => {
  // Comes before the real timers return, so that hooks clear their timers on the same fake clock
  // that set them.
  cleanup()
  vi.useRealTimers()
  useSettingsStore.setState(DEFAULT_SETTINGS)
})

/**
 * The accounts share one EVM address and differ in `id` and `solanaAddress`, which are the same
 * word, so a recorded key ends in a readable name.
 */
const [anna, ben, cleo] = ['anna', 'ben', 'cleo'].map(
  (id) =>
    ({ id, evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F', solanaAddress: id }) as WalletAccount,
) as [WalletAccount, WalletAccount, WalletAccount]

/** The home screen of `anna`, and what was fetched since it opened. */
async function open() {
  const client = new QueryClient()
  await client.fetchQuery(portfolioQuery(anna))
  const fetched: unknown[] = []
  // Subscribed after the first load, which therefore isn't in `fetched`. The action "fetch" marks
  // the start of a read, whether or not it succeeds later.
  client.getQueryCache().subscribe((event) => {
    if (event.type === 'updated' && event.action.type === 'fetch') fetched.push(event.query.queryKey.at(-1))
  })
  const { result } = renderHook(() => usePortfolioRefresh(anna), { wrapper: withClient(client) })
  return { client, fetched, hook: result, refresh: () => act(() => result.current.refresh()) }
}

/**
 * Hooks that are rendered separately share one cache when they get the same client.
 */
function withClient(client: QueryClient) {
  return ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={client}>{children}</QueryClientProvider>
  )
}

/**
 * The async form lets promises settle between the timers, and `act` applies the state changes that
 * follow.
 */
const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * SECOND))

test.each([
  ['public nodes are spared for 20 seconds', {}, 20],
  ['a node of one’s own for 5', { monad: 'https://my.node' }, 5],
])('%s after a refresh', async (_, rpcOverrides, seconds) => {
  useSettingsStore.setState({ rpcOverrides })
  const { hook, refresh, fetched } = await open()
  expect(hook.current.cooling).toBe(false)
  expect(await refresh()).toBe(true)
  await pass(seconds - 1)
  // One second before the end of the pause a refresh is refused with false and fetches nothing.
  expect([await refresh(), hook.current.cooling]).toEqual([false, true])
  await pass(1)
  // The order in the array matters: `cooling` is read before the refresh, which starts a new
  // pause.
  expect([hook.current.cooling, await refresh()]).toEqual([false, true])
  expect(fetched).toEqual(['anna', 'anna'])
})

test('who waits for the first money has it soon, and a page that is left open spares the services', async () => {
  const { client, fetched } = await open()
  const useHome = () => {
    usePortfolio(anna)
    useWatchForMoney(anna, { holds: 'no', isComing: false })
  }
  renderHook(useHome, { wrapper: withClient(client) })
  // Setting `length` to 0 empties the same array that the subscriber fills. A new array would stay
  // empty.
  const readIn = async (seconds: number) => {
    fetched.length = 0
    await pass(seconds)
    return fetched.length
  }
  // 4 reads in 120 seconds are one every 30 seconds. After half an hour the pace is down to one a
  // minute, and the `visibilitychange` event brings the quick one back.
  expect(await readIn(120)).toBe(4)
  await pass(30 * 60)
  expect(await readIn(120)).toBe(2)
  fireEvent(document, new Event('visibilitychange'))
  await pass(1)
  expect(await readIn(120)).toBe(4)
})

test('a hidden home reads nothing, and at once when it is seen again, unless it is as fresh as that', async () => {
  const { client, fetched } = await open()
  renderHook(() => usePortfolio(anna), { wrapper: withClient(client) })
  // The focus manager is shared by all tests. `undefined` hands the decision back to the page's
  // real visibility.
  onTestFinished(() => focusManager.setFocused(undefined))
  const see = async (isSeen: boolean) => {
    act(() => focusManager.setFocused(isSeen))
    await pass(1)
  }
  await see(false)
  fetched.length = 0
  await pass(300)
  expect(fetched).toEqual([])
  // The data is five minutes old by now, so being seen is enough to start a read. The next hiding
  // lasts only a second, and the data is still fresh enough to do without one.
  await see(true)
  expect(fetched).toEqual(['anna'])
  await see(false)
  await see(true)
  expect(fetched).toEqual(['anna'])
  // The regular reading goes on from there, with one more read within the minute.
  await pass(60)
  expect(fetched).toEqual(['anna', 'anna'])
})

test('a home behind a sheet that is at work rests, and reads on afterwards', async () => {
  const { client, fetched } = await open()
  renderHook(() => usePortfolio(anna), { wrapper: withClient(client) })
  await pass(61)
  // The hold lasts until `release` is called. Five minutes would otherwise bring several reads, as
  // the two in the 121 seconds after the release show.
  const release = holdModal()
  fetched.length = 0
  await pass(300)
  expect(fetched).toEqual([])
  release()
  await pass(121)
  expect(fetched).toEqual(['anna', 'anna'])
})

test('a home without a connection goes on reading, so that its sums get their age, and reads when it is back', async () => {
  const { client, fetched } = await open()
  renderHook(() => usePortfolio(anna), { wrapper: withClient(client) })
  // The online manager is shared too, so a failed test mustn't leave it offline for the next ones.
  onTestFinished(() => onlineManager.setOnline(true))
  await pass(1)
  fetched.length = 0
  act(() => onlineManager.setOnline(false))
  await pass(60)
  expect(fetched).toEqual(['anna'])
  act(() => onlineManager.setOnline(true))
  await pass(1)
  expect(fetched).toEqual(['anna', 'anna'])
})

test('a history that was never read is there without a connection', async () => {
  useSettingsStore.setState({ privacyMode: false })
  onTestFinished(() => onlineManager.setOnline(true))
  act(() => onlineManager.setOnline(false))
  // The client is new, so there is no earlier answer to show. With React Query's default the first
  // read would wait for the connection and `data` would stay undefined; here an empty list has to
  // come.
  const { result } = renderHook(() => useActivity(anna), { wrapper: withClient(new QueryClient()) })
  await pass(5)
  expect(result.current.data).toEqual([])
})

test('a refresh that still runs is not joined by another', async () => {
  const { client, hook, refresh } = await open()
  let answer = (_: number): void => undefined
  const history = {
    queryKey: ['activity', 'anna'],
    // `answer` always ends the latest run, so the test decides how long a refresh of this history
    // takes.
    queryFn: () => new Promise<number>((end) => (answer = end)),
  }
  const first = client.fetchQuery(history)
  // Works without a pause because `fetchQuery` calls `queryFn` at once.
  answer(1)
  await first
  const running = hook.current.refresh()
  // Longer than the 20 seconds of the pause, so the false below can only come from the refresh
  // that still runs.
  await pass(30)
  expect(await refresh()).toBe(false)
  answer(2)
  expect(await act(() => running)).toBe(true)
  // Accepted right after the end of the long one, so the pause isn't counted from there.
  const next = hook.current.refresh()
  // Lets the new run put its own resolver into `answer`. Without this the 3 would go to the
  // promise that has already ended.
  await pass(0)
  answer(3)
  expect(await act(() => next)).toBe(true)
})

test('a network that is switched on shows its money at once', async () => {
  // Any request gets the hex number 0x7, which comes out as the balance 7n. Only one network is
  // on, so one row is expected.
  vi.stubGlobal('fetch', async () => Response.json({ result: '0x7' }))
  const { client } = await open()
  act(() =>
    useSettingsStore.setState({
      chainEnabled: { ...useSettingsStore.getState().chainEnabled, hedera: true },
    }),
  )
  await pass(1)
  // Undone before the expectations, so that a failed one doesn't leave the stub to later tests.
  vi.unstubAllGlobals()
  const held = client.getQueryData(portfolioQuery(anna).queryKey)?.rows
  expect(held?.map(({ token, raw }) => [token.symbol, raw])).toEqual([['HBAR', 7n]])
})

test('the other accounts are read one after another while their list is open, and never otherwise', async () => {
  const { client, fetched } = await open()
  // `open` renders only the refresh hook, so in ten minutes not even `anna` is read again.
  await pass(600)
  expect(fetched).toEqual([])
  const accounts = [anna, ben, cleo]
  const list = renderHook(() => useOtherPortfolios(accounts), { wrapper: withClient(client) })
  const isRead = (account: WalletAccount) =>
    client.getQueryData(portfolioQuery(account).queryKey) !== undefined
  // Opening the list doesn't read the others in the same moment. A second later both are there.
  expect([isRead(ben), isRead(cleo)]).toEqual([false, false])
  await pass(1)
  expect([isRead(ben), isRead(cleo)]).toEqual([true, true])
  list.unmount()
  fetched.length = 0
  await pass(600)
  expect(fetched).toEqual([])
})

// The numbers are the scroll position at the first touch, the way of the finger and the expected
// refreshes. The way that is needed lies above 130 and at most at 140.
test.each([
  ['a short pull', 0, 130, 0],
  ['a long pull', 0, 140, 1],
  ['a pull in the middle of the page', 200, 300, 0],
])('%s refreshes or does not', async (_, scrolled, travel, times) => {
  const onRefresh = vi.fn<() => Promise<void>>(async () => undefined)
  const { getByText } = render(<PullToRefresh onRefresh={onRefresh}>money</PullToRefresh>)
  Object.defineProperty(window, 'scrollY', { value: scrolled, configurable: true })
  const touch = (clientY: number) => ({ touches: [{ clientY }] })
  fireEvent.touchStart(getByText('money'), touch(100))
  // The page is at its top before the finger moves. The third case still mustn't refresh, so the
  // position at the first touch decides, even for a way of 300.
  Object.defineProperty(window, 'scrollY', { value: 0, configurable: true })
  fireEvent.touchMove(getByText('money'), touch(100 + travel))
  // The async `act` waits for what the refresh sets off, and `void` drops the boolean of
  // `fireEvent`.
  await act(async () => void fireEvent.touchEnd(getByText('money'), { touches: [] }))
  expect(onRefresh).toHaveBeenCalledTimes(times)
})
