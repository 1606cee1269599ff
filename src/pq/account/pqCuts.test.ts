/*
 * Breaks off payments and key changes at different points, with faults in the nodes, halted mining
 * and shifted clocks, and checks what the app says next and how much really arrived. An attempt
 * whose end isn't known comes back as "unsure", and the following one may then only report on the
 * earlier one without paying. Mining, faults and the clock outlast a single call, so their order
 * counts: tests put them back by hand where a later step needs an honest network, or leave it to a
 * hook at the end.
 */
import 'fake-indexeddb/auto'

import { parseEther, parseGwei, toHex } from 'viem'
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { activeChain } from '#chains/activeChain.ts'
import { lookAtPayment } from '#chains/lookAtPayment.ts'
import { readPayments } from '#chains/payments.ts'
import { latestNonceOf } from '#chains/evm/broadcastOutcome.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { firstNodeLies } from '#chains/testing/withLiar.ts'
import { ENTRY_POINT_ABI } from '#core/chains/evm/userOperation.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { followPqPayments } from '#pq/followPqPayments.ts'
import { pqWorld } from '#pq/testing/pqWorld.ts'
import { type Fault, FAULTS } from '#world/faults.ts'

import { loadPqAccount, type PqOwner } from './loadPqAccount.ts'
import { rotatePqHotKey } from './rotatePqHotKey.ts'
import { sendPqCalls } from './sendPqCalls.ts'
import type { PqOutcome, PqRequest } from './submitPqUserOp.ts'

const { owner, world } = pqWorld()
const ONE = parseEther('1')

/** An account that has been used, and a friend to pay. */
async function payer(at: 0 | 1 = 0) {
  const me = await owner(at)
  const friend = someone()
  const pay = (more: Partial<PqRequest> = {}) =>
    sendPqCalls({ ...me, calls: [{ to: friend, value: ONE, data: '0x' }], ...more })
  const arrived = () => readTokenBalance(activeChain('monad'), friend, 'native')
  // Creating the account is done with beforehand, so the operation that a test cuts off isn't the
  // one that creates it. The single wei goes to someone else, which leaves the friend at zero.
  if (!(await loadPqAccount(me)).deployed)
    await sendPqCalls({ ...me, calls: [{ to: someone(), value: 1n, data: '0x' }] })
  return { me, pay, arrived }
}

/**
 * A fault that names its own number of times keeps it, because it is spread after the default. The
 * function returned ends the fault.
 */
const nodes = (fault: Fault) => world().fault('monad', { times: 1000, ...fault })

/**
 * Both a payment and a change of keys fit this shape, so each cut can be tried on either.
 */
type Act = (more: Partial<PqRequest>) => Promise<PqOutcome>

interface Cut {
  at: string
  /** Whoever began it is gone, and never learns how it ended. */
  cut: (me: PqOwner, act: Act) => Promise<PqOutcome>
  /**
   * The tests also read from this whether the operation took effect: "unsent" means that it
   * didn't, anything else that it did.
   */
  ends: PqOutcome['is']
  /** What the next payment says, and the one after that if it has to be repeated. */
  next: readonly string[]
}

const CUTS: readonly Cut[] = [
  {
    at: 'before the main account signs',
    // The operation itself still gets signed. Only the transaction that would carry it is refused.
    cut: ({ account, keyring: { pqAccountInfo, signPqUserOp } }, act) => {
      const signEvmTransaction = () => Promise.reject(new Error('cut'))
      return act({ account, keyring: { pqAccountInfo, signPqUserOp, signEvmTransaction } })
    },
    ends: 'unsent',
    next: ['done'],
  },
  {
    at: 'when it has been sent',
    cut: async (_, act) => {
      // Stays undefined if the attempt never gets as far as waiting, hence the optional call
      // below.
      let end: (() => void) | undefined
      world().fault('monad', FAULTS.sentThenDropped)
      const outcome = await act({
        timeoutMs: 300,
        // The nodes turn busy only once the transaction is out, so sending isn't disturbed but its
        // end can't be seen. The step may be reported more than once, and `??=` keeps a second
        // fault from replacing the function that ends the first.
        onProgress: ({ step }) => step === 'waiting' && (end ??= nodes(FAULTS.busy)),
      })
      end?.()
      return outcome
    },
    ends: 'unsure',
    next: ['earlier-landed', 'done'],
  },
  {
    at: 'while it waits for a block',
    cut: async (_, act) => {
      // Without blocks the 300 ms run out while the transaction waits. The block that takes it
      // comes after the attempt has given up.
      await world().mining('monad', false)
      const outcome = await act({ timeoutMs: 300 })
      await world().mining('monad', true)
      await world().mine('monad')
      return outcome
    },
    ends: 'unsure',
    next: ['earlier-landed', 'done'],
  },
  {
    at: 'by a lock, under which it lands',
    // The attempt itself still learns that it is done, yet the next one reports it as
    // "earlier-landed" before anything new is paid.
    cut: (_, act) => act({ onProgress: ({ step }) => step === 'waiting' && void sessionHooks.lock.run(0) }),
    ends: 'done',
    next: ['earlier-landed', 'done'],
  },
]

