import 'fake-indexeddb/auto'

import { getAnnouncementsForUser } from '@scopelift/stealth-address-sdk'
import { erc20Abi, formatEther, parseEther, parseUnits } from 'viem'
import { getBalance, getLogs, getTransactionCount } from 'viem/actions'
import { afterAll, describe, expect, onTestFinished, test, vi } from 'vitest'

import { nameOf } from '#app/contacts/people.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { bucketBlocks } from '#chains/mail/mailBuckets.ts'
import { postEnvelopes } from '#chains/mail/mailWrites.ts'
import { monadChain, monadClient } from '#chains/mail/monadChain.ts'
import { addPayment, type Payment, readPayments } from '#chains/payments.ts'
import { readPeople } from '#chains/people/readPeople.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { chainsKeys } from '#config/storageKeys/chains.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import { STEALTH_ANNOUNCER_ABI, STEALTH_ANNOUNCER_ADDRESS } from '#core/privacy/stealth/stealthContracts.ts'
import {
  STEALTH_ANNOUNCEMENTS_TOPIC,
  encodeMetaPost,
  stealthMetaTopic,
} from '#core/privacy/stealth/stealthRecords.ts'
import { STEALTH_SCHEME_HYBRID, STEALTH_SCHEME_SECP256K1 } from '#core/privacy/stealth/stealthSchemes.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { kvStore } from '#lib/kvStore.ts'
import { type Progress, orThrow } from '#lib/outcome.ts'
import type { UserError } from '#lib/UserError.ts'
import { onMailActivity } from '#messaging/mailActivity.ts'
import { startMailLoop } from '#messaging/mailLoop.ts'
import { changeMailSettings, mailSettings } from '#messaging/identity/mailSettings.ts'
import { withOwnRecords } from '#portfolio/activity/loadActivity.ts'
import type { CoinSum } from '#portfolio/core/splitPrivateHoldings.ts'
import { lyingNode } from '#chains/testing/lyingNode.ts'
import { firstNodeLies } from '#chains/testing/withLiar.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld } from '#world/world.ts'

import { KNOWN_TOKENS } from './core/knownTokens.ts'
import { lookAtPayments } from './lookAtPayments.ts'
import { matchEnvelopes } from './matchEnvelopes.ts'
import { affordableMon, reservePreflight } from './monadReserve.ts'
import { metaEntries, myMetaAddress, viewSide } from './ownMeta.ts'
import { asPaidBefore, noteStealthPaid } from './paidBefore.ts'
import { feeStipend, planStealthSend, planSteps } from './planStealthSend.ts'
import { listMeta, publishMeta } from './publishMeta.ts'
import { receivingPublished } from './receivingPublished.ts'
import { resolveStealth } from './resolveStealth.ts'
import { loadScanState, unreadableBlocks, updateScanState } from './scanStore.ts'
import { sendStealth, stealthFees } from './sendStealth.ts'
import { startStealthSync } from './startStealthSync.ts'
import { type StealthBalance, byMoney, stealthBalances } from './stealthBalances.ts'
import { NeedsGasError, planSweep, sweepStealth } from './sweepStealth.ts'
import { syncStealth } from './syncStealth.ts'
import { privatePeople } from './testing/privatePeople.ts'

const world = await createWorld({ with: ['stealth'] })
const { ann, bob, carol } = await privatePeople(world)
// Monad is quicker than the world's idle networks, and a move waits for ten of its blocks.
const beat = setInterval(() => void world.mine('monad'), 200)
afterAll(() => {
  clearInterval(beat)
  world.close()
})

const [USDC] = [...KNOWN_TOKENS.values()].map(({ address }) => address)
const FIVE = parseUnits('5', 6)
const DELEGATED = `0xef0100${'11'.repeat(20)}`

async function recipient(text: string) {
  const found = await resolveStealth(text)
  if (!found) throw new Error(`${text} can't be paid`)
  return found
}

const monOf = (owner: string) => getBalance(monadClient(), { address: owner as Hex })
const usdcOf = (owner: Hex) => readTokenBalance(monadChain(), owner, USDC ?? '')

