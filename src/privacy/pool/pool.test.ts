/*
 * Runs the pool's deposits, private sends, swaps and withdrawals end to end against a simulated
 * world whose fetch replaces the global one. The tests share one world, one keyring and two
 * senders, so balances and unresolved payments carry over from test to test and their order
 * matters. Faults injected into the chain or the service lose, refuse or garble answers. The
 * outcomes then have to tell apart what was done, what was not sent and what is unsure, and the
 * balances show that money moved exactly once.
 */
import 'fake-indexeddb/auto'

import { type Hex, parseEther, parseUnits } from 'viem'
import { getBalance } from 'viem/actions'
import { afterAll, expect, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { DIZEDORU_NETWORKS, type DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { Progress, Unsure } from '#lib/outcome.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld } from '#world/world.ts'

import { executeDeposit } from './deposit/executeDeposit.ts'
import { quoteDeposit } from './deposit/quoteDeposit.ts'
import { virtualNonce } from './moves/openMove.ts'
import { privateSend } from './moves/privateSend.ts'
import { privateSwap, quotePrivateSwap } from './moves/privateSwap.ts'
import { executeWithdrawal, prepareWithdrawal } from './moves/withdraw.ts'
import { isReceivingKeyRegistered, nativeChain, nativeClient } from './nativeChain.ts'
import type { PoolSender } from './PoolOwner.ts'
import { dizedoruRpc } from './service/dizedoruRpc.ts'
import {
  type DizedoruToken,
  fetchDizedoruTokens,
  hasDizedoruAccess,
  readPrivateBalances,
} from './service/poolReads.ts'
import { setUpDizedoru } from './service/setUpDizedoru.ts'

/**
 * The world has to exist, with its fetch in place, before the first test asks the network for
 * something; the top-level await holds the tests back until then.
 */
const world = await createWorld({ with: ['dizedoru'] })
vi.stubGlobal('fetch', world.fetch)
afterAll(() => world.close())
const service = world.feature('dizedoru')

/**
 * The first configured network must be Monad: the cast checks nothing, and the tests fund and
 * inspect 'monad' by name while passing this object to the pool.
 */
const [monad] = DIZEDORU_NETWORKS as [DizedoruNetwork]
const keyring = await fakeKeyring()
const accounts = (await keyring.state()).accounts as [WalletAccount, WalletAccount]
/**
 * Both senders share one keyring and differ in the account alone, so each can be the other's
 * payee.
 */
const [mira, noah] = accounts.map((account): PoolSender => ({ account, keyring })) as [PoolSender, PoolSender]
const addressOf = ({ account }: PoolSender) => account.evmAddress as Hex
/**
 * Twenty times the byte 57 makes a well-formed 20-byte address. It receives every withdrawal that
 * succeeds, and as the tests compare its full balance, a new withdrawal to it on the same chain
 * shifts later expectations.
 */
const stranger = `0x${'57'.repeat(20)}` as const

test('without any sanctions list nothing is done, and with one nothing for who is on it', async () => {
  // The fault lasts until end() is called, so repeated attempts cannot get past it. It has to be
  // lifted before the second half, which needs a readable list to find a listed address.
  const end = world.fault('dizedoru', { on: '/sanctions', status: 503, times: Infinity })
  await expect(setUpDizedoru(monad, mira)).rejects.toMatchObject({ code: 'no-sanctions-list' })
  end()
  const [mon] = (await fetchDizedoruTokens(monad)) as [DizedoruToken]
  const listed = service.sanctioned[0] ?? ''
  // One unit is enough here, as the refusal comes while the withdrawal is being prepared, before
  // there is anything to execute.
  await expect(prepareWithdrawal(monad, mira, mon, listed, 1n)).rejects.toMatchObject({ code: 'sanctioned' })
})

test('coins go in, to somebody else, through a swap and out, though every answer is lost once', async () => {
  for (const sender of [mira, noah]) {
    await world.fund('monad', addressOf(sender), '100')
    await setUpDizedoru(monad, sender)
    expect(await hasDizedoruAccess(monad, addressOf(sender))).toBe(true)
  }
  const tokens = await fetchDizedoruTokens(monad)
  const [mon, usdc] = tokens as [DizedoruToken, DizedoruToken]
  // The balances come back in a map keyed by lower-case address, so the token's own spelling must
  // be lowered or the lookup gives undefined.
  const balance = async (sender: PoolSender, { address }: DizedoruToken) =>
    (await readPrivateBalances(monad, addressOf(sender), tokens)).get(address.toLowerCase())

  for (const sender of [mira, noah]) {
    // The last argument turns prepaying off, so the balance afterwards is exactly the 10 put in,
    // with no withdrawal fee credited on top. Neither account has a receiving key yet, hence
    // registered: false.
    const quote = await quoteDeposit(monad, sender, mon, parseEther('10'), false)
    expect(quote).toMatchObject({ registered: false, check: { verdict: 'ok' } })
    // Set again for each sender, right before the deposit, so that the lost answer hits the
    // deposit and not the quote. The result must still be 'done', and the balance 10 rather than
    // 20 shows that nothing was sent twice.
    world.fault('monad', FAULTS.sentThenDropped)
    expect(await executeDeposit(monad, sender, mon, quote)).toMatchObject({ is: 'done' })
    expect(await isReceivingKeyRegistered(monad, addressOf(sender))).toBe(true)
    expect(await balance(sender, mon)).toBe(parseEther('10'))
  }

  world.fault('dizedoru', FAULTS.sentThenDropped)
  expect(await privateSend(monad, mira, mon, addressOf(noah), parseEther('4'))).toMatchObject({ is: 'done' })
  // 10 - 4 = 6 for the payer and 10 + 4 = 14 for the payee, so the private send takes no fee out
  // of either side.
  expect([await balance(mira, mon), await balance(noah, mon)]).toEqual([parseEther('6'), parseEther('14')])

  const amountIn = parseEther('2')
  // One percent below the quote is accepted. Multiplying before dividing keeps the precision of
  // whole units: a quote of 1,000,000 gives 990,000.
  const minOut = ((await quotePrivateSwap(monad, mon, usdc, amountIn)) * 99n) / 100n
  world.fault('dizedoru', FAULTS.sentThenDropped)
  expect(await privateSwap(monad, mira, { from: mon, to: usdc, amountIn, minOut })).toMatchObject({
    is: 'done',
  })
  const dollars = (await balance(mira, usdc)) ?? 0n
  expect(dollars).toBeGreaterThanOrEqual(minOut)

  // The whole USDC balance goes out, which is why the private balance must end at exactly 0n. The
  // next test relies on that when it compares against its own deposit alone.
  const prepared = await prepareWithdrawal(monad, mira, usdc, stranger, dollars)
  world.fault('dizedoru', FAULTS.sentThenDropped)
  expect(await executeWithdrawal(monad, mira, usdc, prepared)).toMatchObject({ is: 'done' })
  // This reads the public token balance on the real chain, not the pool's, so it shows that the
  // money has left the pool.
  expect(await readTokenBalance(nativeChain(monad), stranger, usdc.address)).toBe(prepared.recipientAmount)
  expect(await balance(mira, usdc)).toBe(0n)
  // Lost answers must not make the wallet cancel anything at the service. A later test expects
  // exactly one cancellation, so none may be added before it.
  expect(service.cancelled('monad')).toEqual([])
})

test('a token is approved to the unit, and a second deposit takes no key with it', async () => {
  await world.fund('monad', addressOf(mira), '50', 'USDC')
  const usdc = (await fetchDizedoruTokens(monad))[1] as DizedoruToken
  const quote = await quoteDeposit(monad, mira, usdc, parseUnits('20', 6), true)
  // Registered is true because mira's deposit in the previous test already brought her receiving
  // key along.
  expect(quote).toMatchObject({ registered: true, networkFee: { about: expect.any(BigInt) } })
  // Two steps, since a token needs an approval before the deposit itself. A third would mean that
  // the key was registered again.
  expect(await executeDeposit(monad, mira, usdc, quote)).toMatchObject({ is: 'done', steps: [{}, {}] })
  // With prepaying on, what is credited can differ from the 20 entered, so the plan's own figure
  // is compared.
  expect(await service.balanceOf('monad', addressOf(mira), usdc.address)).toBe(quote.plan.credited)
})

test.each(DIZEDORU_NETWORKS.filter(({ id }) => id === 'base' || id === 'ethereum'))(
  'on $label a coin goes in and out to the wei',
  async (network) => {
    await world.fund(network.zelvarChainId, addressOf(noah), '3')
    await setUpDizedoru(network, noah)
    const [eth] = (await fetchDizedoruTokens(network)) as [DizedoruToken]
    const one = parseEther('0.1')
    const quote = await quoteDeposit(network, noah, eth, one, true)
    // The same quote with its fee capped at 1 wei. The real fee is higher, so the deposit must
    // stop as 'dearer' before it is sent.
    const cheaper = { ...quote, networkFee: { about: 1n, most: 1n } }
    expect(await executeDeposit(network, noah, eth, cheaper)).toMatchObject({
      is: 'unsent',
      error: { code: 'dearer' },
    })
    // The untouched quote still goes through, so the refusal before it left nothing open that
    // would block a new deposit.
    expect(await executeDeposit(network, noah, eth, quote)).toMatchObject({ is: 'done' })
    const held = await readPrivateBalances(network, addressOf(noah), [eth])
    expect(held.get(eth.address.toLowerCase())).toBe(quote.plan.credited)
    const prepared = await prepareWithdrawal(network, noah, eth, stranger, quote.plan.credited)
    expect(await executeWithdrawal(network, noah, eth, prepared)).toMatchObject({ is: 'done' })
    // The deposit prepaid the withdrawal fee on top of the 0.1, so taking out everything credited
    // leaves the recipient with at least the full 0.1.
    expect(prepared.recipientAmount).toBeGreaterThanOrEqual(one)
    expect(await getBalance(nativeClient(network), { address: stranger })).toBe(prepared.recipientAmount)
  },
)

test('what the proxy leaves unanswered is unsure, keeps its intent, and is paid once', async () => {
  const [mon] = (await fetchDizedoruTokens(monad)) as [DizedoruToken]
  // The short timeout applies to executing, not to preparing, so an unanswered withdrawal ends as
  // unsure after about a second.
  const hasty = { ...noah, timeoutMs: 1000 }
  const withdraw = async () =>
    executeWithdrawal(monad, hasty, mon, await prepareWithdrawal(monad, noah, mon, stranger, parseEther('1')))
  const paid = async () => getBalance(nativeClient(monad), { address: stranger })
  // What one withdrawal of 1 brings the recipient, worked out while the service still answers.
  // Preparing alone opens nothing: the withdrawals below are not blocked by it.
  const arrives = (await prepareWithdrawal(monad, noah, mon, stranger, parseEther('1'))).recipientAmount

  // A clear no: nothing moved, and the service may forget about it.
  const refuse = { code: -32000, message: 'intent expired' }
  // An explicit error from the service differs from silence: the outcome is 'unsent' rather than
  // 'unsure', and the intent is cancelled at the service.
  const end = world.fault('dizedoru', { on: 'eth_sendRawTransaction', refuse, times: Infinity })
  const refused = await executeWithdrawal(
    monad,
    noah,
    mon,
    await prepareWithdrawal(monad, noah, mon, stranger, parseEther('2')),
  )
  expect(refused).toMatchObject({ is: 'unsent', error: { message: 'intent expired' } })
  expect(service.cancelled('monad')).toHaveLength(1)
  end()

  // A 502 says nothing about whether the transaction was taken, so the withdrawal stays open. The
  // next attempt is turned away as 'earlier-open' even though the service answers again.
  const listen = world.fault('dizedoru', { on: 'eth_sendRawTransaction', status: 502, times: Infinity })
  expect(await withdraw()).toMatchObject({ is: 'unsure' })
  listen()
  expect(await withdraw()).toMatchObject({ is: 'unsent', error: { code: 'earlier-open' } })
  expect(await paid()).toBe(0n)

  // It never came: its place in the order goes to the next one, so that no two can go through.
  const later = Date.now() + 6 * 60_000
  // Six minutes, or 360,000 ms, is past the time for which an unheard withdrawal holds up the
  // next. The mock freezes Date.now, so it has to be restored before the steps that follow.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(later)
  expect(await withdraw()).toMatchObject({ is: 'done' })
  clock.mockRestore()
  // Several attempts at 1 were made by now, yet the recipient has been paid for one.
  expect(await paid()).toBe(arrives)

  // It went through, and nobody heard of it.
  let speak = () => {}
  // The fault starts at the broadcasting step, so what the send reads before that still works.
  // From there on neither the answer nor the count can tell that it landed.
  const onProgress = ({ step }: Progress) => {
    if (step === 'broadcasting')
      speak = world.fault('dizedoru', { on: 'Count', status: 502, times: Infinity })
  }
  world.fault('dizedoru', FAULTS.sentThenDropped)
  const unheard = await privateSend(monad, { ...hasty, onProgress }, mon, addressOf(mira), parseEther('1'))
  expect(unheard).toMatchObject({ is: 'unsure' })
  speak()
  // Once the count can be read again, the earlier payment turns out to have landed. This
  // withdrawal is held back one time, so that a person who was about to repeat the payment hears
  // of it first.
  expect(await withdraw()).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
  expect(await (unheard as Unsure<unknown>).checkStatus()).toMatchObject({ is: 'done' })
  expect(await withdraw()).toMatchObject({ is: 'done' })
  // Two withdrawals of 1 came through in the whole test; the refused, blocked and unsure ones
  // added nothing.
  expect(await paid()).toBe(2n * arrives)
})

test('a payment that went through while the wallet was locked is told of before the next', async () => {
  const [mon] = (await fetchDizedoruTokens(monad)) as [DizedoruToken]
  const pay = (more: Partial<PoolSender> = {}) =>
    privateSend(monad, { ...noah, ...more }, mon, addressOf(mira), parseEther('0.1'))
  // Locks the session while the payment is waiting for its result, without awaiting the lock. The
  // payment still ends as 'done', but the next one is stopped once with 'earlier-landed', and the
  // one after goes through.
  const onProgress = ({ step }: Progress) => step === 'waiting' && void sessionHooks.lock.run(0)
  expect(await pay({ onProgress })).toMatchObject({ is: 'done' })
  expect(await pay()).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
  expect(await pay()).toMatchObject({ is: 'done' })
})

test('an empty answer is no yes', async () => {
  const [mon] = (await fetchDizedoruTokens(monad)) as [DizedoruToken]
  // The call succeeds at the HTTP level but carries no transaction hash. That must count as
  // unsure, since neither success nor refusal follows from it.
  const end = world.fault('dizedoru', { on: 'eth_sendRawTransaction', result: null, times: Infinity })
  const sent = await privateSend(monad, { ...noah, timeoutMs: 500 }, mon, addressOf(mira), parseEther('1'))
  end()
  expect(sent).toMatchObject({ is: 'unsure' })
})

test('a payment whose place another device took is never called done', async () => {
  const [mon] = (await fetchDizedoruTokens(monad)) as [DizedoruToken]
  const end = world.fault('dizedoru', { on: 'eth_sendRawTransaction', status: 502, times: Infinity })
  const unheard = await privateSend(monad, { ...mira, timeoutMs: 500 }, mon, addressOf(noah), parseEther('1'))
  end()
  const { account, keyring } = mira
  // A different transaction with the same nonce the unheard payment wanted, as that one never
  // reached the service and the count did not move. Only one of the two can land.
  const elsewhere = await keyring.signEvmTransaction(account.id, {
    type: 'eip1559',
    chainId: monad.virtualChainId,
    nonce: await virtualNonce(monad, addressOf(mira)),
    to: addressOf(noah),
    value: 1n,
    gas: 100_000n,
    maxFeePerGas: parseUnits('500', 9),
    maxPriorityFeePerGas: 1n,
  })
  await dizedoruRpc(monad, 'eth_sendRawTransaction', [elsewhere])
  // The nonce is used up, but by another transaction, so the check can report neither done nor
  // failed and gives undefined.
  expect(await (unheard as Unsure<unknown>).checkStatus()).toBeUndefined()
  // Said once. The person looks at the balance and decides.
  const again = () => privateSend(monad, mira, mon, addressOf(noah), parseEther('1'))
  expect(await again()).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
  expect(await again()).toMatchObject({ is: 'done' })
})
