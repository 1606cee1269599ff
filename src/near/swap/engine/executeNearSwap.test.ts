import { expect, onTestFinished, test, vi } from 'vitest'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { FEE_RECIPIENT_NEAR, feeOf } from '#core/chains/fees.ts'
import { NEAR_USDC, NEAR_USDT, WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import type { NearSigner } from '#near/sendNearCall.ts'
import { MOTH, onNear, OWL, yocto } from '#near/testing/onNear.ts'
import { Panic } from '#world/coins/journal.ts'

import { executeNearSwap } from './executeNearSwap.ts'
import type { NearSwapOutcome } from './nearSwapOrder.ts'
import { quoteNearSwap } from './quoteNearSwap.ts'

const GAS = yocto('0.02')
const SOME_OWL = 10n ** 23n

async function swapping(from: string, to: string, amountRaw: bigint, nearHeld?: string) {
  const on = await onNear(nearHeld)
  on.defi.near.tokens.get(from)?.mint(on.me, amountRaw)
  const quote = await quoteNearSwap({ from, to, amountRaw, slippageBps: 100 })
  if (!quote) throw new Error('No route')
  const order = { route: quote.route, fee: quote.fee, fromNative: from === 'near', toNative: to === 'near' }
  const run = (more?: Partial<NearSigner>) => executeNearSwap({ ...on.signer, ...more }, order)
  const feeTaken = () => on.held(quote.fee.token === 'native' ? 'near' : quote.fee.token, FEE_RECIPIENT_NEAR)
  const breaks = (method: string) =>
    on.defi.near.deploy(WRAP_NEAR, {
      calls: {
        [method]: () => {
          throw new Panic('Contract paused')
        },
      },
    })
  return { ...on, quote, run, feeTaken, breaks }
}

const said = (outcome: NearSwapOutcome | undefined) =>
  outcome?.is === 'done'
    ? `done: ${outcome.note}`
    : `${outcome?.is}: ${outcome?.is === 'partial' ? `${outcome.leaves} ` : ''}${humanizeError(outcome?.error)}`

test.each([
  ['near', NEAR_USDT, yocto('5')],
  [NEAR_USDC, 'near', 10_000_000n],
  ['near', OWL, yocto('3')],
  [OWL, NEAR_USDC, SOME_OWL],
  [OWL, MOTH, SOME_OWL],
])('%s becomes what was quoted of %s, once, and the fee is paid', async (from, to, amountRaw) => {
  const { held, quote, run, feeTaken } = await swapping(from, to, amountRaw)
  const [hadIn, hadOut] = [held(from), held(to)]
  const [first, second] = await Promise.all([run(), run()])
  expect(said(first)).toBe('done: undefined')
  expect(second).toBe(first)
  expect(feeTaken()).toBe(feeOf(quote.fee.basisRaw))
  const spentBeyond = hadIn - held(from) - amountRaw
  const gotLess = quote.outRaw - (held(to) - hadOut)
  expect(spentBeyond >= 0n && spentBeyond <= (from === 'near' ? GAS : 0n)).toBe(true)
  expect(gotLess >= 0n && gotLess <= (to === 'near' ? GAS : 0n)).toBe(true)
  expect(held(WRAP_NEAR)).toBe(0n)
})

test('without NEAR for the prepaid gas nothing is sent', async () => {
  const { run, held } = await swapping(NEAR_USDC, NEAR_USDT, 10_000_000n, '0.15')
  expect(said(await run())).toMatch(/^unsent: This needs about 0.187 NEAR free.*about 0.181 NEAR/)
  expect(held('near')).toBe(yocto('0.15'))
})

test('a price that ran away ends with the NEAR unwrapped again, and no fee', async () => {
  const { run, world, held, feeTaken } = await swapping('near', NEAR_USDC, yocto('5'))
  world.price('NEAR', 1.9)
  expect(said(await run())).toMatch(
    /^reverted: The price moved.*unwrapped back.*token registration went through/,
  )
  expect([held(WRAP_NEAR), held(NEAR_USDC), feeTaken()]).toEqual([0n, 0n, 0n])
  expect(held('near')).toBeGreaterThan(yocto('20') - GAS)
})

test('a taxed token that comes back less its tax was refunded, not partly swapped', async () => {
  const { run, defi, feeTaken } = await swapping(OWL, 'near', SOME_OWL)
  defi.movePrice(OWL, 0.5)
  expect(said(await run())).toContain('the exchange returned your tokens')
  expect(feeTaken()).toBe(0n)
})

test('when unwrapping back fails the NEAR is wNEAR, and going on swaps it without a second wrap', async () => {
  const { run, world, held, breaks, quote } = await swapping('near', NEAR_USDC, yocto('5'))
  world.price('NEAR', 1.9)
  breaks('near_withdraw')
  const stopped = await run()
  expect(said(stopped)).toMatch(/^partial: The price moved.*your NEAR is now wNEAR/)
  expect(held(WRAP_NEAR)).toBe(quote.route.amountIn)
  world.price('NEAR', 2)
  if (stopped.is === 'partial') await Promise.all([stopped.resume(), stopped.resume()])
  expect([held(WRAP_NEAR), held(NEAR_USDC)]).toEqual([0n, quote.outRaw])
})

test.each([
  [
    'near_deposit',
    'near',
    NEAR_USDC,
    /^partial: Registration went through, but.*“Contract paused” Nothing else/,
  ],
  [
    'ft_transfer_call',
    'near',
    NEAR_USDC,
    /^reverted: The swap was refused: the exchange stopped it.*unwrapped back/,
  ],
  ['near_withdraw', NEAR_USDC, 'near', /^done: Swapped. The NEAR is on Home as wNEAR/],
])('a failing %s says where the money is', async (method, from, to, sentence) => {
  const { run, breaks, feeTaken } = await swapping(from, to, from === 'near' ? yocto('5') : 10_000_000n)
  breaks(method)
  expect(said(await run())).toMatch(sentence)
  expect(feeTaken()).toBe(0n)
})

test('a partial fill unwraps the rest and pays the fee on what was used', async () => {
  const { run, defi, held, quote, feeTaken } = await swapping('near', OWL, yocto('10'))
  defi.dcl.mostInput = (quote.route.amountIn * 995n) / 1000n
  expect(said(await run())).toContain('the rest was unwrapped back to NEAR')
  expect([held(WRAP_NEAR), feeTaken()]).toEqual([0n, feeOf(yocto('9.95'))])
})

test('after a swap that may have landed nothing more is signed, and a later look finds it', async () => {
  const { run, world, held, quote, signer, me, defi } = await swapping('near', NEAR_USDC, yocto('5'))
  defi.near.tokens.get(NEAR_USDC)?.mint(me, 0n)
  let signed = 0
  const options = {
    keyring: {
      ...signer.keyring,
      nearPqPublicKey: (id: string) => signer.keyring.nearPqPublicKey(id),
      signNearTx: async (id: string, bytes: string) => {
        if (++signed === 2) await world.mining('near', false)
        return signer.keyring.signNearTx(id, bytes)
      },
    },
  }
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  const outcome = await run({
    ...options,
    onProgress: ({ step }) => {
      if (signed === 2 && step === 'waiting') vi.setSystemTime(Date.now() + 180_000)
    },
  })
  expect(said(outcome)).toMatch(/^unsure: Wrapping your NEAR went through.*may still go through.*now wNEAR/)
  await world.mining('near', true)
  expect(said(outcome.is === 'unsure' ? await outcome.checkStatus() : undefined)).toBe('done: undefined')
  expect([signed, held(NEAR_USDC)]).toEqual([2, quote.outRaw])
})
