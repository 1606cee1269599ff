import 'fake-indexeddb/auto'

import { randomBytes } from '@noble/hashes/utils.js'
import { encodeFunctionData, type Hex, parseEther, parseGwei, toHex } from 'viem'
import { getTransactionReceipt } from 'viem/actions'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'

import { queryClient } from '#app/storage/queryClient.ts'
import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import { addPayment, type Payment, readPayments } from '#chains/payments.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { CONF_NOTE_BYTES } from '#core/privacy/confidential/confidentialKeys.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import type { HiddenBalance } from '#portfolio/core/splitPrivateHoldings.ts'
import { hasHiddenBalance, keepHiddenBalance } from '#portfolio/private/hiddenBalances.ts'
import { searchTokensAnew } from '#portfolio/searchTokensAnew.ts'
import { portfolioQueryKey } from '#portfolio/usePortfolio.ts'
import { proveOnDevice } from '#privacy/prover/proveOnDevice.ts'
import { enrolPasskeyAccount } from '#security/smartAccount/enrolPasskeyAccount.ts'
import { softPasskeys } from '#security/smartAccount/testing/softPasskeys.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld } from '#world/world.ts'

import { readConfidentialAccount } from './account/readConfidentialAccount.ts'
import { updateFee } from './account/updateFee.ts'
import { updateStep } from './account/updateStep.ts'
import { claimTavrisk } from './bearer/claimTavrisk.ts'
import { AlreadyFundedError, fundTavrisk, prepareFunding } from './bearer/fundTavrisk.ts'
import { newTavrisk, tavriskFromText } from './bearer/tavriskKey.ts'
import { readTavriskAccount, tavriskExists, tavriskSteps } from './bearer/tavriskReads.ts'
import type { ConfidentialOwner, PreparedUpdate, UpdateRequest } from './ConfidentialVersion.ts'
import { CONFIDENTIAL_TOKENS, type ConfidentialToken } from './confidentialTokens.ts'
import { wrapperV3Abi } from './contracts/confidentialAbis.ts'
import { sendMonadCalls } from './contracts/sendMonadCalls.ts'
import { confidentialV2Keys } from './keys.ts'
import { carryOutMove, type MovePlan, planMove } from './panel/moves.ts'
import { type MovableOverview, readOverview } from './panel/readOverview.ts'
import { hiddenFunds } from './hiddenFunds.ts'
import { confidentialRegistered } from './confidentialRegistered.ts'
import { followHiddenBalances, showAtHome } from './shownAtHome.ts'
import { buildBalanceUpdate } from './v3/buildBalanceUpdate.ts'
import { version3 } from './v3/version3.ts'

const world = await createWorld({ with: ['confidential', 'passkeyAccount'] })
vi.stubGlobal('fetch', world.fetch)
afterAll(() => world.close())

const [usdc, mon] = CONFIDENTIAL_TOKENS as [ConfidentialToken, ConfidentialToken]
const keyring = await fakeKeyring({
  importedKeys: [{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '5'.repeat(64) }],
})
const owners = (await keyring.state()).accounts.map((account) => ({ account, keyring }))
const [alice, bob, carol] = owners as [(typeof owners)[0], (typeof owners)[0], (typeof owners)[0]]
const wrapper = (await version3.wrapperFor(usdc.token)) as Hex
const addressOf = ({ account }: ConfidentialOwner) => account.evmAddress as Hex
for (const owner of [alice, bob]) {
  await world.fund('monad', addressOf(owner), '100')
  await sendMonadCalls(owner, [{ label: '', call: () => version3.registerCall(owner) }])
}

const send = async (owner: ConfidentialOwner, prepare: () => Promise<PreparedUpdate>) => {
  const mostFee = await updateFee(addressOf(owner), { isLarge: true })
  return sendMonadCalls({ ...owner, mostFee }, [updateStep(usdc, { wrapper, prepare })])
}
const update = (owner: ConfidentialOwner, request: UpdateRequest, skips?: readonly bigint[]) =>
  send(owner, () => version3.prepareUpdate(owner, wrapper, request, skips))
