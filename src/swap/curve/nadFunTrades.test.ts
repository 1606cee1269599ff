import 'fake-indexeddb/auto'

import { type Hex, parseEther, toHex } from 'viem'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { activeChain } from '#chains/activeChain.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { knownPayments } from '#chains/payments.ts'
import { DELEGATED } from '#chains/testing/delegated.ts'
import { FEE_RECIPIENT_EVM } from '#core/chains/fees.ts'
import { orThrow, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { NADFUN_CONTRACTS } from '#portfolio/launchpads/core/nadFunContracts.ts'
import type { NadFunToken } from '#portfolio/launchpads/core/nadFunToken.ts'
import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { clearNadFunCache } from '#portfolio/launchpads/nadFunApi.ts'
import { quoteNadFun, readNadFunLaunchConfig } from '#portfolio/launchpads/nadFunReads.ts'
import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld, type World } from '#world/world.ts'

import { MON } from './curveCoins.ts'
import { curvePrice } from './curvePrice.ts'
import type { CurveBuy } from './curveTrade.ts'
import { nadFunLaunchData, nadFunLaunchedToken } from './nadFunCalldata.ts'
import { nadFunCurveBuy, nadFunCurveSell } from './nadFunTrades.ts'
import {
  createNadFunMetadata,
  randomNadFunSalt,
  requestNadFunSalt,
  uploadNadFunImage,
} from './nadFunUploads.ts'
import { quoteConversion, quoteCurveBuy } from './quoteCurveBuy.ts'
import { curveTrader } from './testing/curveTrader.ts'

const USDC = {
  chainId: 'monad',
  address: '0x754704Bc059F8C67012fEd69BC8A327a5aafb603',
  symbol: 'USDC',
  decimals: 6,
}

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['nadFun', 'routes'] })
  vi.stubGlobal('fetch', world.fetch)
})
afterAll(() => world.close())

const monOf = async (owner: string) =>
  BigInt(await (await world.evm('monad')).ask<Hex>('eth_getBalance', [owner, 'latest']))

async function trader(symbol: 'GLOW' | 'MOTH' | 'COMET' = 'GLOW') {
  const someone = curveTrader()
  await world.fund('monad', someone.address, '1000')
  const token = (await fetchNadFunToken(world.feature('nadFun').tokens[symbol])) as NadFunToken
  const read = async (name: string, ...more: string[]) =>
    (await world.evm('monad')).read<bigint>('Token', token.address, name, [someone.address, ...more])
  const feesBefore = await monOf(FEE_RECIPIENT_EVM)
  const fees = async () => (await monOf(FEE_RECIPIENT_EVM)) - feesBefore
  return { ...someone, token, amountRaw: parseEther('100'), read, fees }
}

test.each(['GLOW', 'MOTH', 'COMET'] as const)(
  '%s is bought once and sold to the last unit, each with its fee',
  async (symbol) => {
    const trade = await trader(symbol)
    const quote = await quoteNadFun(trade.token, parseEther('99.6'), true)
    const request = { ...trade, intent: {} }
    const [bought] = await Promise.all([nadFunCurveBuy(request), nadFunCurveBuy(request)])
    orThrow(bought)
    const held = await trade.read('balanceOf')
    expect(held).toBe(quote?.amountOut)
    await expect.poll(trade.fees).toBe(parseEther('0.4'))

    const sale = { ...trade, amountRaw: held, intent: {} }
    const [sold] = await Promise.all([nadFunCurveSell(sale), nadFunCurveSell(sale)])
    orThrow(sold)
    expect([await trade.read('balanceOf'), await trade.read('allowance', quote?.router ?? '')]).toEqual([
      0n,
      0n,
    ])
    await expect.poll(async () => Number(await trade.fees()) / 1e18).toBeCloseTo(0.79, 1)
    expect(trade.signed).toHaveLength(5)
  },
)

test.each([
  [
    { quoteSymbol: 'USDC', quoteAddress: USDC.address },
    1n,
    'GLOW is priced in USDC on nad.fun, not MON — buy USDC first.',
  ],
  [{}, 0n, 'Enter an amount of MON to spend.'],
  [
    { address: USDC.address as Hex },
    9n,
    "nad.fun couldn't quote GLOW — it may have just graduated. Try a normal swap.",
  ],
])('a buy of %o is refused before anything is signed', async (changes, amountRaw, message) => {
  const trade = await trader()
  const outcome = await nadFunCurveBuy({ ...trade, token: { ...trade.token, ...changes }, amountRaw })
  expect([outcome, trade.signed]).toMatchObject([{ is: 'unsent', error: { message } }, []])
})