test('a handle is paid, and only its owner finds the money and moves it, though the answers are lost', async () => {
  expect(await receivingPublished(bob)).toEqual({
    owner: bob.mailAddress,
    published: true,
    scheme: STEALTH_SCHEME_HYBRID,
    isListed: true,
  })
  const plan = await planStealthSend(await recipient(' @bob '), USDC, FIVE, await feeStipend())
  const fees = (await stealthFees(ann.account.evmAddress as Hex, plan)) ?? []
  const fee = fees.reduce((sum, one) => sum + Number(one), 0)
  // The price rose after the review.
  const dearer = await sendStealth(ann, { ...plan, fees: fees.map((one) => one / 2n) })
  expect(dearer).toMatchObject({ is: 'unsent', error: { code: 'dearer' } })
  const before = await monOf(ann.account.evmAddress)
  const priced = { ...plan, fees }
  const pay = () => sendStealth(ann, priced)
  const [paid, again] = await Promise.all([pay(), pay()])
  expect([orThrow(paid).steps.length, again]).toEqual([3, paid])
  expect((await readPayments()).map(({ use, to, amount }) => [use, to, amount])).toEqual([
    ['private', plan.stealthAddress, 5],
    ['begun', '', displayNumber(plan.stipend, 18)],
    ['begun', '', null],
  ])
  const cost = Number(before - (await monOf(ann.account.evmAddress)) - plan.stipend)
  expect(cost).toBeLessThanOrEqual(fee)
  expect(cost).toBeGreaterThan(fee / 4)

  expect(await syncStealth(ann)).toEqual([])
  const [found] = await syncStealth(bob)
  expect(found).toMatchObject({ stealthAddress: plan.stealthAddress, claimed: { token: USDC, amount: FIVE } })
  expect(await syncStealth(bob)).toEqual([])

  const [balance] = await stealthBalances(bob)
  if (!balance) throw new Error('nothing found')
  expect(balance).toMatchObject({ native: plan.stipend, tokens: [{ symbol: 'USDC', balance: FIVE }] })
  const to = someone()
  const losing = ({ step }: Progress) => {
    if (step === 'broadcasting') world.fault('monad', FAULTS.sentThenDropped)
  }
  orThrow(await sweepStealth(bob, await planSweep(balance, to), losing))
  expect(await usdcOf(to)).toBe(FIVE)
  expect(await getTransactionCount(monadClient(), { address: plan.stealthAddress })).toBe(2)
  expect(await getBalance(monadClient(), { address: to })).toBeGreaterThan(0n)
  // A node that is behind can't know.
  const old = { number: '0x1', timestamp: '0x1' }
  const mend = world.fault('monad-1', { on: 'eth_getBlockByNumber', result: old, times: 9 })
  expect((await stealthBalances(bob))[0]?.found).not.toHaveProperty('emptySince')
  mend()
  const [left] = await stealthBalances(bob)
  expect(left).toMatchObject({ tokens: [], found: { emptySince: expect.any(Number) } })
  expect(Object.keys(left?.found.swept ?? {})).toEqual([USDC?.toLowerCase(), 'native'])
  // Whoever reads the device's store must not learn which one-time addresses are this person's.
  const outbox = `${chainsKeys.evmOutbox}:143:${plan.stealthAddress.toLowerCase()}`
  expect(await kvStore.get(outbox)).toBeUndefined()
})

test('the MON that a recipient gets for their fee is no node’s choice', async () => {
  // 0.002 MON for each unit of gas.
  const block = { number: '0x1', timestamp: '0x1', baseFeePerGas: '0x71afd498d0000' }
  onTestFinished(world.fault('monad', { on: 'eth_getBlockByNumber', result: block, times: Infinity }))
  expect(await feeStipend()).toBe(10n ** 18n)
})

describe('an answer that is lost', () => {
  test.each([
    ['the announcement', 0, 'Nothing has been paid yet: your money is in your account.'],
    [
      'the MON for its fee',
      1,
      'Only the MON for the network fee has reached @bob. The payment itself is still in your account.',
    ],
    ['the payment', 2, undefined],
  ])('after %s leads to one payment, and says where the money is', async (_, lost, leaves) => {
    const address = ann.account.evmAddress as Hex
    const before = await getTransactionCount(monadClient(), { address })
    const plan = await planStealthSend(await recipient('@bob'), USDC, FIVE, await feeStipend())
    let broadcasts = 0
    let answerAgain = () => {}
    const outcome = await sendStealth({ ...ann, timeoutMs: 1000 }, plan, ({ step }) => {
      if (step !== 'broadcasting' || broadcasts++ !== lost) return
      world.fault('monad', FAULTS.sentThenDropped)
      answerAgain = world.fault('monad', { on: 'eth_getTransaction', drop: true, times: 999 })
    })
    if (outcome.is !== 'unsure') throw new Error(outcome.is)
    answerAgain()
    const later = await outcome.checkStatus()
    expect(later).toMatchObject(leaves ? { is: 'partial', leaves } : { is: 'done' })
    if (later?.is === 'partial') orThrow(await later.resume())
    expect(await usdcOf(plan.stealthAddress)).toBe(FIVE)
    expect(await getTransactionCount(monadClient(), { address })).toBe(before + 3)
  })
})