const totalOf = async (owner: ConfidentialOwner) => (await version3.load(owner, wrapper)).total
const deposited = (amount: bigint) => amount - (amount * 35n) / 10_000n

test('money goes in, to someone else and out again, and a lost answer repeats nothing', async () => {
  await world.fund('monad', addressOf(alice), '10', 'USDC')
  const deposit = { token: usdc.token, amount: 10_000_000n, native: false }
  const { amount } = deposit
  const approve = { token: usdc.token, spender: wrapper, amount }
  const call = () => version3.depositCall(addressOf(alice), wrapper, deposit)
  expect(await sendMonadCalls(alice, [{ label: '', approve, call }])).toMatchObject({
    is: 'done',
  })
  expect(await totalOf(alice)).toBe(9_965_000n)

  world.fault('monad', FAULTS.sentThenDropped)
  const payment = { to: addressOf(bob), amount: 4_000_000n }
  const prepared = await version3.prepareUpdate(alice, wrapper, { send: payment })
  const proven = await prepared.prove()
  const plan = { ...prepared, prove: async () => proven }
  const { hash } = orThrow(await send(alice, async () => plan))
  const { gasUsed, blockNumber } = await getTransactionReceipt(monadPublicClient(), { hash: hash as Hex })
  expect(Number(gasUsed)).toBeLessThan(13_000_000)

  const answered = answersFromBefore(blockNumber)
  expect([await totalOf(alice), await totalOf(bob)]).toEqual([5_965_000n, 4_000_000n])
  expect([plan.left, answered()]).toEqual([5_965_000n, true])
  // A review that stood open while another tab paid. Carol has sent nothing, so no node is given time to catch up.
  await world.fund('monad', addressOf(carol), '10')
  expect(await send(carol, async () => plan)).toMatchObject({
    is: 'unsent',
    error: { message: expect.stringContaining('balance has probably changed') as string },
  })

  const withdraw = { to: addressOf(bob), amount: 3_000_000n, asNative: false }
  expect(await update(bob, { withdraw })).toMatchObject({ is: 'done' })
  expect(await totalOf(bob)).toBe(1_000_000n)
  expect(await readTokenBalance(monad(), addressOf(bob), usdc.token)).toBe(deposited(3_000_000n))
})

test('an amount is hidden by itself only where the fee of that can be paid, too', async () => {
  const [own, engine] = [addressOf(alice), await world.evm('monad')]
  const hold = (mon: string) => engine.ask('anvil_setBalance', [own, toHex(parseEther(mon))])
  expect(await hiddenFunds(alice, addressOf(bob))).toBe(5.965)
  await hold('0.5')
  onTestFinished(() => hold('100').then(() => undefined))
  expect(await hiddenFunds(alice, addressOf(bob))).toBe(0)
})

test('home has a balance as it is when the wallet opens and after each payment, without its panel', async () => {
  const { id } = alice.account
  const shown = () => queryClient.getQueryData<HiddenBalance[]>(['hidden-balances', id])?.[0]?.amount
  keepHiddenBalance(id, { symbol: usdc.hidden, amount: 99, usd: 99 })
  onTestFinished(followHiddenBalances(alice))
  await expect.poll(shown).toBe(5.965)
  await update(alice, { send: { to: addressOf(bob), amount: 1_000_000n } })
  await expect.poll(shown).toBe(4.965)
})

test('a restored wallet learns from the chain that an account has private balances, whatever one node says', async () => {
  // Only the wait before the next try: a timer that is faked and never runs would hold up all later reads.
  const wait = setTimeout
  const shorter = vi.spyOn(globalThis, 'setTimeout')
  shorter.mockImplementation(((run: () => void, ms = 0) =>
    wait(run, ms === 20_000 ? 0 : ms)) as typeof setTimeout)
  onTestFinished(() => shorter.mockRestore())
  world.fault('monad', { garbage: true, times: 9 })
  onTestFinished(world.fault('monad-1', { on: 'eth_call', result: '0x', times: 99 }))
  expect(await confidentialRegistered(addressOf(alice))).toBe(true)
  expect(await confidentialRegistered(addressOf(carol))).toBe(false)
})

