/*
 * Pays solved plans with a vault over an in-memory store and a mocked explorer, and checks the
 * outcome, what was broadcast and whether the key was used. setUp builds a coin, its plan and
 * honest explorer answers; a test then bends one answer, or lets a second keeper act on the same
 * store, before it pays. The tests at the end call confirmVaultOutput and broadcastIgnoringKnown
 * directly.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'

import { coinFor, findLocktime, keyRef, regtestVault } from '#keyring/pq/bitcoin/testing/regtestVault.ts'
import { memoryStore } from '#keyring/worker/testing/memoryStore.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import type { BtcTx, EsploraClient } from '#pq/bitcoin/chain/createEsploraClient.ts'

import { broadcastIgnoringKnown } from './broadcastIgnoringKnown.ts'
import { confirmVaultOutput } from './confirmVaultOutput.ts'
import { spendPqbtcPlan } from './spendPqbtcPlan.ts'

const KEY = keyRef(0)
/**
 * Needn't be a real transaction: the hex is only handed on, and the id compared or looked up.
 */
const signed = { hex: '02', txid: 'cd'.repeat(32) }

/** Two keepers over one store are two tabs. */
async function setUp() {
  const store = memoryStore()
  const vault = regtestVault(store)
  const { scriptPubKey, address } = vault.lock(KEY)
  const utxo = coinFor(scriptPubKey, 50_000)
  const to = vault.lock(keyRef(1)).address
  // With `max` there is no change, so confirmVaultOutput asks for the history of one address only.
  const plan = await vault.plan({ ...KEY, utxo, to, amount: 'max', feeRate: 2, change: null })
  // The ids that the explorer's `tx` finds. It starts empty, and a test adds an id when its node
  // takes the transaction.
  const nodeHas = new Set<string>()
  // Has to agree with the plan's coin in txid, vout and value, or confirmVaultOutput stops the
  // payment before it is signed.
  const coin = { txid: utxo.txid, vout: 0, value: 50_000, confirmed: true }
  // Without inputs, it shows the deposit in the history but no spend from the vault address.
  const deposit = { txid: utxo.txid, vin: [], vout: [] } as unknown as BtcTx
  const source = {
    utxos: vi.fn<EsploraClient['utxos']>(async () => [coin]),
    addressTxs: vi.fn<EsploraClient['addressTxs']>(async () => [deposit]),
    tx: async (txid: string) => (nodeHas.has(txid) ? ({ txid, confirmed: true } as BtcTx) : undefined),
    broadcast: vi.fn<(hex: string) => Promise<string>>(),
  }
  // Asks for three methods only, so that a test can pass a keeper whose `sign` misbehaves.
  const pay = (keeper: Pick<typeof vault, 'sign' | 'status' | 'resend'>, nonce: number, locktime: number) =>
    spendPqbtcPlan(
      keeper,
      source as unknown as EsploraClient,
      { plan, from: address, toAddress: to },
      { nonce, locktime },
    )
  // A locktime is found for one nonce, so `pay` must be given the same pair.
  const found = (nonce = 1) => findLocktime(vault, KEY, nonce)
  return { store, vault, plan, utxo, to, address, source, coin, deposit, nodeHas, pay, found }
}

