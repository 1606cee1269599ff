import 'fake-indexeddb/auto'

import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'

import { Declined } from '#app/ui/flow/flow.ts'
import { chainById } from '#core/chains/chains.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import { TOKEN_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { splFunds } from '#chains/solana/solanaTransfer.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type World, createWorld } from '#world/world.ts'

import type { Payment } from './transferAdapter.ts'
import { TRANSFER_ADAPTERS } from './transferAdapters.ts'

const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const SAM = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV'
/** On Solana. */
const USDC = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'
const OURS = 'BQWWFhzBdw2vKKBUX17NHeFbCoFQHfRARpdztPE2tDJV'

let world: World
let origin: string
beforeAll(async () => {
  // Each refusal is also told to developers.
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  world = await createWorld()
  origin = (await world.listen()).origin
  // Here the sponsor says that it is offline.
  vi.stubGlobal('fetch', world.fetch)
})
afterAll(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  world.close()
})

let accounts = 0x1000
/** Someone new on a network, and a payment of the network's own coin. */
async function payment(network: string, funds: string, more: Partial<Payment>): Promise<Payment> {
  const known = chainById(network)
  if (!known) throw new Error(`no network ${network}`)
  const chain = { ...known, rpcs: [`${origin}/x/${network}-1`] }
  const evmAddress = `0x${(++accounts).toString(16).padStart(40, 'a')}` as Hex
  const account = { evmAddress, solanaAddress: OURS } as WalletAccount
  if (Number(funds) > 0) await world.fund(network, chain.kind === 'evm' ? evmAddress : OURS, funds)
  const token = { chainId: network, address: 'native', ...chain.gasToken }
  const to = chain.kind === 'evm' ? MIRA : SAM
  return { account, chain, token, to, raw: 1n, balance: 0n, all: false, usd: null, ...more }
}

const plan = (asked: Payment) => TRANSFER_ADAPTERS[asked.chain.kind].plan(asked)

test.each([
  ['monad', '0.03', 3n * 10n ** 16n],
  ['solana', '0.004', 4_000_000n],
])('all of a little %s leaves what the fee takes', async (network, funds, balance) => {
  const transfer = await plan(await payment(network, funds, { raw: balance, balance, all: true }))
  if (transfer instanceof Declined) throw new Error(transfer.why)
  expect(transfer.raw + transfer.feeRaw).toBeLessThanOrEqual(balance)
  expect(transfer.raw + 2n * transfer.feeRaw).toBeGreaterThanOrEqual(balance)
})

test.each([
  ['more than there is', 'monad', '0.03', { raw: 3n * 10n ** 16n }, /fee/],
  [
    'all where the fee takes everything',
    'monad',
    '0.00001',
    { raw: 10n ** 13n, all: true },
    /fee would take all/,
  ],
  [
    'a token without the coin that pays the way',
    'monad',
    '0',
    {
      token: {
        chainId: 'monad',
        address: '0x754704Bc059F8C67012fEd69BC8A327a5aafb603',
        symbol: 'USDC',
        decimals: 6,
      },
    },
    /MON/,
  ],
  [
    'so much SOL that its account would be too empty',
    'solana',
    '0',
    { raw: 3_500_000n, balance: 4_000_000n },
    /SOL/,
  ],
  ['too little SOL to open an unused address', 'solana', '1', { raw: 100_000n }, /at least 0\.000\d+ SOL/],
  [
    'a token that an explorer gave other units than its contract has',
    'monad',
    '5',
    {
      raw: 30_000n,
      token: {
        chainId: 'monad',
        address: '0x754704Bc059F8C67012fEd69BC8A327a5aafb603',
        symbol: 'USDC',
        decimals: 4,
      },
    },
    /USDC/,
  ],
])('%s is refused before anything is signed', async (_, network, funds, more, why) => {
  if ('token' in more)
    await world.fund('monad', `0x${(accounts + 1).toString(16).padStart(40, 'a')}`, '5', 'USDC')
  const refused = await plan(await payment(network, funds, more))
  expect(refused).toBeInstanceOf(Declined)
  expect((refused as Declined).why).toMatch(why)
})

test.each([
  ['an unlisted token is refused', '0x00000000000000000000000000000000000000c1', 2, /can’t check/],
  [
    'a built-in token is held to its known units',
    '0x754704Bc059F8C67012fEd69BC8A327a5aafb603',
    4,
    /counts differently/,
  ],
])('when a contract’s decimals can’t be read, %s', async (_, address, decimals, why) => {
  const asked = await payment('monad', '5', { token: { chainId: 'monad', address, symbol: 'X', decimals } })
  onTestFinished(world.fault('monad', { on: 'eth_call', status: 429, times: Infinity }))
  expect(await plan(asked)).toMatchObject({ why: expect.stringMatching(why) })
})