test('home tries again after a failure, and has what others paid into an empty balance, but asks little', async () => {
  const { account } = carol
  await world.fund('monad', account.evmAddress, '100')
  await sendMonadCalls(carol, [{ label: '', call: () => version3.registerCall(carol) }])
  expect(await hasHiddenBalance(account.id)).toBe(false)
  showAtHome(account, usdc, await readOverview(carol, usdc))
  expect(await hasHiddenBalance(account.id)).toBe(true)

  const shown = () => queryClient.getQueryData<HiddenBalance[]>(['hidden-balances', account.id])?.[0]?.amount
  /** One load of home, and how many requests it led to. */
  const homeLoads = async () => {
    const before = world.requests.length
    const portfolio = { rows: [], settlementUsd: {} }
    await queryClient.fetchQuery({ queryKey: portfolioQueryKey(account), queryFn: () => portfolio })
    const isQuiet = async () => {
      const soFar = world.requests.length
      await pause(400)
      return world.requests.length === soFar
    }
    await vi.waitUntil(isQuiet, 20_000)
    return world.requests.length - before
  }
  await update(alice, { send: { to: addressOf(carol), amount: 1_000_000n } })
  const mend = world.fault('monad', { garbage: true, times: 999 })
  onTestFinished(followHiddenBalances(carol))
  await homeLoads()
  expect(shown()).toBeUndefined()
  mend()
  await homeLoads()
  expect(shown()).toBe(1)

  await update(alice, { send: { to: addressOf(carol), amount: 500_000n } })
  expect(await homeLoads()).toBe(0)
  searchTokensAnew()
  expect(await homeLoads()).toBeLessThan(12)
  expect(shown()).toBe(1.5)
})

/** The next question about contracts goes to a node that lacks this block. */
function answersFromBefore(block: bigint): () => boolean {
  let isOver = false
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) => {
    if (typeof init?.body !== 'string' || !init.body.includes('"eth_call"')) return world.fetch(url, init)
    isOver = true
    vi.stubGlobal('fetch', world.fetch)
    const body = init.body.replaceAll('"latest"', `"${toHex(block - 1n)}"`)
    return world.fetch(url, { ...init, body })
  })
  return () => isOver
}

test('coins go in and come out as coins, and none twice while the first may land or has landed unseen', async () => {
  const at = (await version3.wrapperFor(mon.token)) as Hex
  const amount = 10n ** 18n
  const deposit = { token: mon.token, amount, native: true }
  await sendMonadCalls(bob, [{ label: '', call: () => version3.depositCall(addressOf(bob), at, deposit) }])
  const { total } = await version3.load(bob, at)
  expect(total).toBe(deposited(amount))

  const stranger = `0x${'77'.repeat(20)}` as const
  const withdraw = { to: stranger, amount: total, asNative: true }
  const steps = new Set<string | undefined>()
  const takeOut = () =>
    sendMonadCalls({ ...bob, onProgress: ({ step }) => void steps.add(step) }, [
      updateStep(mon, {
        wrapper: at,
        prepare: () => version3.prepareUpdate(bob, at, { withdraw }),
      }),
    ])
  await world.mining('monad', false)
  const first = takeOut()
  await vi.waitUntil(() => steps.has('waiting'), { timeout: 60_000 })
  expect(await takeOut()).toMatchObject({ is: 'unsent', error: { code: 'earlier-open' } })
  await world.mining('monad', true)
  expect(await first).toMatchObject({ is: 'done' })

  // As after a reload: home has followed it to its end, and nobody was there to see it.
  const { seen: _, ...payment } = (await readPayments())[0] as Payment
  // Whoever reads the device's store learns neither whom it went to nor how much it was.
  expect(payment).toMatchObject({ to: '', amount: null })
  expect(JSON.stringify(payment)).not.toContain(stranger)
  await addPayment({ ...payment, id: 'unseen' })
  expect(await takeOut()).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
  expect(await readTokenBalance(monad(), stranger, 'native')).toBe(deposited(total))
})

