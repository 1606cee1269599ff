import { encodeFunctionResult, multicall3Abi, toFunctionSelector, toHex } from 'viem'
import { afterAll, beforeAll, expect, test } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { chainById, type ChainDescriptor } from '#core/chains/chains.ts'
import { MULTICALL3 } from '#core/chains/multicall3.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { FAULTS, type Fault } from '#world/faults.ts'
import { createWorld, type World } from '#world/world.ts'

import { discoverEvmTokens, NotCovered } from './discoverEvmTokens.ts'
import { readEvmBalances } from './readEvmBalances.ts'
import { readSolanaBalances } from './readSolanaBalances.ts'

const OWNER = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const SOL_OWNER = '7S3P4HxJpyyigGzodYwHtCxZyUQe9JiBMHyRWXArAaKv'
const chain = (id: string): ChainDescriptor => chainById(id) ?? expect.unreachable(id)

let world: World
beforeAll(async () => {
  world = await createWorld({ real: [] })
  await world.fund('base', OWNER, '1.5')
  await world.fund('base', OWNER, '20', 'USDC')
  await world.fund('solana', SOL_OWNER, '2')
  await world.fund('solana', SOL_OWNER, '7', 'USDT')
  await world.fund('solana', SOL_OWNER, '9', 'PYUSD')
})
afterAll(() => world.close())

const BASE_TOKENS = [
  ...tokensForChain('base').filter(({ symbol }) => ['ETH', 'USDC', 'DAI'].includes(symbol)),
  // A contract that knows no balances, and an address without a contract.
  { chainId: 'base', address: MULTICALL3, symbol: 'REVERTS', decimals: 18 },
  { chainId: 'base', address: OWNER, symbol: 'NOBODY', decimals: 18 },
]

async function readBase({ multicall3, ...base } = chain('base')) {
  const network = { ...base, ...(multicall3 && { multicall3 }) }
  const readings = await readEvmBalances(network, OWNER, BASE_TOKENS, world.fetch)
  return Object.fromEntries(readings.map(({ token, raw }) => [token.symbol, raw]))
}

const TRUE_BALANCES = { ETH: 15n * 10n ** 17n, USDC: 20_000_000n, DAI: 0n, REVERTS: 0n, NOBODY: 0n }
const NO_TOKENS = { ETH: TRUE_BALANCES.ETH, USDC: null, DAI: null, REVERTS: null, NOBODY: null }

test('a contract that refuses or isn’t there holds nothing, in one call or in many', async () => {
  expect(await readBase()).toEqual(TRUE_BALANCES)
  const { multicall3: _, ...alone } = chain('base')
  expect(await readBase(alone)).toEqual(TRUE_BALANCES)
})

test.each<[string, string, Fault, object]>([
  ['one node that is silent', 'base-1', { silent: true }, TRUE_BALANCES],
  ['one node that is busy', 'base-1', FAULTS.busy, TRUE_BALANCES],
  ['nodes that are busy', 'base', { on: 'eth_call', status: 503 }, NO_TOKENS],
  ['nodes that answer with nonsense', 'base', { on: 'eth_call', garbage: true }, NO_TOKENS],
  ['nodes that answer with half a number', 'base', { on: 'eth_call', result: '0x12' }, NO_TOKENS],
  [
    'nodes that have enough',
    'base',
    { on: 'eth_call', refuse: { code: -32005, message: 'limit exceeded' } },
    NO_TOKENS,
  ],
])('%s: what isn’t known is not zero', async (_, service, fault, balances) => {
  const { multicall3: _together, ...alone } = chain('base')
  const mend = world.fault(service, { ...fault, times: Infinity })
  const read = await Promise.all([readBase(), readBase(alone)])
  mend()
  expect(read).toEqual([balances, balances])
})

const AGGREGATE = toFunctionSelector('aggregate3((address,bool,bytes)[])')

test('a token that uses up the gas of all others empties none of them', async () => {
  const word = (value: bigint) => toHex(value, { size: 32 })
  const node = answering((body) => {
    if (!body.includes(AGGREGATE)) return word(7n)
    const result = [1n, 0n, 2n, 0n, 0n, 0n, 0n, 0n].map((value) => ({
      success: value > 0n,
      returnData: word(value),
    }))
    return encodeFunctionResult({ abi: multicall3Abi, functionName: 'aggregate3', result })
  })
  const readings = await readEvmBalances(chain('base'), OWNER, BASE_TOKENS, node)
  expect(readings.map(({ raw }) => raw)).toEqual([1n, 2n, 7n, 7n, 7n])
})