/** Pays, and once more if nothing was sent. */
async function payUntilDone(pay: () => Promise<PqOutcome>): Promise<string[]> {
  // An unsent outcome is told by its error's code, any other by its state. An error without a code
  // becomes the text "undefined", which matches none of the expected lists.
  const said = (outcome: PqOutcome) =>
    outcome.is === 'unsent' ? String((outcome.error as { code?: string }).code) : outcome.is
  const first = said(await pay())
  // Tries at most twice, so a second answer other than "done" shows up in the list and fails the
  // test.
  return first === 'done' ? [first] : [first, said(await pay())]
}

describe.each(CUTS)('cut off $at', ({ cut, ends, next }) => {
  test('a change of keys locks nobody out', async () => {
    const { me, pay, arrived } = await payer()
    // The account may have changed keys in an earlier test, so the expected index is counted from
    // here: one more if the change landed, the same if not.
    const { hotIndex } = await loadPqAccount(me)
    expect(await cut(me, (more) => rotatePqHotKey({ ...me, ...more }))).toMatchObject({ is: ends })
    expect(await payUntilDone(pay)).toEqual(next)
    expect(await arrived()).toBe(ONE)
    const landed = ends !== 'unsent'
    expect(await loadPqAccount(me)).toMatchObject({ hotIndex: hotIndex + Number(landed) })
  })

  test('a payment is not repeated before the first is known', async () => {
    const { me, pay, arrived } = await payer()
    expect(await cut(me, pay)).toMatchObject({ is: ends })
    const landed = await arrived()
    // For a cut after sending, one has arrived here. The next attempt answers "earlier-landed" and
    // pays nothing, the one after it pays, and the total is two, not three.
    expect(landed).toBe(ends === 'unsent' ? 0n : ONE)
    expect(await payUntilDone(pay)).toEqual(next)
    expect(await arrived()).toBe(landed + ONE)
  })
})