test('an equal payment to the same person is known, though each has an address of its own', async () => {
  const pay = async (name: string, amount: bigint) => {
    const payee = await recipient(name)
    return { payee, plan: await planStealthSend(payee, undefined, amount) }
  }
  const first = await pay('@bob', 5n)
  await noteStealthPaid(ann, first.payee, first.plan)
  orThrow(await sendStealth(ann, first.plan))
  // As after a reload: nobody has seen it land.
  const { seen: _, ...payment } = (await readPayments())[0] as Payment
  await addPayment({ ...payment, id: 'unseen' })

  const asked = await Promise.all([pay('@bob', 5n), pay('@bob', 6n), pay('@carol', 5n)])
  const isRepeated = async ({ payee, plan }: (typeof asked)[0]) =>
    (await asPaidBefore(ann, payee, plan)).to === first.plan.stealthAddress
  expect(await Promise.all(asked.map(isRepeated))).toEqual([true, false, false])
  // The address would tell nobody who it was.
  const people = await readPeople(ann.keyring, [ann.accountId])
  expect(nameOf(first.plan.stealthAddress, people)).toBe('@bob')
})

test.each([
  ['plenty stays', '0x', '5', false],
  ['under 10 MON stays', '0x', '92', true],
  ['it is delegated and plenty stays', DELEGATED, '5', false],
  ['it is delegated and under 10 MON stays', DELEGATED, '92', 'reserve'],
  ['there is too little', '0x', '100', 'fee-short'],
])('Monad’s reserve, when %s', async (_, code, mon, expected) => {
  const address = someone()
  await world.fund('monad', address, '100')
  const end = world.fault('monad', { on: 'eth_getCode', result: code, times: 9 })
  const checked = await reservePreflight(address, [{}, { value: parseEther(mon) }]).then(
    ({ waitBeforeValue }) => waitBeforeValue,
    (refusal: UserError) => refusal.code,
  )
  end()
  expect(checked).toBe(expected)
})

test('the most that a delegated account can pay leaves it what Monad makes it keep', async () => {
  const address = someone()
  await world.fund('monad', address, '100')
  onTestFinished(world.fault('monad', { on: 'eth_getCode', result: DELEGATED, times: 9 }))
  const value = await affordableMon(address, parseEther('100'))
  expect(await reservePreflight(address, [{}, { value }])).toEqual({ waitBeforeValue: false })
})

describe('somebody on scheme 1', () => {
  test('is found by an independent ERC-5564 library, with the key to the money', async () => {
    const { view } = await viewSide(carol)
    const to = await recipient('@carol')
    expect([to.scheme, to.via]).toEqual([STEALTH_SCHEME_SECP256K1, 'mail'])
    const plan = await planStealthSend(to, undefined, parseEther('2'))
    expect(orThrow(await sendStealth(ann, plan)).steps.length).toBe(3)

    const [, event] = STEALTH_ANNOUNCER_ABI
    const logs = await getLogs(monadClient(), {
      address: STEALTH_ANNOUNCER_ADDRESS,
      event,
      fromBlock: 0n,
      strict: true,
    })
    const found = await getAnnouncementsForUser({
      announcements: logs.map(({ args, ...log }) => ({ ...log, ...args })) as never,
      spendingPublicKey: bytesTo0x(view.spendingPublicKey),
      viewingPrivateKey: bytesTo0x(view.viewingKey),
      clientParams: { publicClient: monadClient() as never },
    })
    expect(found.map(({ stealthAddress }) => stealthAddress)).toEqual([plan.stealthAddress])
    expect(await syncStealth(carol)).toMatchObject([{ stealthAddress: plan.stealthAddress }])
  })

  test('is not paid where their own wallet reads nothing, unless they are known to read the mail contract', async () => {
    const meta = bytesTo0x((await myMetaAddress(carol)).meta)
    const isAbsent = { on: 'eth_getCode', result: '0x', times: 9 }
    const [stranger, known] = [await recipient(`st:monad:${meta}`), await recipient('@carol')]
    const end = world.fault('monad', isAbsent)
    await expect(planStealthSend(stranger, undefined, 1n)).rejects.toThrow('Nothing was sent.')
    expect(planSteps(await planStealthSend(known, undefined, 1n)).length).toBe(2)
    end()
    expect(planSteps(await planStealthSend(stranger, undefined, 1n)).length).toBe(3)
  })
})