test('one node alone doesn’t say how a token counts its units: a payment would be a hundred times as large', async () => {
  const ask = fetch
  onTestFinished(() => void vi.stubGlobal('fetch', ask))
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const { id, params } = JSON.parse(init.body as string) as { id: number; params?: [{ data?: string }] }
    const isAsked = url.endsWith('monad-1') && params?.[0].data === '0x313ce567'
    return isAsked
      ? Response.json({ jsonrpc: '2.0', id, result: `0x${'4'.padStart(64, '0')}` })
      : ask(url, init)
  })
  const send = async (decimals: number) => {
    const token = {
      chainId: 'monad',
      address: '0x754704Bc059F8C67012fEd69BC8A327a5aafb603',
      symbol: 'USDC',
      decimals,
    }
    const asked = await payment('monad', '5', { token, raw: 30_000n })
    await world.fund('monad', asked.account.evmAddress, '5', 'USDC')
    const { multicall3: _, ...chain } = asked.chain
    return plan({
      ...asked,
      chain: { ...chain, rpcs: ['monad-1', 'monad-2'].map((node) => `${origin}/x/${node}`) },
    })
  }
  expect(await send(4)).toMatchObject({ why: expect.stringMatching(/counts differently/) })
  expect(await send(6)).toMatchObject({ raw: 30_000n })
})

test('of a token in two places on Solana, all is what can leave', async () => {
  await world.fund('solana', OURS, '5', 'USDC')
  const token = { chainId: 'solana', address: USDC, symbol: 'USDC', decimals: 6 }
  const asked = await payment('solana', '1', { token })
  const { payable: held } = await splFunds(asked.chain, OURS, USDC)
  const place = (pubkey: string, amount: bigint) => ({
    pubkey,
    account: {
      owner: TOKEN_PROGRAM_ID,
      data: { parsed: { info: { tokenAmount: { amount: `${amount}` } } } },
    },
  })
  onTestFinished(
    world.fault('solana', {
      on: 'getTokenAccountsByOwner',
      result: { value: [place(SAM, 3_000_000n), place(associatedTokenAddress(OURS, USDC), held)] },
      times: Infinity,
    }),
  )
  const raw = held + 3_000_000n
  const all = await plan({ ...asked, raw, all: true })
  expect(all).toMatchObject({
    raw: held,
    notes: expect.arrayContaining([expect.objectContaining({ code: 'elsewhere' })]),
  })
  expect(await plan({ ...asked, raw })).toMatchObject({
    why: expect.stringMatching(/^Only \d+ USDC can be sent/),
  })
})

test('a token on Solana without any SOL says what the fee needs', async () => {
  const solanaAddress = 'GfnTsA6eSVtRcHPYgkKcJaP8UzrpBXYaBSFNEWhkbsxH'
  await world.fund('solana', solanaAddress, '5', 'USDC')
  const account = { solanaAddress } as WalletAccount
  const token = { chainId: 'solana', address: USDC, symbol: 'USDC', decimals: 6 }
  const refusal = await plan(await payment('solana', '0', { account, token, raw: 5_000_000n }))
  expect(refusal instanceof Declined && refusal.why).toMatch(/SOL/)
})

test('a first token payment on Solana says what the place for it costs', async () => {
  await world.fund('solana', OURS, '5', 'USDC')
  const token = { chainId: 'solana', address: USDC, symbol: 'USDC', decimals: 6 }
  const transfer = await plan(await payment('solana', '1', { token, raw: 5_000_000n }))
  expect(transfer).toMatchObject({ notes: [{ code: 'ata-rent' }], feeRaw: 2_079_080n })
})

test.each([
  ['that others pay fees for has to keep 10 MON', '5', true, true],
  ['with enough left can pay', '50', true, false],
  ['that is plain can pay', '5', false, false],
])('an account %s', async (_, funds, runsCode, isKept) => {
  const result = `0xef0100${'12'.repeat(20)}`
  if (runsCode) onTestFinished(world.fault('monad', { on: 'eth_getCode', result, times: Infinity }))
  const balance = BigInt(funds) * 10n ** 18n
  const transfer = await plan(await payment('monad', funds, { raw: 10n ** 18n, balance }))
  expect(transfer instanceof Declined ? transfer.why : '').toMatch(isKept ? /keep 10 MON/ : /^$/)
})
