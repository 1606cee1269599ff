import { expect, onTestFinished, test } from 'vitest'

import { classifyNearKeys } from '#core/chains/near/classifyNearKeys.ts'
import { isValidNearAccount } from '#core/chains/near/nearAccountId.ts'
import { NEAR_USDC } from '#core/chains/near/nearTokens.ts'
import { Panic } from '#world/coins/journal.ts'
import { createWorld } from '#world/world.ts'

import { getNearStakingPools } from './fastNear.ts'
import { getNearValidators } from './getNearValidators.ts'
import { getNearAccessKeyList, getNearBalance } from './nearAccountReads.ts'
import { describeNearRpcError } from './nearErrors.ts'
import { discoverNearTokensStrict, getIntentsNep141Holdings } from './nearTokenDiscovery.ts'
import { getNearTokenHoldingsDetailed } from './nearTokenReads.ts'
import { nearViewCall } from './nearViewCall.ts'

const ME = 'cd'.repeat(32)

async function setUp() {
  const world = await createWorld({ with: ['near'] })
  onTestFinished(world.close)
  return { world, near: world.feature('near'), fetch: world.fetch }
}

test('a balance is absent, read past a broken and a lying node, or unknown', async () => {
  const { world, fetch } = await setUp()
  expect(await getNearBalance(ME, fetch)).toMatchObject({ exists: false, available: true })
  await world.fund('near', ME, '5')
  world.fault('near-1', { garbage: true })
  world.fault('near-2', { result: { amount: null } })
  expect(await getNearBalance(ME, fetch)).toMatchObject({ amount: 4.99818, lockedYocto: 182n * 10n ** 19n })
  world.fault('near', { status: 503, times: 4 })
  expect(await getNearBalance(ME, fetch)).toMatchObject({ exists: false, available: false })
})

test('a token that panics is named as failed, not as zero', async () => {
  const { world, near, fetch } = await setUp()
  await world.fund('near', ME, '12.5', 'USDC')
  const ft_balance_of = () => {
    throw new Panic('Paused')
  }
  near.deploy('wrap.near', { views: { ft_balance_of } })
  expect(await getNearTokenHoldingsDetailed(ME, fetch)).toMatchObject({
    held: [{ contractId: NEAR_USDC, raw: 12_500_000n, amount: 12.5 }, { raw: 0n }, { raw: 0n }],
    failed: ['wrap.near'],
  })
  await expect(nearViewCall('wrap.near', 'ft_balance_of', {}, fetch)).rejects.toThrow(
    /^wrap\.near\.ft_balance_of: Paused$/,
  )
})

test('discovery lists held tokens of the catalog, and throws when a source fails', async () => {
  const { world, near } = await setUp()
  for (const [id, held] of [
    ['a.near', 250n],
    ['spam.near', 7n],
    ['empty.near', 0n],
  ] as const)
    near.addToken(id, { symbol: 'X', name: 'X', decimals: 2 }).mint(ME, held)
  await world.fund('near', ME, '3', 'USDC')
  const row = { blockchain: 'near', contractAddress: 'a.near', symbol: 'A', decimals: 2, price: 4 }
  const catalog = [
    { ...row, decimals: 37 },
    row,
    { ...row, symbol: 'LATER' },
    { ...row, contractAddress: 'empty.near' },
    { ...row, contractAddress: NEAR_USDC },
    { ...row, contractAddress: 'spam.near', blockchain: 'eth' },
  ]
  const fetch: typeof world.fetch = async (url, init) =>
    new Request(url).url.endsWith('/v0/tokens') ? Response.json(catalog) : world.fetch(url, init)
  expect(await discoverNearTokensStrict(ME, fetch)).toMatchObject([{ symbol: 'A', amount: 2.5, priceUsd: 4 }])
  world.fault('fastnear', { status: 502 })
  await expect(discoverNearTokensStrict(ME, fetch)).rejects.toThrow('FastNEAR 502')
  world.fault('intents', { status: 503 })
  await expect(discoverNearTokensStrict(ME, world.fetch)).rejects.toThrow('catalog unavailable')
})