test('a mail key without the MON for the public register is listed there later', async () => {
  await changeMailSettings(() => ({ rotation: 1 }))
  onTestFinished(() => changeMailSettings(() => ({ rotation: 0 })))
  const address = await bob.keyring.mailAddress(bob.accountId, 1)
  await world.fund('monad', address, '0.1')
  expect((await publishMeta(bob)).is).toBe('partial')
  expect(await receivingPublished(bob)).toMatchObject({ published: true, isListed: false })
  await world.fund('monad', address, '0.2')
  expect(orThrow(await listMeta(bob)).steps.length).toBe(1)
  expect(await receivingPublished(bob)).toMatchObject({ published: true, isListed: true })
})

test('a payment to the name of earlier keys is found after the change to new ones', async () => {
  await changeMailSettings(() => ({ rotation: 1 }))
  onTestFinished(() => changeMailSettings(() => ({ rotation: 0 })))
  await syncStealth(bob)
  const plan = await planStealthSend(await recipient('@bob'), undefined, 1n)
  orThrow(await sendStealth(ann, plan))
  expect(await syncStealth(bob)).toMatchObject([{ stealthAddress: plan.stealthAddress }])
})

test('whoever can be paid is told from whoever can’t, and neither from a dead node', async () => {
  const hybrid = bytesTo0x((await myMetaAddress(bob)).meta)
  expect(await resolveStealth(`st:ethereum:${hybrid}`)).toMatchObject({
    via: 'pasted',
    chainLabel: 'ethereum',
    label: `st:ethereum:${hybrid.slice(0, 12)}…${hybrid.slice(-8)}`,
  })
  await expect(resolveStealth(`st:monad:${hybrid.slice(0, -2)}`)).rejects.toThrow(
    'That is not a stealth meta-address this wallet can pay.',
  )
  expect((await recipient(bob.mailAddress.toLowerCase())).via).toBe('registry')
  expect(await resolveStealth(someone())).toBeNull()
  await expect(resolveStealth('@nobody')).rejects.toThrow('No one holds @nobody.')
  const mend = world.fault('monad', { status: 503, times: 99 })
  await expect(resolveStealth('@bob')).rejects.toThrow(Error)
  mend()
})

test('only the owner’s own posts count, however many others stand in their bucket', async () => {
  const foreign = bytesTo0x(encodeMetaPost(metaEntries(await viewSide(ann))))
  const sender = { ...ann, rotation: mailSettings().rotation }
  const bucket = stealthMetaTopic(carol.mailAddress)
  orThrow(await postEnvelopes(sender, [bucket, bucket], [foreign, '0x01']))
  const found = await recipient('@carol')
  expect(found.meta.spendingPublicKey).toEqual((await viewSide(carol)).view.spendingPublicKey)
})