test('a proof that took so long that the network got dearer isn’t paid for with more than was shown', async () => {
  const overview = (await readOverview(alice, mon)) as MovableOverview
  const own = addressOf(alice)
  const wanted = { move: 'wrap', overview, amount: parseEther('1'), to: own, skips: [], price: null } as const
  const review = async () => (await planMove({ ...wanted, owner: alice, token: mon })) as MovePlan
  const plan = await review()
  const tip = toHex(parseGwei('500'))
  const end = world.fault('monad', { on: 'eth_maxPriorityFeePerGas', result: tip, times: Infinity })
  const dearer = await carryOutMove(alice, plan, () => undefined)
  end()
  expect(dearer).toMatchObject({ is: 'unsent', error: { code: 'dearer' } })
  expect(await carryOutMove(alice, await review(), () => undefined)).toMatchObject({ is: 'done' })
})

test('whoever makes nearly all MON private reads that taking it out will need some', async () => {
  const overview = (await readOverview(alice, mon)) as MovableOverview
  const own = addressOf(alice)
  const held = await readTokenBalance(monad(), own, 'native')
  const wanted = {
    owner: alice,
    move: 'wrap',
    token: mon,
    overview,
    to: own,
    skips: [],
    price: null,
  } as const
  const half = await planMove({ ...wanted, amount: held / 2n })
  const most = await planMove({ ...wanted, amount: held - 10n ** 17n })
  expect(half).toMatchObject({ missingLater: 0n })
  expect((most as MovePlan).missingLater).toBeGreaterThan(10n ** 18n)
})

test('an unreadable payment is lost only with consent, and never on the word of one node', async () => {
  const keys = await confidentialV2Keys(alice)
  const { tag } = await confidentialV2Keys(bob)
  const { state, view, unconsumed } = await readConfidentialAccount(monad(), wrapper, addressOf(alice), keys)
  expect(unconsumed).toEqual([])
  const spoilt = buildBalanceUpdate({
    chainId: 143,
    wrapper,
    account: addressOf(alice),
    secret: keys.secret,
    state: { ...state, balance: view.available },
    entries: [],
    send: {
      to: addressOf(bob),
      recipientTag: tag,
      amount: 1n,
      ciphertext: randomBytes(CONF_NOTE_BYTES).with(0, 1),
    },
  })
  const args = [addressOf(alice), spoilt.update, bytesTo0x(await proveOnDevice(spoilt))] as const
  const data = encodeFunctionData({ abi: wrapperV3Abi, functionName: 'update', args })
  await sendMonadCalls(alice, [{ label: '', call: () => Promise.resolve({ to: wrapper, data }) }])
  const before = await totalOf(bob)
  await world.feature('confidential').deposit(addressOf(bob), 2_000_000n)

  const { unreadable, total, reach } = await version3.load(bob, wrapper)
  expect([unreadable.length, total, reach]).toEqual([1, before + deposited(2_000_000n), before])
  const all = { withdraw: { to: addressOf(bob), amount: total, asNative: false } }
  expect(await update(bob, all)).toMatchObject({ is: 'unsent', error: { name: 'UnreadableNotesError' } })
  const skips = unreadable.map(({ index }) => index)
  const agreed = await version3.prepareUpdate(bob, wrapper, all, skips)
  expect([agreed.skipped, agreed.newBalance]).toEqual([1, 0n])

  // The first node gives other bytes for a payment that is sound.
  expect(await update(alice, { send: { to: addressOf(bob), amount: 500_000n } })).toMatchObject({
    is: 'done',
  })
  const { places } = await readConfidentialAccount(
    monad(),
    wrapper,
    addressOf(bob),
    await confidentialV2Keys(bob),
  )
  const engine = await world.evm('monad')
  const block = toHex(places.at(-1)?.block ?? 0n)
  const filter = { address: wrapper, fromBlock: block, toBlock: block }
  const [log] = (await engine.ask('eth_getLogs', [filter])) as [{ data: string }]
  const lie = { ...log, data: `${log.data.slice(0, 400)}${'0'.repeat(100)}${log.data.slice(500)}` }
  const endLie = world.fault('rpc/monad', { on: 'eth_getLogs', result: [lie], times: 99 })
  await world.feature('confidential').deposit(addressOf(bob), 1_000_000n)
  const lied = await version3.load(bob, wrapper)
  expect(lied.unreadable.length).toBeGreaterThan(1)
  const both = lied.unreadable.map(({ index }) => index)
  const behind = { withdraw: { ...all.withdraw, amount: total + 100_000n } }
  const checked = await version3.prepareUpdate(bob, wrapper, behind, both)
  expect([checked.skipped, checked.newBalance]).toEqual([1, 400_000n + deposited(1_000_000n)])
  endLie()
})