test.each([
  ['the first node has stopped', [3, 0], TRUE_BALANCES.ETH],
  ['the second node has stopped, and the first is slow', [0, 3], TRUE_BALANCES.ETH],
  ['the device’s clock is ahead', [3, 3], 0n],
  ['all is well', [0, 0], 0n],
  ['the first is a copy of the network that the person set', [4, 0], 0n],
])('money that has just come is seen, where %s', async (_, hours, coins) => {
  const rpcs = hours.map((behind, at) => `https://node.example/${hours.join()}/${at}/${behind}`)
  useSettingsStore.setState({ rpcOverrides: { base: 'https://node.example/4,0/0/4' } })
  const node: Fetch = async (input, init) => {
    const url = input as string
    const { method } = JSON.parse(init?.body as string) as { method: string }
    const seconds = BigInt(Math.floor(Date.now() / 1000) - Number(url.at(-1)) * 3600)
    const isSlow = hours[0] === 0 && hours[1] === 3 && url === rpcs[0]
    if (isSlow) await pause(1500)
    const reply = (result: unknown) => Response.json({ jsonrpc: '2.0', id: 1, result })
    if (method !== 'eth_call') return reply({ number: '0x1', timestamp: toHex(seconds), transactions: [] })
    // Where one has stopped, the money came later. Elsewhere the first node is believed.
    const hasMoney = hours[0] === hours[1] ? url === rpcs[1] : url.endsWith('0')
    const result = [hasMoney ? TRUE_BALANCES.ETH : 0n, seconds].map((value) => ({
      success: true,
      returnData: toHex(value, { size: 32 }),
    }))
    return reply(encodeFunctionResult({ abi: multicall3Abi, functionName: 'aggregate3', result }))
  }
  const [read] = await readEvmBalances({ ...chain('base'), rpcs }, OWNER, BASE_TOKENS.slice(0, 1), node)
  expect(read?.raw).toBe(coins)
})

test('a token that nobody vouches for has the decimals of its contract, not those of whoever listed it', async () => {
  const wbtc = { chainId: 'monad', address: tokenAddress('monad', 'WBTC'), symbol: 'WBTC' }
  // A search's guess, an explorer's lie and the truth.
  const listed = [18, 0, 8].map((decimals) => ({ ...wbtc, decimals }))
  await world.fund('monad', OWNER, '0.25', 'WBTC')
  const read = async ({ multicall3, ...monad } = chain('monad')) => {
    const network = { ...monad, ...(multicall3 && { multicall3 }) }
    const readings = await readEvmBalances(network, OWNER, listed, world.fetch)
    return readings.map(({ token, ui }) => [token.decimals, ui])
  }
  const { multicall3: _, ...alone } = chain('monad')
  const right = [8, 0.25]
  expect([await read(), await read(alone)]).toEqual([
    [right, right, right],
    [right, right, right],
  ])
})

test('without its coin a network counts as unread', async () => {
  const mend = world.fault('base', { ...FAULTS.busy, times: Infinity })
  await expect(readBase()).rejects.toThrow('HTTP 503')
  mend()
})

test('tokens on Solana are added up over all their accounts, and strangers are named after their address', async () => {
  const account = (mint: string, amount: string, decimals: number) => ({
    account: { data: { parsed: { info: { mint, tokenAmount: { amount, decimals } } } } },
  })
  const stranger = '4k3Dyjzvzp8eMZWUXbBCjEvwSkkk59S5iCNLY3QrkX6R'
  const [sol, usdc] = tokensForChain('solana')
  const mint = usdc?.address ?? ''
  const node = answering((body) => {
    if (body.includes('getBalance')) return { value: 2_500_000_000 }
    return body.includes('Tokenkeg')
      ? { value: [account(mint, '1500000', 6), account(stranger, '70', 1), account(mint, '0', 6)] }
      : { value: [account(mint, '250000', 6), account(stranger, 'much', 1), account(SOL_OWNER, '5', 256)] }
  })
  const readings = await readSolanaBalances(chain('solana'), SOL_OWNER, tokensForChain('solana'), node)
  expect(readings).toEqual([
    { token: sol, raw: 2_500_000_000n, ui: 2.5 },
    { token: usdc, raw: 1_750_000n, ui: 1.75 },
    { token: { chainId: 'solana', address: stranger, symbol: '4k3D…kX6R', decimals: 1 }, raw: 70n, ui: 7 },
  ])
})

test('a token on Solana whose accounts can’t be read is unknown', async () => {
  const read = async () => {
    const readings = await readSolanaBalances(
      chain('solana'),
      SOL_OWNER,
      tokensForChain('solana'),
      world.fetch,
    )
    return Object.fromEntries(readings.map(({ token, raw }) => [token.symbol, raw]))
  }
  expect(await read()).toEqual({ SOL: 2_000_000_000n, USDT: 7_000_000n, PYUSD: 9_000_000n })
  const mend = world.fault('solana', { on: 'getTokenAccountsByOwner', status: 429, times: Infinity })
  const unread = await read()
  mend()
  expect(unread).toMatchObject({ SOL: 2_000_000_000n, USDC: null, USDT: null, PYUSD: null, USDS: null })
})

test('a node on Solana that gives no answer in time is asked last from then on', async () => {
  const rpcs = ['https://silent.example', 'https://quick.example']
  const asked: string[] = []
  const node: Fetch = async (url) => {
    asked.push(url as string)
    if (url === rpcs[0]) throw new DOMException('The operation timed out.', 'TimeoutError')
    return Response.json({ jsonrpc: '2.0', id: 1, result: { value: 5 } })
  }
  const read = () => readSolanaBalances({ ...chain('solana'), rpcs }, SOL_OWNER, [], node)
  await read()
  asked.length = 0
  await read()
  expect(new Set(asked)).toEqual(new Set(rpcs.slice(1)))
})

