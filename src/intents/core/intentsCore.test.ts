import { expect, test } from 'vitest'

import { STARKNET_TOKENS } from '#core/chains/starknet/starknetTokens.ts'

import { buildSources, type SourceHolding, type SourceRow } from './buildSources.ts'
import {
  type IntentsOrder,
  type IntentStatusReply,
  isDone,
  isPayable,
  isUnderway,
  withStatus,
} from './intentsOrder.ts'
import { findIntentToken, type IntentToken, parseIntentTokens } from './intentTokens.ts'
import { toRaw } from './toRaw.ts'

const entry = (assetId: string, blockchain: string, more: object = {}) => ({
  assetId,
  blockchain,
  symbol: 'X',
  decimals: 6,
  ...more,
})

const CATALOGUE = parseIntentTokens([
  entry('usdc', 'arb', { contractAddress: '0xabc', decimals: '6', price: 1 }),
  entry('usdc', 'eth'),
  entry('near', 'near', { contractAddress: 'wrap.near', symbol: 'wNEAR', price: -1 }),
  entry('mint', 'sol', { contractAddress: 'MiNt' }),
  entry('btc', 'btc'),
  entry('usdt', 'tron', { contractAddress: 'TR7' }),
  entry('strk', 'starknet'),
  ...[37, -1, 6.5, null].map((decimals) => entry(`d${decimals}`, 'eth', { decimals })),
  entry('old', 'eth', { symbol: 'USDC (Deprecated)' }),
  entry('1cs_v1:a', 'eth'),
  entry('name', 'arbitrum'),
  entry('inherited', 'constructor'),
  null,
])

test('the catalogue keeps what is well formed, in the wallet’s terms', () => {
  expect(CATALOGUE.map(({ id }) => id)).toEqual(['usdc', 'near', 'mint', 'btc', 'usdt', 'strk'])
  expect(CATALOGUE.slice(0, 2)).toMatchObject([
    { chainId: 'arbitrum', kind: 'evm', decimals: 6, priceUsd: 1 },
    { symbol: 'NEAR', contract: null, priceUsd: null },
  ])
})

test.each([
  ['arbitrum', '0xABC', 'usdc'],
  ['arbitrum', null, undefined],
  ['solana', 'mint', undefined],
  ['near', 'wrap.near', undefined],
])('on %s the contract %s is %s', (chainId, contract, id) => {
  expect(findIntentToken(CATALOGUE, chainId, contract)?.id).toBe(id)
})

test.each([
  ['1.123456789', 6, 1_123_456n],
  ['', 0, 0n],
  ['.5', 2, 50n],
  [' 007.5.9', 2, 750n],
])('toRaw(%j, %i)', (text, decimals, raw) => {
  expect(toRaw(text, decimals)).toBe(raw)
})

test('sources are the listed holdings, the most valuable first', () => {
  const row = (address: string, ui: number): SourceRow => ({
    chainId: 'arbitrum',
    chainName: 'Arbitrum',
    token: { address, symbol: 'X', decimals: 6 },
    raw: 7n,
    ui,
    usd: 5,
  })
  const held = (symbol: string, usd: number | null, more: Partial<SourceHolding> = {}) => ({
    symbol,
    amount: 2,
    usd,
    ...more,
  })
  const sources = buildSources(
    CATALOGUE,
    [row('0xABC', 0), row('0xABC', 1), row('0xdef', 1)],
    [
      held('BTC', 90, { algorandAsset: {} }),
      held('BTC', 80, { cosmosChainId: 'osmosis' }),
      held('BTC', 70, { stale: true }),
      held('BTC', null, { raw: 3n }),
      held('BTC', 60),
      held('NEAR', 50, { nearToken: {} }),
      held('STRK', 40, { starknetToken: STARKNET_TOKENS.ETH }),
      held('STRK', 4, { starknetToken: STARKNET_TOKENS.STRK, raw: 1n }),
      held('USDT', 6, { tronToken: { contract: 'TR7' } }),
    ],
  )
  expect(sources.map(({ key, usd, raw }) => [key, usd, raw])).toEqual([
    ['usdt', 6, 2_000_000n],
    ['usdc', 5, 7n],
    ['strk', 4, 1n],
    ['btc', null, 3n],
  ])
})

