/*
 * Covers both routes of `proveOnDevice`: a real proof on the calling thread where no `Worker`
 * global exists, and a stubbed worker that fails after it has been given its job.
 */
import { afterEach, expect, test, vi } from 'vitest'

import { randomUpdate } from '#core/privacy/stark/testing/randomUpdate.ts'

import { proveOnDevice } from './proveOnDevice.ts'

// Without this the stubbed `Worker` would outlive its test.
afterEach(() => vi.unstubAllGlobals())

test('where there are no workers, the page proves by itself', async () => {
  const said: string[] = []
  const proof = await proveOnDevice(randomUpdate(0), (doing) => said.push(doing))
  expect(proof).toHaveLength(230_432)
  expect(said).toEqual(['Proving on this device… (this one takes a few seconds)'])
})

test('a prover that dies says so, and got no more than it needs', async () => {
  const messages: unknown[] = []
  const terminate = vi.fn<() => void>()
  class DyingWorker extends EventTarget {
    terminate = terminate
    postMessage(message: unknown) {
      messages.push(message)
      // The error comes in a microtask, so `postMessage` has already returned when the listeners
      // hear of it.
      queueMicrotask(() => this.dispatchEvent(new Event('error')))
    }
  }
  vi.stubGlobal('Worker', DyingWorker)
  const update = randomUpdate(0)
  // `newBalance` is an extra field on purpose: the posted message must equal `update` without it.
  await expect(proveOnDevice({ ...update, newBalance: 5n } as never)).rejects.toMatchObject({
    name: 'UserError',
    message: 'The prover stopped unexpectedly.',
  })
  expect(messages).toEqual([update])
  expect(terminate).toHaveBeenCalledOnce()
})
