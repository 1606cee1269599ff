/*
 * Drives MeshRelayEngine with a simulated store, network and clock. The engine's dependencies read
 * the mutable `is` of a device at each call, so a test changes the world between two passes by
 * setting its fields. Chunks that an engine writes gather in is.written, and hand() feeds them to
 * another device. Several engine calls start a pass without waiting for it, so tests await tick(),
 * which queues behind that pass, before they look at the result.
 */
import { expect, test } from 'vitest'

import { isBroadcastRejection } from '#chains/evm/broadcastOutcome.ts'
import { randomOf } from '#lib/randomOf.ts'
import type { Held } from '#mesh/core/heldPackets.ts'
import { payer, signedTx } from '#mesh/testing/signedTx.ts'

import type { ChainStatus } from './askNetwork.ts'
import { MeshRelayEngine } from './MeshRelayEngine.ts'

/** A device; `tab()` is another engine over the same store. */
function device(more: { online?: boolean; relay?: boolean } = {}) {
  const is = {
    nowMs: 1_700_000_000_000,
    online: false,
    relay: true,
    stored: [] as Held,
    broken: '' as '' | 'load' | 'save',
    status: 'missing' as ChainStatus['status'],
    refusal: '',
    broadcasts: 0,
    onBroadcast: () => {},
    written: [] as Uint8Array[],
    ...more,
  }
  // Gives undefined when nothing fails, so that `??` in load and save goes on to the normal
  // result.
  const failIf = (fails: boolean, words = 'broken') => (fails ? Promise.reject(new Error(words)) : undefined)
  const tab = () =>
    new MeshRelayEngine({
      now: () => is.nowMs,
      // The clone keeps engines over one store from sharing objects in memory, as real tabs would
      // not.
      load: async () => failIf(is.broken === 'load') ?? structuredClone(is.stored),
      save: async (held) => failIf(is.broken === 'save') ?? (is.stored = held),
      online: () => is.online,
      relay: () => is.relay,
      broadcast: async () => {
        // A refused broadcast rejects here and so is not counted in `broadcasts`.
        await failIf(is.refusal !== '', is.refusal)
        is.broadcasts++
        is.onBroadcast()
      },
      status: async () => ({ status: is.status, block: 9n }),
      isRejection: isBroadcastRejection,
      write: async (_, chunks) => is.written.push(...chunks),
    })
  const engine = tab()
  return {
    is,
    engine,
    tab,
    pay: async (nonce = 0) => engine.submitOwn(await signedTx({ nonce }), 143),
    states: () => engine.own().map(({ state }) => state),
    // One pass before the clock moves and one after it, so that a retry which was not yet due gets
    // its turn.
    later: async (ms = 20_000) => {
      await engine.tick()
      is.nowMs += ms
      await engine.tick()
    },
  }
}

async function hand(from: ReturnType<typeof device>, to: ReturnType<typeof device>, name = 'peer') {
  const count = await from.engine.onPeer(name, 20)
  // splice empties the list, so a later hand() delivers only what was written since.
  for (const chunk of from.is.written.splice(0)) await to.engine.onData('from', chunk)
  await to.engine.tick()
  return count
}

test('a payment crosses two devices, and its receipt comes back as hearsay until the payer sees the chain', async () => {
  const [own, middle, last] = [device({ relay: false }), device(), device({ online: true })]
  await own.pay()
  // The second hand-over gives 0 because the sender remembers, under the peer's name, which
  // packets it has given.
  expect([await hand(own, middle), await hand(own, middle), await hand(middle, last)]).toEqual([1, 0, 1])
  // Each hand-over takes one hop off, so 4 are left after two. The broadcast marks the payment as
  // sent (1) and adds a receipt with the same status.
  expect(last.is).toMatchObject({ broadcasts: 1, stored: [{ hops: 4, outcome: 1 }, { status: 1 }] })
  last.is.status = 'success'
  await last.later()
  // The second receipt reports the success. `relayed` stays at 1 because only the first outcome of
  // a payment counts.
  expect([last.engine.counts(), last.engine.stats.relayed]).toEqual([{ carrying: 0, receipts: 2 }, 1])
  await hand(last, own)
  expect(own.states()).toEqual(['relay-confirmed'])
  // A receipt from others doesn't settle the payment: its nonce and cost stay reserved until the
  // payer's own look at the chain, after which queuedFor falls back to the base nonce.
  expect(own.engine.queuedFor(payer().address, 0)).toMatchObject({ nextNonce: 1, spendWei: 210_007n })
  Object.assign(own.is, { online: true, status: 'success' })
  await own.later()
  expect([own.states(), own.engine.queuedFor(payer().address, 0).nextNonce]).toEqual([['confirmed'], 0])
})

test('with relaying off only codes are taken, and nothing of others is handed on', async () => {
  const [own, other] = [device(), device({ relay: false })]
  const { text } = await own.pay()
  await hand(own, other)
  // "added" and not "duplicate" shows that the same packet was turned away when it came over the
  // link.
  expect(await other.engine.importText(text)).toBe('added')
  expect(await hand(other, device())).toBe(0)
  await other.engine.dropOthers()
  expect(other.is.stored).toEqual([])
})