describe('home', () => {
  /** A payment of one MON that the list has, and what home says of all that went to an address. */
  async function listed() {
    const { me } = await payer()
    // Started before any payment is made, and stopped by the function that it returns when the
    // test finishes.
    onTestFinished(followPqPayments())
    const pay = (to: Hex, more: Partial<PqRequest> = {}) => {
      // The amount is in whole MON, while the value of the call is the same sum in wei.
      const paid = { to, coin: { address: 'native', symbol: 'MON' }, amount: 1 }
      return sendPqCalls({ ...me, calls: [{ to, value: ONE, data: '0x' }], paid, ...more })
    }
    const looks = async (to: Hex) => {
      // Each test pays a fresh address, so payments of other tests drop out. The length of the
      // result counts too: ['done'] means that exactly one payment is listed.
      const payments = (await readPayments()).filter((one) => one.to === to)
      return Promise.all(payments.map(async (one) => (await lookAtPayment(one)).is))
    }
    return { pay, looks, to: someone() }
  }
  const mineAgain = async () => {
    await world().mining('monad', true)
    await world().mine('monad')
  }

  /** The nodes' clocks are an hour ahead. */
  const hurry = async () => {
    const engine = await world().evm('monad')
    const head = await engine.ask<{ timestamp: Hex }>('eth_getBlockByNumber', ['latest', false])
    // Only the time is changed. The block's number stays true, so reads at that block still work.
    const ahead = { ...head, timestamp: toHex(BigInt(head.timestamp) + 3600n) }
    return nodes({ on: 'eth_getBlockByNumber', result: ahead })
  }

  test.each([
    ['arrives', '0x', 'done'],
    ['fails inside a transaction that goes through', '0x60006000fd', 'reverted'],
  ])('follows a payment that a reload cut off, and that %s', async (_, code, state) => {
    const { pay, looks, to } = await listed()
    await world().mining('monad', false)
    expect((await pay(to, { timeoutMs: 300 })).is).toBe('unsure')
    expect(await looks(to)).toEqual(['pending'])
    // The recipient gets its code after the payment has been sent and before a block takes it, so
    // a failure can only happen in the block.
    await (await world().evm('monad')).ask('anvil_setCode', [to, code])
    await mineAgain()
    expect(await looks(to)).toEqual([state])
    // Its own screen has yet to say so.
    expect(await pay(someone())).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
  })

  test('knows how a payment ended that the account’s own screen told of first', async () => {
    const { pay, looks, to } = await listed()
    await world().mining('monad', false)
    await pay(to, { timeoutMs: 300 })
    await mineAgain()
    expect(await pay(someone())).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
    // Having been told of on one screen doesn't make the payment unknown to the list.
    expect(await looks(to)).toEqual(['done'])
  })

  test('learns of a payment’s end from its transaction where a node’s index of logs is behind', async () => {
    const { pay, looks, to } = await listed()
    await world().mining('monad', false)
    await pay(to, { timeoutMs: 300 })
    await mineAgain()
    // With no logs from any node, lookOn finds nothing listed and turns to the receipt of the
    // transaction hash that was stored with the operation.
    const end = nodes({ on: 'eth_getLogs', result: [] })
    expect(await looks(to).finally(end)).toEqual(['done'])
    expect(await pay(to)).toMatchObject({ error: { code: 'earlier-landed' } })
  })

  test('has one payment for one that was lost and for its repetition, and none for what it displaced', async () => {
    const { pay, looks, to } = await listed()
    // The argument of finally is evaluated as soon as pay has returned its promise, so the fault
    // is in place before anything after the first await in pay goes on. It is lifted when the
    // promise settles.
    const lose = (whom: Hex) =>
      pay(whom, { timeoutMs: 300 }).finally(nodes({ on: 'eth_sendRawTransaction', drop: true }))
    await lose(to)
    expect(await pay(to)).toMatchObject({ is: 'done' })
    expect(await looks(to)).toEqual(['done'])
    // The main account's lost transaction is offered again before the next one.
    const other = someone()
    await lose(other)
    expect(await pay(to)).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
    expect(await looks(other)).toEqual(['done'])
  })

  test('doesn’t call a payment unsent because the nodes’ clocks are ahead', async () => {
    const { pay, looks, to } = await listed()
    await world().mining('monad', false)
    await pay(to, { timeoutMs: 300 })
    // lookOn calls an operation expired only if the block's time and the device's clock are both
    // past its limit. Here just the nodes are ahead, so it stays open, which the list shows as
    // "pending".
    const end = await hurry()
    expect(await looks(to).finally(end)).toEqual(['pending'])
    await mineAgain()
    expect(await looks(to)).toEqual(['done'])
    expect(await pay(to)).toMatchObject({ error: { code: 'earlier-landed' } })
  })

  test('doesn’t call a payment unsent because one node has missed it', async () => {
    const { pay, looks, to } = await listed()
    await world().mining('monad', false)
    await pay(to, { timeoutMs: 300 })
    await mineAgain()
    // By the first node alone the payment would look expired: a nonce of 0 is never past the
    // operation's, and its block is an hour ahead. With the device's clock moved as well, the
    // second guard is gone too, so only the other nodes' answers can lead to "done".
    const ends = [
      await hurry(),
      firstNodeLies(activeChain('monad'), { abi: ENTRY_POINT_ABI, functionName: 'getNonce', say: () => 0n }),
    ]
    // Only Date is faked, so timeouts go on running.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
    onTestFinished(() => void vi.useRealTimers())
    expect(await looks(to)).toEqual(['done'])
    for (const end of ends) end()
    expect(await pay(to)).toMatchObject({ error: { code: 'earlier-landed' } })
  })

  test('doesn’t call a payment unsent that arrived at the second try, after the first had expired', async () => {
    const { pay, looks, to } = await listed()
    await world().mining('monad', false)
    await pay(to, { timeoutMs: 300 })
    const engine = await world().evm('monad')
    // Otherwise the waiting transaction would be taken by the next block.
    await engine.ask('anvil_dropAllTransactions', [])
    // The chain moves by 700 seconds and the device, below, by 700,000 ms. Both have to be past
    // the limit before the operation counts as expired.
    await engine.ask('evm_increaseTime', [700])
    await mineAgain()
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 700_000 })
    onTestFinished(() => void vi.useRealTimers())
    expect(await looks(to)).toEqual(['unsent'])
    expect(await pay(to)).toMatchObject({ is: 'done' })
    // Still a single entry: the second try took over the first one's place in the list, and its
    // state went from "unsent" to "done".
    expect(await looks(to)).toEqual(['done'])
  })
})