test('a device whose clock is 20 minutes slow buys and sells', async () => {
  const trade = await trader()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 1_200_000 })
  onTestFinished(() => void vi.useRealTimers())
  orThrow(await nadFunCurveBuy(trade))
  const sale = { ...trade, amountRaw: await trade.read('balanceOf'), intent: {} }
  expect(await nadFunCurveSell(sale)).toMatchObject({ is: 'done' })
})

test('a router that the lens made up gets no approval', async () => {
  const trade = await trader('MOTH')
  const engine = await world.evm('monad')
  const { V1, V2 } = NADFUN_CONTRACTS
  const lens = (router: string) =>
    place(engine, V1.LENS, contract('nadFun/NadFunV1'), [V2.CURVE, router, V1.DEX_ROUTER])
  await lens(trade.address)
  onTestFinished(async () => {
    await lens(V1.ROUTER)
  })
  const message = 'Refusing to trade through an unrecognised nad.fun router.'
  expect([await nadFunCurveSell(trade), trade.signed]).toMatchObject([
    { is: 'unsent', error: { message } },
    [],
  ])
})

test('a sale pays what its review showed, or isn’t signed', async () => {
  const [trade, whale] = [await trader(), await trader()]
  await world.fund('monad', whale.address, '1000000')
  orThrow(await nadFunCurveBuy({ ...whale, amountRaw: parseEther('1000000') }))
  orThrow(await nadFunCurveBuy(trade))
  trade.signed.length = 0
  const amountRaw = await trade.read('balanceOf')
  const reviewed = await curvePrice({ kind: 'nadfun', token: trade.token }, 'sell', amountRaw)
  const sale = { ...trade, amountRaw, least: reviewed.least }
  orThrow(await nadFunCurveSell({ ...whale, amountRaw: await whale.read('balanceOf') }))
  expect([await nadFunCurveSell(sale), trade.signed]).toMatchObject([
    { is: 'unsent', error: { code: 'price-moved' } },
    [],
  ])

  const fresh = await curvePrice({ kind: 'nadfun', token: trade.token }, 'sell', amountRaw)
  expect(orThrow(await nadFunCurveSell({ ...sale, least: fresh.least })).deal?.changes.at(-1)?.by).toBe(
    fresh.expected,
  )
})

test('a price that falls past the slippage stops a sale after its approval', async () => {
  const [trade, whale] = [await trader(), await trader()]
  await world.fund('monad', whale.address, '1000000')
  orThrow(await nadFunCurveBuy({ ...whale, amountRaw: parseEther('1000000') }))
  orThrow(await nadFunCurveBuy(trade))
  const signEvmTransaction: typeof trade.keyring.signEvmTransaction = async (...request) => {
    orThrow(await nadFunCurveSell({ ...whale, amountRaw: await whale.read('balanceOf') }))
    return trade.keyring.signEvmTransaction(...request)
  }
  const amountRaw = await trade.read('balanceOf')
  const { least } = await curvePrice({ kind: 'nadfun', token: trade.token }, 'sell', amountRaw)
  expect(
    await nadFunCurveSell({ ...trade, keyring: { ...trade.keyring, signEvmTransaction }, amountRaw, least }),
  ).toMatchObject({
    is: 'partial',
    canStartOver: true,
    error: { message: 'nad.fun rejected this trade in simulation — not signing.' },
  })
  expect(await trade.read('balanceOf')).toBe(amountRaw)
})

test('a buy whose answer is lost is found, and not repeated', async () => {
  const trade = await trader()
  world.fault('rpc/monad', FAULTS.sentThenDropped)
  orThrow(await nadFunCurveBuy(trade))
  expect(Number(await monOf(trade.address)) / 1e18).toBeCloseTo(900, 0)
})

test('while a buy may land, another tab buys nothing, and afterwards it can', async () => {
  const trade = await trader()
  await world.mining('monad', false)
  const first = nadFunCurveBuy(trade)
  await vi.waitUntil(async () => (await knownPayments()).some(({ payer }) => payer === trade.address))
  expect(await nadFunCurveBuy(trade)).toMatchObject({ is: 'unsent', error: { code: 'earlier-open' } })
  await world.mining('monad', true)
  orThrow(await first)
  orThrow(await nadFunCurveBuy(trade))
})

test('after a conversion only what was quoted is spent, no second fee is sent, and a retry converts nothing again', async () => {
  const trade = await trader()
  const conversion = await quoteConversion({ ...trade, payToken: USDC, amountRaw: 10_000_000n }, MON)
  const executeRoute = vi.fn<NonNullable<CurveBuy['executeRoute']>>(async () => ({
    is: 'done',
    // Somebody else's payment arrives together with the conversion.
    hash: await world.fund('monad', trade.address, '5000'),
  }))
  const signEvmTransaction = vi
    .fn<typeof trade.keyring.signEvmTransaction>(trade.keyring.signEvmTransaction)
    .mockRejectedValueOnce(new Error('locked'))
  const keyring = { ...trade.keyring, signEvmTransaction }
  const stopped = await nadFunCurveBuy({ ...trade, keyring, conversion, executeRoute })
  if (stopped.is !== 'partial') throw new Error(stopped.is)
  expect(stopped.leaves).toContain('converted to MON')
  orThrow(await stopped.resume())
  expect(executeRoute).toHaveBeenCalledOnce()
  expect(trade.signed).toMatchObject([
    { value: (conversion.quote.outAmountRaw * 102n) / 100n - parseEther('0.05') },
  ])
  expect(await trade.fees()).toBe(0n)
})