describe('a scan', () => {
  const payBob = async () => {
    const plan = await planStealthSend(await recipient('@bob'), undefined, 1n)
    orThrow(await sendStealth(ann, plan))
    return plan.stealthAddress
  }
  const foundNow = async () => (await syncStealth(bob)).map(({ stealthAddress }) => stealthAddress)

  test('passes over blocks that can’t be read, and comes back to them', async () => {
    await syncStealth(bob)
    const paid = [await payBob(), await payBob()]
    const mend = world.fault('monad', { on: 'eth_getLogs', result: [], times: 99 })
    expect([await foundNow(), await unreadableBlocks(bob)]).toEqual([[], 2])
    mend()
    expect([await foundNow(), await unreadableBlocks(bob)]).toEqual([paid, 0])
  })

  test('stops inside a block when its time is up, and goes on at the same envelope', async () => {
    const { view } = await viewSide(bob)
    const [own] = (await loadScanState(bob)).found
    if (!own) throw new Error('nothing found yet')
    const { txHash } = own
    const envelopes = Array.from({ length: 30 }, () => ({ payload: '0x01' as Hex, txHash })).concat({
      payload: own.announcement,
      txHash,
    })
    const first = await matchEnvelopes(view, 1n, envelopes, 0, () => true)
    expect(first).toEqual({ payments: [], stoppedAt: 25 })
    const { payments } = await matchEnvelopes(view, 1n, envelopes, first.stoppedAt ?? 0, () => true)
    expect(payments).toMatchObject([{ stealthAddress: own.stealthAddress }])
  })

  test('tells a screen that joins it how far it came', async () => {
    await payBob()
    const told: [number, number][] = []
    await Promise.all([syncStealth(bob), syncStealth(bob, (...reached) => void told.push(reached))])
    const [done, total] = told.at(-1) ?? []
    expect(done).toBeGreaterThan(0)
    expect(done).toBe(total)
  })

  test('misses nothing after a node has named blocks too many', async () => {
    const real = await bucketBlocks(STEALTH_ANNOUNCEMENTS_TOPIC, 0, 999)
    const told = [...real, ...[1n, 2n, 3n].map((more) => (real.at(-1) ?? 0n) + more)]
    const say = (_: Hex, from: bigint, limit: bigint) => told.slice(Number(from), Number(from + limit))
    vi.stubGlobal('fetch', lyingNode(fetch, { abi: MAIL_ABI, functionName: 'blocksOf', say }))
    await syncStealth(bob)
    vi.unstubAllGlobals()
    const paid = [await payBob(), await payBob()]
    expect([await foundNow(), await unreadableBlocks(bob)]).toEqual([paid, 0])
  })

  test('begins anew on another chain, such as a restarted local one', async () => {
    await syncStealth(bob)
    await updateScanState(bob, ({ found, cursor }) => ({
      cursor,
      marks: [{ at: 0, block: '1' }],
      found: found.slice(1),
    }))
    expect((await foundNow()).length).toBe(1)
  })

  test('runs with the mail loop, and tells the screens what it found', async () => {
    const address = await payBob()
    const heard = new Promise<void>((resolve) => onTestFinished(onMailActivity(resolve)))
    onTestFinished(startStealthSync())
    onTestFinished(startMailLoop(bob))
    await heard
    expect((await loadScanState(bob)).found.at(-1)?.stealthAddress).toBe(address)
  })

  test('whose earlier state doesn’t open fails, and writes nothing over it', async () => {
    const key = `${appKeys.accountStore}${bob.accountId}:stealth`
    const record = await kvStore.get(key)
    const damaged = `${String(record).slice(0, -4)}0000`
    await kvStore.set(key, damaged)
    await payBob()
    for (const work of [syncStealth, stealthBalances]) await expect(work(bob)).rejects.toThrow(Error)
    expect(await kvStore.get(key)).toBe(damaged)
    await kvStore.set(key, record)
    expect((await foundNow()).length).toBe(1)
  })
})

test('who is paid learns it once, with who paid, and nothing of what was only announced', async () => {
  await syncStealth(bob)
  await lookAtPayments(bob)
  const unmoved = () => queryClient.getQueryData<CoinSum[]>(['private-payments', bob.accountId]) ?? []
  const dollars = () => unmoved().find(({ symbol }) => symbol === 'USDC')?.amount ?? 0
  const before = dollars()
  const plan = await planStealthSend(await recipient('@bob'), USDC, FIVE, await feeStipend())
  const { payments } = plan
  const arrivedAfter = async (some: typeof payments) => {
    orThrow(
      await sendStealth(ann, { ...plan, announce: some === payments ? [] : plan.announce, payments: some }),
    )
    await syncStealth(bob)
    return (await lookAtPayments(bob)).arrived
  }
  expect(await arrivedAfter([])).toEqual([])
  // The MON for Bob's fee goes ahead.
  expect(await arrivedAfter(payments.slice(0, 1))).toEqual([])
  expect(dollars()).toBe(before)
  const [paid, ...others] = await arrivedAfter(payments)
  expect([paid?.amount, paid?.symbol, paid?.from?.toLowerCase(), others]).toEqual([
    5,
    'USDC',
    ann.account.evmAddress.toLowerCase(),
    [],
  ])
  expect(dollars()).toBe(before + 5)
  expect((await lookAtPayments(bob)).arrived).toEqual([])
  const [row] = await withOwnRecords(bob.account, [], bob.keyring)
  expect(row).toMatchObject({ kind: 'received', amountUi: 5, symbol: 'USDC', counterparty: paid?.from })
})