test('a payment that was lost on its way and the next, equal one are one payment', async () => {
  const { pay, arrived } = await payer()
  const end = nodes({ on: 'eth_sendRawTransaction', drop: true })
  const lost = await pay({ timeoutMs: 300 }).finally(end)
  // Besides failing the test, this narrows the type, so that checkStatus can be called below.
  if (lost.is !== 'unsure') throw new Error(`It ended as ${lost.is}`)
  expect(await arrived()).toBe(0n)
  expect(await pay()).toMatchObject({ is: 'done' })
  // The first attempt's own handle reports the success that the second brought about, and just one
  // payment has arrived.
  expect(await lost.checkStatus()).toMatchObject({ is: 'done' })
  expect(await arrived()).toBe(ONE)
})

describe('the main account’s transaction', () => {
  afterEach(() => void vi.useRealTimers())

  test('that every node refused and one published is mentioned once', async () => {
    const { me, pay, arrived } = await payer(1)
    let signed: Hex = '0x'
    // Keeps the signed transaction and passes it on in one expression, so that the test can
    // publish it itself later.
    const signEvmTransaction: PqOwner['keyring']['signEvmTransaction'] = async (...request) =>
      (signed = await me.keyring.signEvmTransaction(...request))
    const { pqAccountInfo, signPqUserOp } = me.keyring
    const end = nodes(FAULTS.noFunds)
    const refused = await pay({ keyring: { pqAccountInfo, signPqUserOp, signEvmTransaction } }).finally(end)
    expect(refused).toMatchObject({ is: 'unsent' })
    // Goes straight to the engine once the fault is over: what the app was told had been refused
    // lands after all.
    await (await world().evm('monad')).ask('eth_sendRawTransaction', [signed])
    expect(await arrived()).toBe(ONE)
    expect(await payUntilDone(pay)).toEqual(['earlier-landed', 'done'])
    expect(await arrived()).toBe(2n * ONE)
  })

  test('is offered again when a later one waits behind it', async () => {
    const { pay, arrived } = await payer(1)
    // A node says that it has it, and loses it.
    world().fault('monad', FAULTS.alreadyKnown)
    // The second attempt starts only when the first has given up. Neither arrives, since the first
    // is lost and the other waits behind it.
    const again = [await pay({ timeoutMs: 300 }), await pay({ timeoutMs: 300 })]
    expect(again).toMatchObject([{ is: 'unsure' }, { is: 'unsure' }])
    expect(await arrived()).toBe(0n)
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 20_000 })
    // Neither of these two attempts pays anything: one finds the earlier operation open, the other
    // finds that it has landed. So the friend ends up with one payment, not more.
    expect(await payUntilDone(pay)).toEqual(['earlier-open', 'earlier-landed'])
    expect(await arrived()).toBe(ONE)
  })
})

test('what no block took within its time is surely not sent', async () => {
  const { pay, arrived } = await payer(1)
  await world().mining('monad', false)
  const outcome = await pay({ timeoutMs: 300 })
  if (outcome.is !== 'unsure') throw new Error(`It ended as ${outcome.is}`)
  expect(await pay()).toMatchObject({ is: 'unsent', error: { code: 'earlier-open' } })
  const engine = await world().evm('monad')
  // The time moves before mining resumes, so the first block that could take the waiting
  // transaction is already too late for its operation.
  await engine.ask('evm_increaseTime', [700])
  await world().mining('monad', true)
  await world().mine('monad')
  // The device's clock has to be past the limit too before checkStatus may say "unsent".
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 1_400_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await outcome.checkStatus()).toMatchObject({ is: 'unsent' })
  expect(await arrived()).toBe(0n)
})