test('an account that has to keep 10 MON first fills them up, and hears beforehand of an amount that is too small', async () => {
  const trade = { ...(await trader()), payToken: USDC, executeRoute: undefined }
  const engine = await world.evm('monad')
  await engine.ask('anvil_setBalance', [trade.address, toHex(parseEther('5'))])
  await engine.ask('anvil_setCode', [trade.address, DELEGATED])
  await world.fund('monad', trade.address, '50', 'USDC')
  const launched = { kind: 'nadfun', token: trade.token } as const
  await expect(quoteCurveBuy(launched, { ...trade, amountRaw: 100_000n })).rejects.toThrow('too little MON')

  const amountRaw = 50_000_000n
  const { price, conversion } = await quoteCurveBuy(launched, { ...trade, amountRaw })
  orThrow(await nadFunCurveBuy({ ...trade, amountRaw, conversion, least: price.least }))
  expect(await trade.read('balanceOf')).toBeGreaterThanOrEqual(price.least)
})

test('a conversion that fails buys nothing, and one without a route is never begun', async () => {
  const trade = await trader()
  const convert = (payToken: typeof USDC) =>
    quoteConversion({ ...trade, payToken, amountRaw: 10_000_000n }, MON)
  const executeRoute = async () => unsent(new UserError('Too slow.'))
  const outcome = await nadFunCurveBuy({ ...trade, conversion: await convert(USDC), executeRoute })
  const message = "Couldn't convert USDC to MON: Too slow. Nothing was spent on the curve."
  expect([outcome, trade.signed]).toMatchObject([{ is: 'unsent', error: { message } }, []])
  const odd = { ...USDC, address: `0x${'12'.repeat(20)}`, symbol: 'ODD' }
  await expect(convert(odd)).rejects.toThrow('No route from ODD to MON — try paying with MON.')
})

test.each(['creator', 'lp', 'burn'] as const)(
  'a coin with the fee split %s is launched with a first buy, and graduates',
  async (feeSplit) => {
    const { account, keyring, address: creator } = await trader()
    const names = { name: 'Monad Rock', symbol: 'ROCK' }
    const image_uri = await uploadNadFunImage(new Blob(['<svg/>'], { type: 'image/svg+xml' }))
    const tokenURI = await createNadFunMetadata({ ...names, image_uri, description: 'A rock.' })
    const salt =
      feeSplit === 'burn'
        ? randomNadFunSalt()
        : (await requestNadFunSalt({ ...names, creator, metadata_uri: tokenURI })).salt
    const buyQuoteAmount = parseEther('50')
    const call = {
      to: NADFUN_CONTRACTS.V2.ROUTER,
      value: ((await readNadFunLaunchConfig())?.deployFee ?? 0n) + buyQuoteAmount,
      data: nadFunLaunchData({ ...names, tokenURI, creator, buyQuoteAmount, salt, feeSplit }),
    }
    const { logs } = orThrow(await sendCall({ chain: activeChain('monad'), account, keyring, call })).receipt
    const address = nadFunLaunchedToken(logs) ?? '0x'
    expect(address).toMatch(feeSplit === 'burn' ? /^0x\w{40}$/ : /77$/)
    expect(nadFunLaunchedToken(logs.map((log) => ({ ...log, address: creator })))).toBeNull()
    expect(await fetchNadFunToken(address)).toMatchObject({
      ...names,
      creator,
      imageUrl: image_uri,
      description: 'A rock.',
      holderCount: 1,
      graduated: false,
    })
    await world.feature('nadFun').graduate(address)
    clearNadFunCache()
    expect(await fetchNadFunToken(address)).toMatchObject({
      graduated: true,
      reserveNative: expect.closeTo(6_750_000, 0),
    })
  },
)

test('an upload that nad.fun refuses says why', async () => {
  const refusals = [
    uploadNadFunImage(new Blob(['x'], { type: 'text/html' })),
    createNadFunMetadata({ name: 'Rock', symbol: 'MUCHTOOLONG', image_uri: '' }),
  ].map((upload) => upload.catch(humanizeError))
  expect(await Promise.all(refusals)).toEqual([
    expect.stringContaining('image format'),
    expect.stringContaining('1-10 letters'),
  ])
})