test('holdings inside the intents contract are paired by position', async () => {
  const { near, fetch } = await setUp()
  const held: Record<string, unknown> = { 'nep245:x': '9', 'nep141:a.near': null, 'nep141:b.near': '5' }
  const views = {
    mt_tokens_for_owner: () => Object.keys(held).map((token_id) => ({ token_id })),
    mt_batch_balance_of: ({ token_ids }: { token_ids: string[] }) => token_ids.map((id) => held[id]),
  }
  near.deploy('intents.near', { views })
  expect(await getIntentsNep141Holdings(ME, fetch)).toEqual([{ tokenId: 'b.near', raw: 5n }])
})

test("strangers' keys are removable only when their text and permission are understood", async () => {
  const { near, fetch } = await setUp()
  const key = (last: string) => `ed25519:${'1'.repeat(31)}${last}`
  const permissions = {
    [key('2')]: { FunctionCall: { receiver_id: 'game.near', method_names: [], allowance: '7' } },
    [key('3')]: { GasKey: {} },
    [key('4')]: 'FullAccess',
    'ml-dsa-65-hash:theirs': 'FullAccess',
    [key('5')]: 'FullAccess',
  }
  near.credit('me.near', 1n)
  for (const [text, permission] of Object.entries(permissions))
    near.setKey('me.near', text, { nonce: 0n, permission })
  const own = { classicStr: key('5'), quantumHandleStr: 'ml-dsa-65-hash:mine' }
  expect(classifyNearKeys(await getNearAccessKeyList('me.near', fetch), own)).toMatchObject({
    mode: 'classic',
    otherFullAccess: 3,
    otherFullAccessRemovable: 1,
    rows: [
      { kind: 'classic', removable: false },
      { unknownPermission: true, removable: false },
      { publicKey: key('4'), removable: true },
      { publicKey: 'ml-dsa-65-hash:theirs', removable: false },
      { receiverId: 'game.near', allowance: 7n, removable: true },
    ],
  })
})

test('a stake is read exactly, and an account names the pools it has used', async () => {
  const { world, near, fetch } = await setUp()
  near.validators.push({ account_id: 'a.pool.near', stake: `${10n ** 31n + 1n}`, num_expected_blocks: 9 })
  near.stakingPools.set(ME, new Set(['b.pool.near', '', 'a.pool.near']))
  world.fault('near-1', { result: {} })
  expect(await getNearValidators(fetch)).toMatchObject([
    {
      accountId: 'a.pool.near',
      stake: 10n ** 31n + 1n,
      producedBlocks: 0,
      expectedBlocks: 9,
      slashed: false,
    },
  ])
  expect(await getNearStakingPools(ME, fetch)).toEqual(['b.pool.near', 'a.pool.near'])
})

test('account ids', () => {
  const valid = ['ab', 'savings.near', 'my-app_1.testnet', ME]
  const invalid = [
    'a',
    'savings..near',
    '-savings.near',
    'savings-.near',
    'Savings.near',
    ME.toUpperCase(),
    `${ME}a`,
  ]
  expect([...valid, ...invalid].filter(isValidNearAccount)).toEqual(valid)
})

test.each<[string, string, unknown, string]>([
  ['', '', undefined, 'NEAR RPC error'],
  ['HANDLER_ERROR', 'Server error', 'too busy', 'Server error (HANDLER_ERROR): too busy'],
  ['TIMEOUT_ERROR', 'Server error', 'Timeout', 'The NEAR node timed out waiting for the transaction.'],
  [
    'INVALID_TRANSACTION',
    '',
    { InvalidTxError: 'Expired' },
    'NEAR refused the transaction because it expired before it was sent. Nothing was sent.',
  ],
])('the error %j %j %j reads "%s"', (cause, message, data, text) => {
  expect(describeNearRpcError(cause, message, data)).toBe(text)
})
