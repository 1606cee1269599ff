/*
 * Follows a price watch from the form to the push that comes back. The builders turn typed figures
 * into a request, createWatch sends it and remembers locally what it armed, and decodeProposeLink
 * lets a push propose only what matches a remembered watch, until deleteWatch forgets it. The
 * watch service is a simulated world behind a stubbed fetch; storage and the phone bridge are
 * fakes that the tests install for themselves. The last tests check how opened links and shared
 * text are read before they reach a screen.
 */
import { expect, onTestFinished, test, vi } from 'vitest'

import { createWorld } from '#world/world.ts'
import type { Panels } from '#app/navigation/usePanels.ts'
import { useProposalRequest } from '#app/session/proposalRequest.ts'
import { parseDeepLink } from '#orders/intake/deepLinks.ts'
import { runNativeIntake } from '#orders/intake/runNativeIntake.ts'
import { classifySharedText } from '#orders/intake/shareIn.ts'
import { fakeLocalStorage, fakePhone } from '#orders/testing/fakePhone.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { tokenAddress } from '#world/evm/tokens.ts'

import { decodeProposeLink, isTokenArmed, rememberArmedWatch } from './armedWatches.ts'
import { enablePushAlerts, endAlerts, pushEnabled } from './pushAlerts.ts'
import { buyWatch, copyWatch, curveExitWatch, radarWatch, sellWatch } from './watchRequests.ts'
import { createWatch, deleteWatch, listWatches, registerNativePushToken } from './watchService.ts'

const EMBER = 'EfmWwPskMCtNdt9GwtqZTnxFgJMRgndmEB9u74g7pump'
/**
 * Twenty times "aB" makes the 40 hex digits of an EVM address, so it passes as an address though
 * no token is known there.
 */
const EVM = `0x${'aB'.repeat(20)}`
/**
 * A radar form with only the sum to buy filled in. Tests spread it and override one figure each,
 * so a result shows the effect of that figure alone.
 */
const RADAR = { jump: '', minMcap: '', minMon: '', progress: '', buy: '0.1' }
const payloadOf = (action: unknown) => Buffer.from(JSON.stringify(action)).toString('base64url')

/**
 * Call it first in a test: the stubbed fetch and the fresh storage must be in place before a watch
 * is created. The world is closed when the test finishes, whether it passed or not.
 */
async function watchWorld() {
  const world = await createWorld({ with: ['watch'] })
  onTestFinished(() => world.close())
  vi.stubGlobal('fetch', world.fetch)
  return { world, stored: fakeLocalStorage() }
}

// A symbol matches in any letter case and with spaces around it, but an amount is compared as
// text, so "5.0" is not "5". Fields that the armed watch does not have, such as "to", are dropped,
// and its own ones win: a link that asks to pay in WBTC comes out with SOL.
test.each([
  [
    { tool: 'sell', token: 'abc ', amount: '5' },
    { tool: 'sell', token: 'abc', amount: '5' },
  ],
  [
    { tool: 'sell', token: 'ABC', amount: '5', chain: 'base', to: EVM },
    { tool: 'sell', token: 'ABC', amount: '5' },
  ],
  [{ tool: 'sell', token: 'ABC', amount: '5.0' }, null],
  [{ tool: 'sell', token: 'XYZ', amount: '5' }, null],
  [{ tool: 'send', token: 'ABC', amount: '5' }, null],
  [
    { tool: 'buy_by_address', token: EMBER, amount: '0.1', chain: 'Solana', pay: 'WBTC' },
    { tool: 'buy_by_address', token: EMBER, amount: '0.1', chain: 'solana', pay: 'SOL' },
  ],
  [{ tool: 'buy_by_address', token: EMBER, amount: '0.1' }, null],
  [null, null],
])('the link %j proposes %j', (action, accepted) => {
  fakeLocalStorage()
  rememberArmedWatch('1', { tool: 'sell', token: 'ABC', amount: '5' })
  // This watch was armed without an address, so the link may name the coin, but it must name the
  // chain too.
  rememberArmedWatch('2', { tool: 'buy_by_address', amount: '0.1', chain: 'solana', pay: 'SOL' })
  expect(decodeProposeLink(payloadOf(action))).toEqual(accepted)
  // The % has no place in base64url. A damaged payload has to give null here, not an exception.
  expect(decodeProposeLink(`${payloadOf(action)}%`)).toBeNull()
})