test('a Tavrisk is paid once, and whoever has its text takes what is in it, also with a passkey', async () => {
  const tavrisk = newTavrisk(usdc.token)
  const all = await totalOf(alice)
  const funding = { tavrisk, wrapper, amount: all }
  const prepare = async () => prepareFunding(addressOf(alice), await confidentialV2Keys(alice), funding)
  expect(await tavriskExists(tavrisk)).toBe(false)
  const payment = await prepare()
  expect(await fundTavrisk(alice, funding, payment)).toMatchObject({ is: 'done' })
  expect(await fundTavrisk(alice, funding, payment)).toMatchObject({
    is: 'unsent',
    error: expect.any(AlreadyFundedError) as Error,
  })
  await expect(prepare()).rejects.toThrow(AlreadyFundedError)

  const opened = tavriskFromText(tavrisk.text)
  expect([opened.account, await tavriskExists(opened)]).toEqual([tavrisk.account, true])
  expect(await tavriskExists({ ...opened, floor: 1n })).toBe(false)
  const { deposit } = world.feature('confidential')
  await expect(deposit(tavrisk.account, 250_000n)).rejects.toThrow('deposit refused')
  for (let paid = 0; paid < 8; paid++) await deposit(tavrisk.account, 1_000_000n)
  const read = await readTavriskAccount(opened, wrapper)
  const amount = read.view.total
  expect([amount, tavriskSteps(read, amount)]).toEqual([all + 8n * deposited(1_000_000n), 2])

  const claim = (to: Hex) =>
    claimTavrisk(bob, {
      tavrisk: opened,
      wrapper,
      request: { withdraw: { to, amount, asNative: false } },
      limit: 2,
    })
  await expect(claim(tavrisk.account)).rejects.toThrow('That is the Tavrisk’s own address.')
  const before = await readTokenBalance(monad(), addressOf(bob), usdc.token)
  softPasskeys()
  await enrolPasskeyAccount(bob)
  expect(await claim(addressOf(bob))).toMatchObject({ is: 'done' })
  expect(await readTokenBalance(monad(), addressOf(bob), usdc.token)).toBe(before + deposited(amount))

  // Lost on its way, it is only waited for: the next one would be refused.
  onTestFinished(world.fault('monad-sponsor', { on: '/passkey', drop: true, times: Infinity }))
  const call = () =>
    version3.depositCall(addressOf(bob), wrapper, { token: usdc.token, amount: 1n, native: false })
  const lost = await sendMonadCalls(bob, [{ label: '', once: 'hidden', call }])
  expect(lost).toMatchObject({ is: 'unsure', givesWay: false })
})

test('a silent network doesn’t pass for one without private balances', async () => {
  const speakAgain = world.fault('monad', { ...FAULTS.busy, on: 'eth_getCode', times: 99 })
  await expect(readOverview(alice, usdc)).rejects.toThrow('HTTP request failed')
  speakAgain()
  expect(await readOverview(alice, usdc)).toMatchObject({ registered: true, hasEarlier: false })
})
