import { type Hex, parseEther } from 'viem'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'

import { FEE_RECIPIENT_EVM } from '#core/chains/fees.ts'
import { orThrow } from '#lib/outcome.ts'
import { nadFunLaunchedToken } from '#swap/curve/nadFunCalldata.ts'
import { curveTrader } from '#swap/curve/testing/curveTrader.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld, type World } from '#world/world.ts'

import { launchNadFunCoin } from './launchNadFunCoin.ts'
import { type LaunchForm, prepareLaunch } from './prepareLaunch.ts'

const FORM: LaunchForm = {
  name: ' Monad Rock ',
  symbol: 'rock',
  image: new File(['<svg/>'], 'rock.svg', { type: 'image/svg+xml' }),
  description: '',
  twitter: '',
  telegram: '',
  website: '',
  firstBuyMon: '',
  feeSplit: 'creator',
}

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['nadFun'] })
  vi.stubGlobal('fetch', world.fetch)
})
afterAll(() => world.close())

async function creator(change: Partial<LaunchForm> = {}) {
  const someone = curveTrader()
  await world.fund('monad', someone.address, '1000')
  return {
    ...someone,
    prepare: () => prepareLaunch(someone.address, { ...FORM, ...change }, () => undefined),
  }
}

test.each([
  ['', '0', []],
  ['10', '9.96', ['0.04']],
])(
  'a first buy of “%s” MON puts %s into the launch, however often it is asked for',
  async (firstBuyMon, net, fees) => {
    const someone = await creator({ firstBuyMon })
    const plan = await someone.prepare()
    expect(plan).toMatchObject({
      coin: { name: 'Monad Rock', symbol: 'ROCK' },
      networkFee: { about: expect.any(BigInt) },
      vanity: true,
      lacks: undefined,
    })
    const [outcome] = await Promise.all([launchNadFunCoin(plan, someone), launchNadFunCoin(plan, someone)])
    expect(nadFunLaunchedToken(orThrow(outcome).receipt.logs)).toMatch(/77$/)
    expect(someone.signed).toMatchObject([
      { value: plan.deployFee + parseEther(net) },
      ...fees.map((fee) => ({ to: FEE_RECIPIENT_EVM as Hex, value: parseEther(fee) })),
    ])
  },
)

test.each([
  ['/metadata/image', 'image', true],
  ['/metadata/metadata', 'metadata', false],
  ['/token/salt', undefined, false],
])('without %s the plan lacks: %s', async (on, what, vanity) => {
  onTestFinished(world.fault('nadfun', { ...FAULTS.tooManyRequests, on, times: Infinity }))
  const plan = await (await creator()).prepare()
  expect([plan.lacks?.what, plan.vanity]).toEqual([what, vanity])
})

test('a pause stops a launch before its uploads, and one that was reviewed before its signature', async () => {
  const someone = await creator({ firstBuyMon: '5' })
  const plan = await someone.prepare()
  await world.feature('nadFun').pauseLaunches(true)
  await expect(someone.prepare()).rejects.toThrow("isn't accepting MON-quoted launches")
  expect(await launchNadFunCoin(plan, someone)).toMatchObject({
    is: 'unsent',
    error: { message: expect.stringContaining('nothing was spent') },
  })
  expect(someone.signed).toEqual([])
})
