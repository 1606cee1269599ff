import 'fake-indexeddb/auto'

import { expect, onTestFinished, test, vi } from 'vitest'

import { EvmTxRevertedError } from '#chains/errors.ts'
import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { testWallet } from '#chains/testing/testWallet.ts'

import type { EvmOutcome } from './followCall.ts'
import { explainKept, noteBlock, waitToDip } from './monadKeeps.ts'

const net = await listeningWorld()
const ONE = 10n ** 18n

test.each([
  ['of an account that runs code', '5', ONE, true, /keep 10 MON/],
  ['that leaves enough', '50', ONE, true, /reverted/i],
  ['that moves no coins', '5', 0n, true, /reverted/i],
  ['of a plain account', '5', ONE, false, /reverted/i],
])('a failed call %s', async (_, coins, value, hasCode, reason) => {
  const result = `0xef0100${'12'.repeat(20)}`
  if (hasCode) onTestFinished(net.world.fault('monad', { on: 'eth_getCode', result, times: Infinity }))
  const { chain, address } = await testWallet(net, { network: 'monad', coins })
  const reverted = {
    is: 'reverted',
    hash: '0x1',
    error: new EvmTxRevertedError('0x1'),
  } as unknown as EvmOutcome
  expect(await explainKept(chain, address, value, reverted)).toMatchObject({
    is: 'reverted',
    error: { message: expect.stringMatching(reason) },
  })
})

test.each([
  ['that leaves little waits', '5', ONE, true],
  ['that leaves enough goes at once', '50', ONE, false],
  ['that moves no coins goes at once', '5', 0n, false],
])('right after another transaction, a payment %s', async (_, coins, value, waits) => {
  const { chain, address } = await testWallet(net, { network: 'monad', coins })
  const now = Date.now()
  vi.useFakeTimers({ toFake: ['Date'], now: now - 4000 })
  onTestFinished(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  })
  noteBlock(chain, address)
  vi.setSystemTime(now)
  const pauses = vi.spyOn(globalThis, 'setTimeout')
  await waitToDip(chain, address, value)
  expect(pauses.mock.calls.some(([, ms]) => ms === 500)).toBe(waits)
})