test('a payment isn’t forgotten because one node says for a week that it is empty', async () => {
  const plan = await planStealthSend(await recipient('@bob'), USDC, FIVE)
  orThrow(await sendStealth(ann, plan))
  const [found] = await syncStealth(bob)
  if (!found) throw new Error('nothing found')
  const day = 86_400_000
  const old = { seenAt: Date.now() - 9 * day, emptySince: Date.now() - 8 * day }
  const never = { ...found, ...old, stealthAddress: someone() }
  await updateScanState(bob, (stored) => ({
    ...stored,
    found: [...stored.found.map((one) => (one.txHash === found.txHash ? { ...one, ...old } : one)), never],
  }))
  // Without a node of one's own there are several.
  const { rpcOverrides } = useSettingsStore.getState()
  useSettingsStore.setState({ rpcOverrides: {} })
  vi.stubGlobal('fetch', world.fetch)
  onTestFinished(() => {
    useSettingsStore.setState({ rpcOverrides })
    vi.unstubAllGlobals()
  })
  const mend = firstNodeLies(monadChain(), { abi: erc20Abi, functionName: 'balanceOf', say: () => 0n })
  await stealthBalances(bob)
  mend()
  const kept = (await loadScanState(bob)).found.map(({ stealthAddress }) => stealthAddress)
  expect([kept.includes(plan.stealthAddress), kept.includes(never.stealthAddress)]).toEqual([true, false])
})

test('400 notes without money, or with next to none, don’t bury a payment', async () => {
  const plan = await planStealthSend(await recipient('@bob'), undefined, parseEther('1'))
  orThrow(await sendStealth(ann, plan))
  const [found] = await syncStealth(bob)
  if (!found) throw new Error('nothing found')
  const junk = Array.from({ length: 400 }, () => ({ ...found, stealthAddress: someone() }))
  await world.fund('monad', junk[9]?.stealthAddress ?? '', '0.01')
  const before = await loadScanState(bob)
  await updateScanState(bob, (stored) => ({ ...stored, found: [...stored.found, ...junk] }))
  onTestFinished(() => updateScanState(bob, () => before))
  const seen = vi.fn<(soFar: readonly StealthBalance[]) => void>()
  const balances = await stealthBalances(bob, seen)
  expect(seen.mock.calls[0]?.[0].length).toBeLessThan(50)
  const [first] = balances.toSorted(byMoney).filter(({ tokens }) => tokens.length === 0)
  expect(first?.found.stealthAddress).toBe(plan.stealthAddress)
})

test('MON that its own fee would eat is never called moved', async () => {
  const plan = await planStealthSend(await recipient('@bob'), undefined, parseEther('1'))
  orThrow(await sendStealth(ann, plan))
  const [found] = await syncStealth(bob)
  if (!found) throw new Error('nothing found')
  const balance = { found, native: parseEther('1'), tokens: [] }
  const [here, there] = [await planSweep(balance, someone()), await planSweep(balance, someone())]
  expect((await sweepStealth(bob, here)).is).toBe('done')
  // Another tab still shows it.
  expect(await sweepStealth(bob, there)).toMatchObject({ is: 'unsent', error: { code: 'nothing-left' } })
  await expect(planSweep(balance, someone())).rejects.toMatchObject({ code: 'nothing-left' })
})

test('tokens without the MON to move them ask for exactly what is missing', async () => {
  const plan = await planStealthSend(await recipient('@bob'), USDC, FIVE)
  orThrow(await sendStealth(ann, plan))
  await syncStealth(bob)
  const balanceNow = async () => {
    const all = await stealthBalances(bob)
    const one = all.find(({ found }) => found.stealthAddress === plan.stealthAddress)
    if (!one) throw new Error('nothing found')
    return one
  }
  const refusal = await planSweep(await balanceNow(), someone()).catch((error: unknown) => error)
  if (!(refusal instanceof NeedsGasError)) throw refusal
  expect(refusal.stealthAddress).toBe(plan.stealthAddress)
  await world.fund('monad', plan.stealthAddress, formatEther(refusal.needWei * 2n))
  const to = someone()
  const moved = await sweepStealth(bob, await planSweep(await balanceNow(), to))
  expect([moved.is, await usdcOf(to)]).toEqual(['done', FIVE])
})