describe('a solved plan', () => {
  // Lets the tests below pass 20 seconds of waiting at once.
  beforeEach(() => vi.useFakeTimers())
  afterEach(() => vi.useRealTimers())

  test('is sent though the answer to its broadcast is lost', async () => {
    const { vault, source, nodeHas, pay, found } = await setUp()
    // The node has the transaction before the answer fails, so the lookup by id finds it and the
    // refusal isn't thrown.
    source.broadcast.mockImplementation(async () => {
      nodeHas.add((await vault.resend(KEY))?.txid ?? '')
      throw new TypeError('Failed to fetch')
    })
    expect(await pay(vault, 1, await found())).toMatchObject({ onItsWay: true, hash: [...nodeHas][0] })
    expect(source.broadcast).toHaveBeenCalledTimes(1)
  })

  test('that nodes refuse for now stays open, and the same bytes are offered until one takes them', async () => {
    const { vault, source, nodeHas, pay, found } = await setUp()
    source.broadcast.mockRejectedValue(new ServiceRefusal('Bitcoin', 'mempool min fee not met'))
    // Not awaited yet: the clock stands still until the next line moves it, and the payment needs
    // it to run out of time.
    const paying = pay(vault, 1, await found())
    await vi.advanceTimersByTimeAsync(20_000)
    const outcome = await paying
    const spend = await vault.resend(KEY)
    expect(outcome).toMatchObject({ is: 'unsure', hash: spend?.txid })
    source.broadcast.mockImplementation(async () => {
      nodeHas.add(spend?.txid ?? '')
      return spend?.txid ?? ''
    })
    // Nobody pays again here. The clock alone brings the next offer, which the node now takes.
    await vi.advanceTimersByTimeAsync(20_000)
    expect(outcome.is === 'unsure' && (await outcome.checkStatus())).toMatchObject({ is: 'done' })
    // As a set, any number of offers comes down to one entry if they all carried the same hex.
    expect(new Set(source.broadcast.mock.calls.flat())).toEqual(new Set([spend?.hex]))
  })

  test('is still this payment when the key ring has signed and its answer is lost', async () => {
    const { vault, source, pay, found } = await setUp()
    source.broadcast.mockImplementation(async () => (await vault.resend(KEY))?.txid ?? '')
    // The signature is in the store before the error comes, so the payment can still learn of it
    // through `status` and `resend`.
    const losing = {
      sign: async (...asked: Parameters<typeof vault.sign>) => {
        await vault.sign(...asked)
        throw new Error('The worker died.')
      },
      status: vault.status.bind(vault),
      resend: vault.resend.bind(vault),
    }
    expect(await pay(losing, 1, await found())).toMatchObject({ onItsWay: true })
  })

  test('that two tabs solved differently is one transaction', async () => {
    const { store, vault, source, pay, found } = await setUp()
    // Answers with the id of whatever the key has signed; a broadcast counts as taken only if that
    // is the id it expects.
    source.broadcast.mockImplementation(async () => (await vault.resend(KEY))?.txid ?? '')
    const [one, other] = [await found(1), await found(2)]
    // Both start from the same plan with different solutions. The equal hashes show that the later
    // one took over the stored signature and made no second.
    const ends = await Promise.all([pay(vault, 1, one), pay(regtestVault(store), 2, other)])
    const hash = (await vault.resend(KEY))?.txid
    expect(ends).toMatchObject([
      { onItsWay: true, hash },
      { onItsWay: true, hash },
    ])
  })

  test('that another tab has replaced sends nothing, though the key has signed', async () => {
    const { store, vault, utxo, to, source, pay, found } = await setUp()
    const locktime = await found()
    const tab = regtestVault(store)
    await tab.cancelPlan(KEY)
    await tab.plan({ ...KEY, utxo, to, amount: 'max', feeRate: 3, change: null })
    // The key now holds a signature, but for the plan with fee rate 3. Taking it for the old
    // plan's would report a payment that wasn't asked for.
    await tab.sign(KEY, 1, await findLocktime(tab, KEY))
    expect(await pay(vault, 1, locktime)).toMatchObject({ is: 'unsent' })
    expect(source.broadcast).not.toHaveBeenCalled()
  })

  test('that another tab has replaced is not paid with what that tab planned', async () => {
    const { store, vault, utxo, to, source, pay } = await setUp()
    source.broadcast.mockImplementation(async () => (await vault.resend(KEY))?.txid ?? '')
    const tab = regtestVault(store)
    await tab.cancelPlan(KEY)
    await tab.plan({ ...KEY, utxo, to, amount: 'max', feeRate: 3, change: null })
    // The search asks by the key, and so finds what solves the other plan.
    expect(await pay(vault, 1, await findLocktime(tab, KEY))).toMatchObject({ is: 'unsent' })
    expect((await vault.status('regtest', 'fast2', 0, 1))[0]?.use).toBeUndefined()
  })

  // Each row spoils one explorer answer and names a part of the message it must lead to.
  test.each<[string, (at: Awaited<ReturnType<typeof setUp>>) => unknown]>([
    ['no longer unspent', ({ source }) => source.utxos.mockResolvedValue([])],
    [
      'value on the chain differs',
      ({ source, coin }) => source.utxos.mockResolvedValue([{ ...coin, value: 1 }]),
    ],
    [
      'not confirmed yet',
      ({ source, coin }) => source.utxos.mockResolvedValue([{ ...coin, confirmed: false }]),
    ],
    [
      'larger deposit has come',
      ({ source, coin }) =>
        source.utxos.mockResolvedValue([coin, { ...coin, txid: 'ee'.repeat(32), value: 9_000_000 }]),
    ],
    [
      'history that the explorer gave lacks this deposit',
      ({ source }) => source.addressTxs.mockResolvedValue([]),
    ],
    [
      'already spent another coin',
      ({ source, address, deposit }) =>
        source.addressTxs.mockResolvedValue([
          deposit,
          { ...deposit, txid: 'ee'.repeat(32), vin: [{ txid: '', vout: 0, address }] },
        ]),
    ],
  ])('signs nothing when its coin is %s', async (sentence, change) => {
    const at = await setUp()
    change(at)
    const outcome = await at.pay(at.vault, 1, await at.found())
    // Any other outcome makes this `false`, which fails the comparison as well.
    expect(outcome.is === 'unsent' && outcome.error.message).toContain(sentence)
    // The refusal has to come before the signature, since the key signs once.
    expect((await at.vault.status('regtest', 'fast2', 0, 1))[0]?.use).toBeUndefined()
  })
})

test('change goes to no key that was paid while the search ran: one of the two would be lost', async () => {
  const { vault, utxo, to, address, source, deposit } = await setUp()
  // setUp has planned a spend for this key already, so that one goes first.
  await vault.cancelPlan(KEY)
  const change = { level: 'fast2', index: 2 } as const
  const plan = await vault.plan({ ...KEY, utxo, to, amount: '20000', feeRate: 2, change })
  // Holds the vault's own address from the start: without the deposit in its history, the check
  // would fail for another reason.
  const paid = new Set([address])
  source.addressTxs.mockImplementation(async (asked) => (paid.has(asked) ? [deposit] : []))
  await confirmVaultOutput(source, address, plan)
  // The only difference between the two calls is this payment to the change address.
  paid.add(vault.lock(keyRef(2)).address)
  await expect(confirmVaultOutput(source, address, plan)).rejects.toThrow('change key has already been used')
})

// The first two reasons say by themselves that the transaction is there, so it counts as sent
// though the lookup finds nothing. With "unknown error" the lookup decides. Missing or spent
// inputs are no sign of success.
test.each([
  ['txn-already-known', false, true],
  ['Transaction outputs already in utxo set', false, true],
  ['unknown error', false, false],
  ['unknown error', true, true],
  ['bad-txns-inputs-missingorspent', false, false],
])('after "%s", with a node that has it: %s, it counts as sent: %s', async (reason, isThere, isSent) => {
  const source = {
    broadcast: () => Promise.reject(new ServiceRefusal('Bitcoin', reason)),
    tx: async () => (isThere ? ({} as BtcTx) : undefined),
  }
  const sent = broadcastIgnoringKnown(source, signed).then(
    () => true,
    () => false,
  )
  expect(await sent).toBe(isSent)
})
