import 'fake-indexeddb/auto'

import { expect, onTestFinished, test, vi } from 'vitest'

import { DELEGATED } from '#chains/testing/delegated.ts'
import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { someone, testWallet } from '#chains/testing/testWallet.ts'

import { waitToDip } from './monadKeeps.ts'
import { sendCall } from './sendCall.ts'

const net = await listeningWorld()
const ONE = 10n ** 18n

test.each([
  ['that runs code sends nothing that is to stay', '15', 6n * ONE, DELEGATED, /keep 10 MON/],
  ['that runs code sends what is beyond', '15', 4n * ONE, DELEGATED, /^done$/],
  ['that is plain can be emptied', '5', 4n * ONE, undefined, /^done$/],
])('on Monad an account %s', async (_, coins, value, code, ending) => {
  const { chain, address, account, keyring } = await testWallet(net, { network: 'monad', coins })
  if (code) await (await net.world.evm('monad')).ask('anvil_setCode', [address, code])
  const outcome = await sendCall({ chain, account, keyring, call: { to: someone(), value } })
  expect('error' in outcome ? String(outcome.error) : outcome.is).toMatch(ending)
})

test.each([
  ['that leaves little waits', '5', ONE, true],
  ['that leaves enough goes at once', '50', ONE, false],
  ['that moves no coins goes at once', '5', 0n, false],
])('right after a transaction that nobody waits for, a payment %s', async (_, coins, value, waits) => {
  const { chain, address, account, keyring } = await testWallet(net, { network: 'monad', coins })
  const now = Date.now()
  vi.useFakeTimers({ toFake: ['Date'], now: now - 4000 })
  onTestFinished(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  })
  const mend = net.world.fault('monad', { on: 'eth_getTransactionReceipt', result: null, times: Infinity })
  const first = { chain, account, keyring, call: { to: someone() }, timeoutMs: 0 }
  expect((await sendCall(first).finally(mend)).is).toBe('unsure')
  vi.setSystemTime(now)
  const pauses = vi.spyOn(globalThis, 'setTimeout')
  await waitToDip(chain, address, value)
  expect(pauses.mock.calls.some(([, ms]) => ms === 500)).toBe(waits)
})