test.each([
  ['already known', 'missing', 'sent', 1],
  ['nonce too high', 'missing', 'carrying', 1],
  ['fetch failed', 'missing', 'carrying', 0],
  ['insufficient funds', 'missing', 'refused', 1],
  ['insufficient funds', 'unknown', 'carrying', 0],
  ['nonce too low', 'missing', 'carrying', 0],
] as const)('"%s" of a transaction that is %s leaves it %s', async (refusal, status, state, tries) => {
  const own = device()
  await own.pay()
  // Lets the pass that pay() started end while the device is offline, so that exactly one pass
  // meets the refusal and `tries` is exact.
  await own.engine.tick()
  Object.assign(own.is, { online: true, refusal, status })
  await own.engine.tick()
  expect([own.states(), own.is.stored[0]?.tries]).toEqual([[state], tries])
})

test.each([
  ['success', 'confirmed'],
  ['missing', 'refused'],
] as const)('after "nonce too low" the next look decides: %s', async (status, state) => {
  const own = device({ online: true })
  own.is.refusal = 'nonce too low'
  await own.pay()
  // The first "nonce too low" is only noted, without using up a try. If the transaction is still
  // missing at the next refusal, it counts as refused.
  await own.engine.tick()
  own.is.status = status
  await own.later()
  expect(own.states()).toEqual([state])
})

test('an own payment is still broadcast after its window, when others have dropped it', async () => {
  const [own, other] = [device(), device()]
  await other.engine.importText((await own.pay()).text)
  for (const one of [own, other]) {
    await one.later(49 * 3_600_000)
    one.is.online = true
    await one.engine.tick()
  }
  expect([own.is.broadcasts, other.is.broadcasts, own.engine.own()[0]?.windowPassed]).toEqual([1, 0, true])
})

test.each(['load', 'save'] as const)(
  'when the store fails to %s, a payment is not queued',
  async (broken) => {
    const own = device()
    await own.pay(0)
    own.is.broken = broken
    await expect(own.pay(1)).rejects.toThrow('couldn’t store')
    Object.assign(own.is, { broken: '', online: true })
    await own.later(0)
    // The payment with nonce 1 is neither in the store nor in memory: only nonce 0 goes out once
    // the store works again.
    expect(own.is).toMatchObject({ broadcasts: 1, stored: [{ nonce: 0 }] })
  },
)

test('two tabs keep each other’s payments', async () => {
  const own = device()
  const [first, second] = await Promise.all([signedTx({ nonce: 5 }), signedTx({ nonce: 7 })])
  await Promise.all([own.engine.submitOwn(first, 143), own.tab().submitOwn(second, 143)])
  await own.engine.tick()
  // The pass before this reads the store again and so finds the other tab's payment. The next
  // nonce follows the highest one, 7, although 6 is free, and the cost is twice 210,007.
  expect(own.engine.queuedFor(payer().address.toLowerCase(), 5)).toMatchObject({
    nextNonce: 8,
    spendWei: 420_014n,
  })
})

test('junk on the link never stops what follows it', async () => {
  const [own, other] = [device(), device()]
  const random = randomOf(7)
  await own.pay()
  // A peer name other than the one hand() uses, or the later hand-over would find the packet
  // already given. 500 bytes let it fit into one chunk.
  await own.engine.onPeer('junk', 500)
  const [whole = new Uint8Array()] = own.is.written.splice(0)
  for (let round = 0; round < 300; round++)
    await other.engine.onData(
      'junk',
      whole.map((byte) => (random() < 0.03 ? random() * 256 : byte)),
    )
  await hand(own, other)
  expect(other.is.stored.map(({ id }) => id)).toContain(own.engine.own()[0]?.hash)
})

test.each([
  ['insufficient funds', 'refused'],
  ['nonce too high', 'carrying'],
] as const)(
  'an own payment that was given up after "%s" is seen to land all the same',
  async (refusal, state) => {
    const own = device({ online: true })
    own.is.refusal = refusal
    await own.pay()
    // Enough rounds to use up the tries. After that the network would accept a broadcast, yet the
    // count stays 0: the engine now only looks the payment up.
    for (let tries = 0; tries < 40; tries++) await own.later()
    own.is.refusal = ''
    await own.later(60_000)
    expect([own.states(), own.is.broadcasts]).toEqual([[state], 0])
    // Somebody who holds its code has sent it.
    own.is.status = 'success'
    await own.later(60_000)
    expect(own.states()).toEqual(['confirmed'])
  },
)

test('a wipe in the middle of a pass ends it: nothing more is sent, and nothing comes back into the store', async () => {
  const own = device()
  await own.pay(0)
  await own.pay(1)
  await own.engine.tick()
  // Kept to compare by identity: any save would put another array in its place.
  const { stored } = own.is
  Object.assign(own.is, { online: true, onBroadcast: () => own.engine.forgetAll() })
  await own.engine.tick()
  expect([own.is.broadcasts, own.states()]).toEqual([1, []])
  expect(own.is.stored).toBe(stored)
})