test('a radar’s push is accepted until its watch is really deleted', async () => {
  const { world } = await watchWorld()
  await registerNativePushToken('token')
  await createWatch(radarWatch('solana', 'momentum', RADAR))
  world.price('EMBER', 1)
  await world.advance(1)
  // Takes what stands between the first = of the link and a second one, so the payload itself must
  // contain none.
  const payload = world.feature('watch').pushes[0]?.url.split('=')[1] ?? ''
  const { id, isTriggered } = (await listWatches())[0] ?? { id: '', isTriggered: false }
  // The service still has the watch after a failed deletion and may push again, so what was armed
  // must stay remembered. The fault is used up by this call: the second deletion below succeeds.
  world.fault('watch', { on: 'delete', status: 503 })
  await expect(deleteWatch(id)).rejects.toThrow('wasn’t removed')
  expect([isTriggered, decodeProposeLink(payload)]).toEqual([
    true,
    { tool: 'buy_by_address', token: EMBER, amount: '0.1', chain: 'solana', pay: 'SOL' },
  ])
  // A radar names no coin in advance, so the coin it happened to find does not count as armed,
  // even while its push is accepted.
  expect(isTokenArmed({ tool: 'buy_by_address', token: EMBER })).toBe(false)
  await deleteWatch(id)
  expect([await listWatches(), decodeProposeLink(payload)]).toEqual([[], null])
})

test('a take-profit’s push names the armed token by its address, not by a symbol that others may have', async () => {
  await watchWorld()
  const held = { chainId: 'monad', address: tokenAddress('monad', 'WMON'), symbol: 'WMON', decimals: 18 }
  await createWatch(sellWatch(held as PortfolioToken, { target: '9', amount: '5' }))
  // The link gives another address under the same symbol. The remembered address has to replace
  // it, or the sale could be for a different token.
  const link = payloadOf({ tool: 'sell', token: 'WMON', chain: 'monad', amount: '5', address: EVM })
  expect(decodeProposeLink(link)).toMatchObject({ address: held.address })
  expect(isTokenArmed({ tool: 'sell', token: 'WMON' })).toBe(true)
})

test('a watch that the service refuses says why, and arms nothing', async () => {
  const { stored } = await watchWorld()
  // The address is well formed, so buyWatch lets it through and the refusal comes from the
  // service.
  await expect(createWatch(buyWatch(EVM, 'USDC', { target: '1', amount: '5' }))).rejects.toMatchObject({
    name: 'ServiceRefusal',
    message: 'No price is known for this token',
  })
  expect(stored.has('zelvar-armed-watches')).toBe(false)
})

test('a watch whose answer was lost is there, and its push is accepted until it is deleted', async () => {
  const { world } = await watchWorld()
  const held = { chainId: 'monad', address: tokenAddress('monad', 'WMON'), symbol: 'WMON', decimals: 18 }
  const link = payloadOf({ tool: 'sell', token: 'WMON', chain: 'monad', amount: '5' })
  // The service keeps the watch but its answer never arrives. The app can't tell this from a watch
  // that was not made, so it must go on accepting the push; only a clear refusal arms nothing.
  world.fault('watch', { on: 'create', acceptThenDrop: true })
  await expect(
    createWatch(sellWatch(held as PortfolioToken, { target: '9', amount: '5' })),
  ).rejects.toBeInstanceOf(Error)
  expect(decodeProposeLink(link)).toMatchObject({ tool: 'sell', amount: '5' })
  // createWatch threw and returned no id, so the ids have to come from the service's list.
  for (const { id } of await listWatches()) await deleteWatch(id)
  expect(decodeProposeLink(link)).toBeNull()
})

test('a removed wallet leaves no alert at the service, and its device gets no push', async () => {
  const { world, stored } = await watchWorld()
  for (const price of ['8', '9'])
    await createWatch(buyWatch(tokenAddress('monad', 'WMON'), 'USDC', { target: price, amount: '5' }))
  const { asked } = fakePhone({})
  world.fault('watch', { on: 'delete', status: 503 })
  // This is not awaited and the storage is emptied right after it, so the client id is passed in.
  // The removal must survive a failed deletion, and must not write anything back to the storage.
  endAlerts(stored.get('zelvar-client-id') ?? '')
  stored.clear()
  await expect.poll(() => world.feature('watch').watches()).toEqual([])
  expect([stored.size, asked]).toEqual([0, [['unregister', {}]]])
})