test.each([
  ['20 minutes fast', 20, { is: 'done' }],
  ['20 minutes slow', -20, { is: 'done' }],
  ['an hour slow', -60, { is: 'unsent', error: { message: expect.stringContaining('clock') } }],
])('a device whose clock is %s pays, or hears why not', async (_, minutes, end) => {
  const { pay, arrived } = await payer(1)
  // Minutes become milliseconds: -60 turns into -3,600,000, an hour back.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await pay()).toMatchObject(end)
  expect(await arrived()).toBe(end.is === 'done' ? ONE : 0n)
})

test('on Ethereum one that came too late because fees rose doesn’t hold up what is sent after it', async () => {
  const { account, keyring } = await owner(0, { net: 'ethereum' })
  const [chain, payer] = [activeChain('ethereum'), account.evmAddress as Hex]
  const [first, friend] = [someone(), someone()]
  const pay = (to: Hex, more: Partial<PqRequest> = {}) =>
    sendPqCalls({ account, keyring, net: 'ethereum', calls: [{ to, value: ONE, data: '0x' }], ...more })
  await world().mining('ethereum', false)
  expect(await pay(first, { timeoutMs: 300 })).toMatchObject({ is: 'unsure' })
  const engine = await world().evm('ethereum')
  await engine.ask('evm_increaseTime', [700])
  // Taken before the spy is set, because the replacement would otherwise call itself without end.
  // Unlike a faked Date, this clock keeps ticking, 700 seconds ahead.
  const { now } = Date
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() + 700_000)
  onTestFinished(() => clock.mockRestore())
  const head = await engine.ask<{ timestamp: Hex }>('eth_getBlockByNumber', ['latest', false])
  // Ten minutes of blocks that all cost more than it offers.
  const later = { ...head, timestamp: toHex(BigInt(head.timestamp) + 700n) }
  // The nodes report a head that is past the first operation's time, and suggest a higher tip for
  // the second payment.
  const faults = [
    world().fault('ethereum', { on: 'eth_getBlockByNumber', result: later, times: 1000 }),
    world().fault('ethereum', { on: 'eth_maxPriorityFeePerGas', result: toHex(parseGwei('4')), times: 1000 }),
  ]
  // Counted before the second payment, while neither transaction is in a block.
  const mined = (await latestNonceOf(chain, payer)) ?? 0
  const retried = await pay(friend, { timeoutMs: 300 })
  for (const end of faults) end()
  await world().mining('ethereum', true)
  await world().mine('ethereum')
  // Any outcome but "unsure" makes this false, which doesn't match and fails the test.
  expect(retried.is === 'unsure' && (await retried.checkStatus())).toMatchObject({ is: 'done' })
  expect(await readTokenBalance(chain, friend, 'native')).toBe(ONE)
  // Two transactions were signed, but the nonce went up by one: the second took the place of the
  // first. Had it queued behind, the nonce would have gone up by two.
  expect(await latestNonceOf(chain, payer)).toBe(mined + 1)
})

test('a key that has signed 65,536 times pays nothing more, and can still be replaced', async () => {
  const { me, pay } = await payer(1)
  const engine = await world().evm('monad')
  const { address, hotIndex } = await loadPqAccount(me)
  // Both counters of the everyday key lie in one slot.
  const counters = toHex((65_536n << 64n) | BigInt(hotIndex), { size: 32 })
  await engine.ask('anvil_setStorageAt', [address, toHex(2, { size: 32 }), counters])
  expect(await loadPqAccount(me)).toMatchObject({ hotIndex, hotUses: 65_536 })
  expect(await pay()).toMatchObject({
    is: 'unsent',
    error: { message: expect.stringContaining('limit') as string },
  })
  // The change of keys isn't held up by the everyday key's count, and the payment after it is made
  // with a new key.
  expect(await rotatePqHotKey(me)).toMatchObject({ is: 'done' })
  expect(await pay()).toMatchObject({ is: 'done' })
})
