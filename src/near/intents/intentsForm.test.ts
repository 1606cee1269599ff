/*
 * Checks how typed fields and a prefill turn into a trade, and which addresses count as recipients
 * on each kind of chain. The form tests run real catalogue entries from the test world through
 * `readIntentsForm` and look at the derived result. The address tests call `isIntentRecipient`
 * directly, with addresses from quotes and from the test wallet. Each test makes a wallet of its
 * own, so no state passes between them.
 */
import { expect, test } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { addressOf } from '#intents/core/addressOf.ts'
import { intentQuote } from '#intents/intentQuote.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import { fetchIntentTokens } from '#intents/fetchIntentTokens.ts'
import type { IntentsPrefill } from '#near/panelArgs.ts'

import { isIntentRecipient } from '#intents/isIntentRecipient.ts'
import { type IntentsFields, readIntentsForm, type Source } from './readIntentsForm.ts'

/**
 * Fills in a plain form, 1 coin by the standard route to an own account, so that a case names only
 * the fields it is about.
 */
async function formWith(fields: Partial<IntentsFields>, initial?: IntentsPrefill) {
  const { world, account, friend } = await phraseWallet()
  const catalogue = await fetchIntentTokens(world.fetch)
  // The balance is one base unit above 1 coin at 18 decimals. So 1.000000000000000001 is exactly
  // all of it, and 1.000000000000000002 is already too much.
  const sources = catalogue
    .filter(({ symbol, kind }) => kind === 'evm' && ['MON', 'USDC'].includes(symbol))
    .map((token) => ({ key: token.id, token, raw: 10n ** 18n + 1n, balance: 1 }) as Source)
  // The friend comes first in `accounts`, so a recipient that was simply the first account would
  // fail the check for the open one.
  const form = readIntentsForm(
    { amount: '1', delivery: 'mine', address: '', route: 'standard', ...fields },
    { account, accounts: [friend, account], catalogue, sources, initial },
  )
  return { form, account }
}

// With an empty prefill MON is the source, which takes it out of the destinations and leaves NEAR.
// An unknown chain such as 'mars' falls back to the first source with the symbol, an unknown
// symbol to the first source of all, and ' Ether' matches as part of a chain name.
test.each<[IntentsPrefill, string]>([
  [{}, 'MON Monad → NEAR NEAR'],
  [{ from: 'usdc', fromChain: 'base' }, 'USDC Base → MON Monad'],
  [{ from: 'USDC', fromChain: 'mars', to: 'usdc', toChain: 'sol' }, 'USDC Monad → USDC Solana'],
  [{ from: 'doge', to: 'eth', toChain: ' Ether' }, 'MON Monad → ETH Ethereum'],
])('the prefill %j swaps %s, to the open account', async (initial, pair) => {
  const {
    form: { trade },
    account,
  } = await formWith({}, initial)
  // Without a trade this reads 'undefined undefined' on both sides, so a missing trade fails here
  // too.
  expect(
    [trade?.origin, trade?.destination].map((one) => `${one?.symbol} ${one?.chainName}`).join(' → '),
  ).toBe(pair)
  expect(trade?.recipient).toBe(trade && addressOf(account, trade.destination.kind))
})

// The fourth amount has 19 decimals, one more than the coin, so it can't be written in base units
// and gives no trade.
test.each<[Partial<IntentsFields>, object]>([
  [{ amount: '1.000000000000000001' }, { isOver: false, leavesNoFee: true }],
  [{ amount: '0.75' }, { leavesNoFee: false }],
  [{ amount: '1.000000000000000002' }, { isOver: true }],
  [{ amount: '0.0000000000000000001' }, { isTooFine: true, trade: undefined }],
  [{ delivery: 'external', address: 'Mira.NEAR' }, { trade: { recipient: 'mira.near' } }],
  [{ delivery: 'external', address: 'mira..near' }, { trade: undefined }],
  [{ agreedFor: 'another source' }, { isAgreed: false }],
])('%j reads as %j', async (fields, read) => {
  expect((await formWith(fields)).form).toMatchObject(read)
})

test('every chain’s deposit address is one of that chain, and a deposit counts only with its memo', async () => {
  const { world, account } = await phraseWallet({ with: ['intents'] })
  const coins = (await fetchIntentTokens(world.fetch)).filter(
    ({ kind, contract }) => kind !== 'evm' && !contract,
  )
  // Only coins without a contract are left, and EVM chains are skipped. Each deposit is sent
  // without a memo, so an order that needs one stays pending.
  for (const origin of coins) {
    const amountRaw = 100n * 10n ** BigInt(origin.decimals)
    const { nearAddress: recipient } = account
    const input = {
      origin,
      destination: { id: 'nep141:usdt.tether-token.near' },
      amountRaw,
      refundTo: 'any',
      recipient,
    }
    const address =
      (await intentQuote({ ...input, deadlineHours: 1, dry: false }, world.fetch)).depositAddress ?? ''
    // The kind is the message of the assertion, so a failure tells which chain it was.
    expect(isIntentRecipient(origin.kind, address), origin.kind).toBe(true)
    await world.fund(origin.chainId, address, '100')
  }
  await world.advance(1_000)
  const unseen = world.feature('intents').orders.filter(({ status }) => status === 'PENDING_DEPOSIT')
  expect(unseen.map(({ origin }) => origin.network)).toEqual(['stellar'])
})

test('an EVM address is no place for coins on a network that writes longer ones', async () => {
  const { account } = await phraseWallet()
  const kinds = ['evm', 'aptos', 'starknet', 'sui'] as const
  expect(kinds.map((kind) => isIntentRecipient(kind, account.evmAddress))).toEqual([
    true,
    false,
    false,
    false,
  ])
  // The wallet's own address of each kind passes, so the refusals above are due to the address and
  // not to the kind.
  expect(kinds.map((kind) => isIntentRecipient(kind, addressOf(account, kind)))).not.toContain(false)
})

test('an EVM address with a mistyped letter is nobody’s', async () => {
  const { account } = await phraseWallet()
  // Upper and lower case in an EVM address carry a checksum. Raising one letter breaks it, while
  // an address all in lower case has none to break.
  const [, letter = ''] = /([a-f])/.exec(account.evmAddress) ?? []
  const mistyped = account.evmAddress.replace(letter, letter.toUpperCase())
  expect([mistyped, account.evmAddress.toLowerCase()].map((one) => isIntentRecipient('evm', one))).toEqual([
    false,
    true,
  ])
})

// Money that arrives there would never leave the wallet.
test.each([
  ['ton', 'mine', false],
  ['ton', 'external', true],
  ['sui', 'mine', true],
] as const)('a token on %s to %s', async (kind, delivery, isOffered) => {
  const { world, account } = await phraseWallet()
  const coins = await fetchIntentTokens(world.fetch)
  const [coin, source] = [coins.find((one) => one.kind === kind), coins.find((one) => one.kind === 'evm')]
  // The contract makes it a token instead of the chain's own coin, and the fixed id lets
  // `destinationId` choose it.
  const token = { ...coin, id: 'token', symbol: 'USDT', contract: 'a token' } as IntentToken
  const form = readIntentsForm(
    { amount: '1', delivery, address: addressOf(account, kind), route: 'standard', destinationId: 'token' },
    {
      account,
      accounts: [account],
      catalogue: [token],
      sources: [{ key: 'mon', token: source, raw: 10n ** 18n, balance: 1 } as Source],
      initial: undefined,
    },
  )
  // The two go together: there is no trade exactly where the delivery is marked one-way.
  expect([form.trade !== undefined, form.isOneWay]).toEqual([isOffered, !isOffered])
})