const A = '0x00000000000000000000000000000000000000aa'
const B = '0x00000000000000000000000000000000000000bb'
const MIRROR = '0x3600000000000000000000000000000000000000'

test.each([
  [
    'base',
    /\/x\/blockscout\/base\/api\/v2\/addresses\//,
    [
      {
        token: { type: 'ERC-20', address_hash: A, symbol: 'TWENTY-LETTER-SYMBOL', decimals: '6' },
        value: '5',
      },
      { token: { type: 'ERC-721', address_hash: B, symbol: 'ART', decimals: '0' }, value: '1' },
      { token: { type: 'ERC-20', address: B, symbol: 'GONE', decimals: '6' }, value: '0' },
      { token: { type: 'ERC-20', address: B, symbol: 'variableDebtMonUSDC', decimals: '6' }, value: '9' },
      { token: { type: 'ERC-20', address: 'nobody', symbol: 'X', decimals: '6' }, value: '5' },
    ],
    [{ address: A, symbol: 'TWENTY-LETTE', decimals: 6, raw: '5' }],
  ],
  [
    'avalanche',
    /\/evm\/43114\/address\//,
    {
      items: [
        { tokenAddress: A, tokenDecimals: 18, tokenQuantity: '7' },
        { tokenAddress: B, tokenDecimals: 99 },
      ],
    },
    [{ address: A, symbol: '?', decimals: 18, raw: '7' }],
  ],
  [
    'optimism',
    /chainid=10&module=account&action=tokentx&.*&apikey=mine$/,
    {
      result: [
        { contractAddress: A, tokenSymbol: 'A', tokenDecimal: '' },
        { contractAddress: A, tokenSymbol: 'A', tokenDecimal: '18' },
        { contractAddress: A.toUpperCase().replace('X', 'x'), tokenSymbol: 'A', tokenDecimal: '18' },
      ],
    },
    [{ address: A, symbol: 'A', decimals: 18 }],
  ],
  [
    'celo',
    /\/x\/blockscout\/celo\//,
    ['0x471EcE3750Da237f93B8E339c536989b8978a438', '0x0000000000000000000000000000000000001010', A].map(
      (address) => ({ token: { type: 'ERC-20', address, symbol: 'COIN', decimals: '18' }, value: '7' }),
    ),
    [{ address: A, symbol: 'COIN', decimals: 18, raw: '7' }],
  ],
  [
    'arc',
    /chainid=5042/,
    { result: [{ contractAddress: MIRROR, tokenSymbol: 'USDC', tokenDecimal: '6' }] },
    [],
  ],
])('on %s the right explorer says what else is there', async (id, url, answer, expected) => {
  const asked: string[] = []
  const http = answering((_, address) => {
    asked.push(address)
    return answer
  }, false)
  const found = await discoverEvmTokens(chain(id), OWNER, { etherscanApiKey: 'mine' }, http)
  expect(found).toEqual(expected.map((token) => ({ chainId: id, ...token })))
  expect(asked).toEqual([expect.stringMatching(url)])
})

test('where the key covers no network, Routescan is asked, and where nobody looks, that is no empty answer', async () => {
  const refusal = { status: '0', result: 'Free API access is not supported for this chain.' }
  const transfers = { result: [{ contractAddress: A, tokenSymbol: 'A', tokenDecimal: '18' }] }
  const search = (key: string, routescan: unknown) =>
    discoverEvmTokens(
      chain('bnb'),
      OWNER,
      { etherscanApiKey: key },
      answering((_, url) => (url.includes('/evm/56/etherscan/api?module=') ? routescan : refusal), false),
    )
  for (const key of ['mine', '']) expect(await search(key, transfers)).toMatchObject([{ address: A }])
  await expect(search('mine', refusal)).rejects.toBeInstanceOf(NotCovered)
  await expect(search('mine', { result: 'Max rate limit reached' })).rejects.toBeInstanceOf(TypeError)
})

test('the first search reads the whole history, later ones its end', async () => {
  const old = { contractAddress: B, tokenSymbol: 'OLD', tokenDecimal: '18' }
  const all = [...Array.from({ length: 2100 }, () => ({ ...old, contractAddress: A })), old]
  const http = answering((_, url) => {
    const { searchParams } = new URL(url, 'http://here')
    const [page, size] = [Number(searchParams.get('page')), Number(searchParams.get('offset'))]
    return { result: all.slice((page - 1) * size, page * size) }
  }, false)
  const search = async (isFirst: boolean) =>
    (await discoverEvmTokens(chain('monad'), OWNER, { etherscanApiKey: 'mine', isFirst }, http)).length
  expect([await search(true), await search(false)]).toEqual([2, 1])
})

/** A service that answers with this, or a node whose result it is. */
function answering(answer: (body: string, url: string) => unknown, isNode = true): typeof fetch {
  return async (url, init) => {
    const result = answer((init?.body ?? '') as string, url as string)
    return Response.json(isNode ? { jsonrpc: '2.0', id: 1, result } : result)
  }
}