test('figures out of range are sent at their bounds', () => {
  // The same text goes into both fields, and the mode decides which one is read.
  const exit = (mode: 'multiple' | 'progress', text: string) =>
    curveExitWatch({ address: EVM, symbol: '' }, { mode, multiple: text, progress: text, amount: '' })
  // Percentages become fractions before the bounds apply: a progress of 100 becomes 1 and is
  // lowered to 0.999, while 5 becomes 0.05 and is raised to 0.1. A minMon of 0 is not raised to
  // the lower bound of 0.1 as 0.05 is, but becomes 5.
  expect([
    exit('multiple', '1'),
    exit('progress', '100'),
    exit('progress', '5'),
    radarWatch('solana', 'momentum', { ...RADAR, jump: '2' }),
    radarWatch('monad', 'graduating', { ...RADAR, progress: '120' }),
    radarWatch('monad', 'momentum', { ...RADAR, minMon: '0' }),
    radarWatch('monad', 'momentum', { ...RADAR, minMon: '0.05' }),
  ]).toMatchObject([
    { target: 1.01 },
    { target: 0.999 },
    { target: 0.1 },
    { minJump: 0.05 },
    { minProgress: 0.99 },
    { minMon: 5 },
    { minMon: 0.1 },
  ])
  expect(() => copyWatch('solana', { wallet: EVM, least: '', buy: '1' })).toThrow('isn’t a Solana address')
  expect(() => buyWatch('PEPE', 'USDC', { target: '1', amount: '5' })).toThrow('contract address')
  // As after "half" of a coin, which names no sum.
  expect(() => radarWatch('monad', 'momentum', { ...RADAR, buy: '' })).toThrow('Enter an amount above 0.')
})

test('on Android alerts count as on only when they are allowed and the service has the token', async () => {
  const { world } = await watchWorld()
  let receive = 'denied'
  const { asked, tell } = fakePhone({
    checkPermissions: () => ({ receive }),
    // Grants the permission and reports it in one expression, so later checks see it as granted
    // too.
    requestPermissions: () => ({ receive: (receive = 'granted') }),
    // The token arrives as an event, not as the result of register, so enabling has to listen for
    // it.
    register: () => tell('registration', { value: 'token' }),
  })
  await expect(enablePushAlerts()).rejects.toThrow('in Android settings')
  // After a denial only the check reaches the phone: neither the permission request nor the
  // registration follows.
  expect(asked).toHaveLength(1)
  receive = 'prompt'
  world.fault('watch', { status: 500 })
  await expect(enablePushAlerts()).rejects.toThrow('Alert registration failed (500)')
  // The permission is granted by now, but the service has no token and could send nothing, so
  // alerts still count as off.
  expect(await pushEnabled()).toBe(false)
  await enablePushAlerts()
  expect(await pushEnabled()).toBe(true)
})

test('the Android app takes its launch link once, and taps and shared addresses while it runs', async () => {
  fakeLocalStorage()
  const { tell } = fakePhone({ getLaunchUrl: () => ({ url: 'zelvar://wc?uri=wc%3Aabc' }) })
  const open = vi.fn<Panels['open']>()
  const host = { panels: { open } as unknown as Panels }
  const stopFirst = runNativeIntake(host)
  await vi.waitUntil(() => open.mock.calls.length)
  // The second run gets the same launch link from the phone. The expected calls hold "connect"
  // just once, so it must not be opened again.
  stopFirst()
  onTestFinished(runNativeIntake(host))
  const action = { tool: 'sell', token: 'ABC' }
  // Without this the tapped push would match no armed watch and its proposal would be refused.
  rememberArmedWatch('1', action)
  tell('pushNotificationActionPerformed', { notification: { data: { propose: payloadOf(action) } } })
  tell('text', { text: `Look at ${EMBER}!` })
  await expect
    .poll(() => open.mock.calls)
    .toEqual([
      ['connect', { initialUri: 'wc:abc' }],
      ['buyca', { initialAddress: EMBER }],
    ])
  expect(useProposalRequest.getState().request).toEqual({ action, origin: 'push' })
})

// Spaces around a link are trimmed and its parameters are percent-decoded. Where a link carries
// both, the wallet connection wins over the proposal.
test.each([
  [' wc:abc@2?key=1 ', { kind: 'walletconnect', uri: 'wc:abc@2?key=1' }],
  ['https://wallet.example/?propose=e30&wc=wc%3Aabc', { kind: 'walletconnect', uri: 'wc:abc' }],
  ['zelvar://open?propose=e30', { kind: 'propose', payload: 'e30' }],
  ['no link', null],
])('the opened link %s', (link, read) => {
  expect(parseDeepLink(link)).toEqual(read)
})

// A web address wins over a token address, even one that stands before it, and the punctuation
// around either is left out. With the added x the last text has 45 characters, one more than a
// Solana address can have, so no part of it is taken for one.
test.each([
  [`${EVM} at "https://a.example/x?y=1"`, { kind: 'url', url: 'https://a.example/x?y=1' }],
  [`CA: ${EVM}.`, { kind: 'evm', address: EVM }],
  [`${EMBER}x`, { kind: 'text', text: `${EMBER}x` }],
])('the shared text %s', (text, read) => {
  expect(classifySharedText(text)).toEqual(read)
})