const DEADLINE = Date.UTC(2030, 0, 1)
const WAITING = { status: 'PENDING_DEPOSIT', deadline: new Date(DEADLINE).toISOString() } as IntentsOrder
const UNSEEN = { depositTx: 'h1', depositUnconfirmed: true } as const
const PRESUMED = { status: 'FAILED', refundReason: 'expired unpaid' }

test.each<[string, Partial<IntentsOrder>, Partial<IntentStatusReply>, number, string, boolean]>([
  ['waits for a late deposit', {}, {}, 29, 'PENDING_DEPOSIT', false],
  ['expires unpaid', {}, {}, 31, 'EXPIRED', true],
  ['expires only on the service’s word', {}, { explicit: false }, 31, 'PENDING_DEPOSIT', false],
  ['never expires once paid', { depositTx: 'sent' }, {}, 31, 'PENDING_DEPOSIT', false],
  ['is not reopened by a lagging answer', { status: 'PROCESSING' }, {}, -5, 'PROCESSING', false],
  ['that was paid isn’t set back either', { status: 'PROCESSING', ...UNSEEN }, {}, 31, 'PROCESSING', false],
  ['is followed while an unseen deposit can land', UNSEEN, {}, 13 * 24 * 60, 'PENDING_DEPOSIT', false],
  ['ends once it can’t', UNSEEN, {}, 15 * 24 * 60, 'EXPIRED', true],
  ['stays open while only presumed expired', PRESUMED, { status: 'UNKNOWN' }, 31, 'FAILED', false],
  ['can still succeed then', PRESUMED, { status: 'SUCCESS' }, 31, 'SUCCESS', true],
  ['can still fail then', PRESUMED, { status: 'FAILED' }, 31, 'FAILED', true],
])('an order %s', (_, order, reply, minutes, status, done) => {
  const nowMs = DEADLINE + minutes * 60_000
  const answer = {
    status: 'PENDING_DEPOSIT',
    explicit: true,
    destinationTx: null,
    refundReason: null,
    ...reply,
  }
  const next = withStatus({ ...WAITING, ...order }, answer, nowMs)
  expect([next.status, isDone(next), isPayable(next, nowMs)]).toEqual([status, done, false])
})

test.each([
  [29, undefined],
  [31, true],
])(
  'a deposit that the service hasn’t seen %s minutes after the deadline is overdue: %s',
  (minutes, overdue) => {
    const answer = { status: 'PENDING_DEPOSIT', explicit: true, destinationTx: null, refundReason: null }
    const next = withStatus({ ...WAITING, depositTx: 'h1' }, answer, DEADLINE + minutes * 60_000)
    expect(next.depositOverdue).toBe(overdue)
  },
)

test.each<[Partial<IntentsOrder>, boolean]>([
  [{ depositTx: 'h1' }, true],
  [{}, false],
  [{ depositTx: 'h1', depositOverdue: true }, false],
  [{ depositTx: 'h1', status: 'SUCCESS' }, false],
  [{ depositTx: 'h1', to: 'ETH' }, false],
])('an order with %j is named before the next for the same coins: %s', (changed, isNamed) => {
  const order = { ...WAITING, originAsset: 'btc', to: 'NEAR', toChain: 'NEAR', ...changed }
  const asset = (id: string, symbol: string) => ({ id, symbol, chainName: 'NEAR' }) as IntentToken
  expect(isUnderway(order, { origin: asset('btc', 'BTC'), destination: asset('near', 'NEAR') })).toBe(isNamed)
})
