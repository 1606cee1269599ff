/*
 * Takes versions 1 and 2 through registering, depositing, proving, sending and reading back,
 * against one world that answers fetch. The tests share that world and must run in order: the
 * first pair of each version leaves bob an unspent note of 4_000_000, on which the version 2 skip
 * test and the overview test rely. Real proofs are made where the chain has to judge them; where
 * only the circuit's constraints matter, it is executed without a proof, which is much quicker.
 * The last two tests cover an account under an offline key and the self-test.
 */
import 'fake-indexeddb/auto'

import type { InputMap } from '@noir-lang/noir_js'
import type { Hex } from 'viem'
import { call as dryRun } from 'viem/actions'
import { afterAll, describe, expect, test, vi } from 'vitest'

import { keepOfflineKey } from '#app/session/offlineKeys.ts'
import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { circuits } from '#config/circuits.ts'
import { AMOUNT_BOUND } from '#core/privacy/confidential/confidentialProtocol.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { executorOf } from '#lib/circuits/proveInputs.ts'
import { nodeCircuits } from '#lib/circuits/testing/nodeCircuits.ts'
import { orThrow } from '#lib/outcome.ts'
import type { ConfidentialOwner, ReadAccount } from '#privacy/confidential/ConfidentialVersion.ts'
import { readConfidentialAccount } from '#privacy/confidential/account/readConfidentialAccount.ts'
import { CONFIDENTIAL_TOKENS, type ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'
import { updateFee } from '#privacy/confidential/account/updateFee.ts'
import { sendMonadCalls } from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { confidentialV2Keys, confidentialViewKey } from '#privacy/confidential/keys.ts'
import { type Overview, readOverview } from '#privacy/confidential/panel/readOverview.ts'
import { version3 } from '#privacy/confidential/v3/version3.ts'
import { newQuillane } from '#privacy/offlineKeys/quillane.ts'
import { createWorld } from '#world/world.ts'

import { fieldText } from './circuitInputs.ts'
import { circuitSelfTest } from './circuitSelfTest.ts'
import { CIRCUITS } from './proveCircuit.ts'
import { readV1Account } from './v1/accountV1.ts'
import { buildWitnessV1, checkOutputsV1 } from './v1/updateV1.ts'
import { version1 } from './v1/version1.ts'
import { buildV2Inputs, finishV2Update } from './v2/updateV2.ts'
import { version2 } from './v2/version2.ts'

/**
 * Created once for the whole file, so balances and registrations carry over from test to test. The
 * stub must be in place before the first chain read below.
 */
const world = await createWorld({ with: ['confidential', 'confidentialOlder'] })
vi.stubGlobal('fetch', world.fetch)
afterAll(() => world.close())
// There are no workers here: the same prover runs on this thread.
Object.assign(circuits, nodeCircuits)

/**
 * The cast relies on the order of the list: USDC first, then MON.
 */
const [usdc, mon] = CONFIDENTIAL_TOKENS as [ConfidentialToken, ConfidentialToken]
const keyring = await fakeKeyring({
  importedKeys: [{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '5'.repeat(64) }],
})
const accounts = (await keyring.state()).accounts as [WalletAccount, WalletAccount, WalletAccount]
const alice = { account: accounts[0], keyring }
const bob = { account: accounts[1], keyring }
const addressOf = ({ account }: ConfidentialOwner) => account.evmAddress as Hex
// Both need MON for gas, since both send their own registration.
for (const owner of [alice, bob]) await world.fund('monad', addressOf(owner), '100')
// Covers a deposit of 10 USDC in each version. The 1 USDC deposited near the end comes out of what
// alice withdrew before.
await world.fund('monad', addressOf(alice), '20', 'USDC')

/** Runs the circuit without a proof. */
async function run(version: keyof typeof CIRCUITS, inputs: InputMap): Promise<bigint[]> {
  // Execution solves the witness and checks the constraints on the way, so inputs for which no
  // proof could exist reject here already.
  const { returnValue } = await executorOf(await nodeCircuits.load(CIRCUITS[version])).execute(inputs)
  return (returnValue as string[]).map(BigInt)
}

/** The next update of an account: its inputs, and the check of what the circuit returns. */
const NEXT = {
  // Builds the witness directly, because prepareUpdate keeps its inputs to itself. The randomness
  // is fixed, and nothing is sent, so bob's account stays as it was.
  1: async (owner: ConfidentialOwner, wrapper: Hex, withdraw: bigint) => {
    const key = await confidentialViewKey(owner)
    const read = await readV1Account(wrapper, addressOf(owner), key)
    const request = { withdraw: { to: addressOf(owner), amount: withdraw, asNative: false } }
    const witness = buildWitnessV1(key, read, request, { noteBlinding: 5n, oneTime: 6n })
    return { ...witness, check: (out: bigint[]) => checkOutputsV1(key, read, witness, out) }
  },
  // The same for version 2, whose inputs take a note blinding but no one-time secret.
  2: async (owner: ConfidentialOwner, wrapper: Hex, withdraw: bigint) => {
    const keys = await confidentialV2Keys(owner)
    const read: ReadAccount = await readConfidentialAccount(monad(), wrapper, addressOf(owner), keys)
    const request = { withdraw: { to: addressOf(owner), amount: withdraw, asNative: false } }
    const built = buildV2Inputs(keys, read, request, { noteBlinding: 5n })
    return { ...built, check: (out: bigint[]) => finishV2Update(keys, read, built, out) }
  },
}

// Within a version the second test needs the first: it spends the note that alice's update leaves
// in bob's queue.
describe.each([version1, version2])('version $version', (version) => {
  const number = version.version as 1 | 2
  const circuit = `v${number}` as const

  test('a deposit is paid on and taken out under one proof, which the chain takes once', async () => {
    const wrapper = (await version.wrapperFor(usdc.token)) as Hex
    // Bob has to register too, because a send needs the recipient's registered key.
    for (const owner of [alice, bob])
      await sendMonadCalls(owner, [{ label: '', call: () => version.registerCall(owner) }])
    const amount = 10_000_000n
    const approve = { token: usdc.token, spender: wrapper, amount }
    const deposit = { token: usdc.token, amount, native: false }
    const depositCall = () => version.depositCall(addressOf(alice), wrapper, deposit)
    await sendMonadCalls(alice, [{ label: '', approve, call: depositCall }])

    // One update does three things here: it folds in the pending deposit, pays bob 4_000_000 and
    // withdraws 3_000_000.
    const prepared = await version.prepareUpdate(alice, wrapper, {
      send: { to: addressOf(bob), amount: 4_000_000n },
      withdraw: { to: addressOf(alice), amount: 3_000_000n, asNative: false },
    })
    const call = await prepared.prove()
    const from = { account: addressOf(alice), to: wrapper }
    // The data opens with 0x and 8 selector digits, then words of 64 digits. Digit 70 thus lies in
    // the first word (10 to 73) and digit 198 in the third (138 to 201).
    const data = call.data as Hex
    // One digit of the new commitment, and one of the proof.
    for (const at of [{ 1: 70, 2: 198 }[number], data.length - 700]) {
      // Writes 1, or 2 where a 1 already stood, so the digit is sure to change.
      const changed = `${data.slice(0, at)}${data[at] === '1' ? '2' : '1'}${data.slice(at + 1)}` as Hex
      await expect(dryRun(monadPublicClient(), { ...from, data: changed }), `digit ${at}`).rejects.toThrow(
        'revert',
      )
    }
    // Read after the dry runs, which change nothing, and before the real update, so the difference
    // below is the withdrawal alone.
    const before = await readTokenBalance(monad(), addressOf(alice), usdc.token)
    // What the review shows is enough.
    const mostFee = await updateFee(addressOf(alice), { isLarge: version.largeUpdates })
    const payer = { ...alice, mostFee }
    expect(await sendMonadCalls(payer, [{ label: '', call: async () => call }])).toMatchObject({ is: 'done' })
    // The very data that just went through now reverts: an update can't be replayed once the
    // account has moved on.
    await expect(dryRun(monadPublicClient(), { ...from, data })).rejects.toThrow('revert')

    const paid = (await readTokenBalance(monad(), addressOf(alice), usdc.token)) - before
    // The withdrawal fee comes out of what is paid to alice, not out of her remaining balance.
    expect(paid).toBe(version.afterFee(3_000_000n))
    // The deposit is credited after its fee, then 4_000_000 + 3_000_000 leave at face value.
    const left = version.afterFee(amount) - 7_000_000n
    expect(prepared.newBalance).toBe(left)
    // No pending entry is left for alice, as her deposit was folded in. Bob's note counts towards
    // his total while it still waits in the queue.
    expect(await version.load(alice, wrapper)).toMatchObject({ total: left, pendingCount: 0 })
    expect(await version.load(bob, wrapper)).toMatchObject({ total: 4_000_000n, pendingCount: 1 })
  })

  test('the recipient’s next update folds the note in, and no other numbers pass', async () => {
    const wrapper = (await version.wrapperFor(usdc.token)) as Hex
    // Bob has only the note: 4_000_000 - 1_000_000 = 3_000_000.
    const { inputs, check, newBalance } = await NEXT[number](bob, wrapper, 1_000_000n)
    expect(newBalance).toBe(3_000_000n)
    const returned = await run(circuit, inputs)
    expect(check(returned)).toMatchObject({ take: 1, withdrawAmount: 1_000_000n })
    // Output 0 is the new commitment; a changed one no longer matches what the wallet derives from
    // its own key and balance.
    expect(() => check(returned.with(0, 1n))).toThrow('the circuit and the wallet disagree')

    // Changes slot 0 alone, where bob's single note lies, and leaves the empty slots as they were.
    const first = (name: string, value: bigint) => ({
      [name]: (inputs[name] as string[]).with(0, fieldText(value)),
    })
    // Each lie replaces one input and keeps the honest rest, so a rejection can be traced to that
    // value. The withdrawal of 4_000_001 is just one unit more than bob has.
    const lies: InputMap[] = [
      { old_balance: fieldText(1n) },
      { withdraw_amount: fieldText(4_000_001n) },
      { send_amount: fieldText(1n) },
      first('pending_amount', 5_000_000n),
      first('pending_kind', 1n),
      first('pending_kind', 3n),
      // Wraps around the field to a small balance.
      { withdraw_amount: fieldText(AMOUNT_BOUND) },
      number === 1 ? { view_secret: fieldText(9n) } : { secret: fieldText(9n) },
      number === 1 ? { ephemeral: fieldText(0n) } : { owner_tag: fieldText(9n) },
    ]
    // The lie itself labels the assertion, which shows in a failure which one the circuit let
    // through.
    for (const lie of lies)
      await expect(run(circuit, { ...inputs, ...lie }), JSON.stringify(lie)).rejects.toThrow(
        /satisf|range|bit/i,
      )
  })
})

test('version 2 passes over a note, which then adds nothing, and over nothing else', async () => {
  const wrapper = (await version2.wrapperFor(usdc.token)) as Hex
  // Withdraws nothing, so the update still balances when the note adds nothing.
  const { inputs } = await NEXT[2](bob, wrapper, 0n)
  // `with` returns a copy, so the honest inputs stay intact for both runs.
  const pending_skip = (inputs['pending_skip'] as boolean[]).with(0, true)
  // Splits the amounts only to put them together again below; slot 0 now holds zero, as a skipped
  // note must add nothing.
  const [nothing = '', ...rest] = (inputs['pending_amount'] as string[]).with(0, fieldText(0n))
  await expect(
    run('v2', { ...inputs, pending_skip, pending_amount: [nothing, ...rest] }),
  ).resolves.toBeDefined()
  // Slot 1 is empty, and marking it as skipped breaks a constraint: only a real note can be passed
  // over.
  await expect(
    run('v2', { ...inputs, pending_skip: pending_skip.with(1, true), pending_amount: [nothing, ...rest] }),
  ).rejects.toThrow(/satisf/)
})

test('what is left in them shows before the newest version is on, for either coin', async () => {
  // Bob never registered with version 3, yet his earlier registrations are reported.
  const { version, registered, hasEarlier, older } = (await readOverview(bob, usdc)) as Overview
  expect([version.version, registered, hasEarlier]).toEqual([3, false, true])
  // Newest first. Both notes are still whole, because the earlier tests only executed bob's
  // updates and never sent them.
  expect(older.map((one) => [one.version.version, one.balance?.total])).toEqual([
    [2, 4_000_000n],
    [1, 4_000_000n],
  ])
  // `hasEarlier` holds for the other coin too, although no older balance exists in it.
  expect(await readOverview(bob, mon)).toMatchObject({ hasEarlier: true, older: [] })
})

test('one under an offline key asks for it, whatever key the newest version has', async () => {
  const owner = { account: accounts[2], keyring }
  // Version 2 is registered under these keys and version 3 under the wallet's own, so the two need
  // different keys to be read.
  const { keys } = newQuillane()
  const wrapper = (await version2.wrapperFor(usdc.token)) as Hex
  const deposit = { token: usdc.token, amount: 1_000_000n, native: false, to: addressOf(owner) }
  await world.fund('monad', addressOf(owner), '10')
  // Sent one after another, so the owner's registration stands before alice deposits to that
  // address. A call that fails ends the test here.
  for (const [sender, call, approve] of [
    [owner, () => version2.registerCall(owner, keys)],
    [owner, () => version3.registerCall(owner)],
    [
      alice,
      () => version2.depositCall(addressOf(alice), wrapper, deposit),
      { token: usdc.token, spender: wrapper, amount: deposit.amount },
    ],
  ] as const)
    orThrow(await sendMonadCalls(sender, [{ label: '', call, ...(approve && { approve }) }]))
  // Gives the key and total of the newest version, then the totals of the older ones, where
  // undefined means a balance that couldn't be read.
  const balances = async () => {
    const overview = await readOverview(owner, usdc)
    return [overview?.key, overview?.balance?.total, overview?.older.map(({ balance }) => balance?.total)]
  }
  // The older balance is listed without a total until its offline key is kept on this device.
  expect(await balances()).toEqual(['own', 0n, [undefined]])
  keepOfflineKey(addressOf(owner), keys)
  // The deposit less its fee: 1_000_000 - 3_500 = 996_500.
  expect(await balances()).toEqual(['own', 0n, [996_500n]])
})

test('the self-test proves a made-up update', async () => {
  const steps: string[] = []
  expect(await circuitSelfTest((doing) => steps.push(doing))).toEqual({ ms: expect.any(Number), threads: 1 })
  // proveCircuit reports loading, building the witness and proving, once each.
  expect(steps.length).toBe(3)
})
