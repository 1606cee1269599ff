import { encodeAbiParameters, maxUint256, parseAbiParameters, zeroAddress } from 'viem'
import { expect, test } from 'vitest'

import type { V4Format } from '#config/deployment/siteMarkets.ts'
import { calldata } from '#guard/testing/evmCalls.ts'
import { SPENDER as THIEF } from '#guard/testing/permits.ts'
// Made by Uniswap's own SDK, for version 2.1.1 where they name no other: swaps of USDC on Monad.
import universalRouterCalls from '#guard/testing/universalRouterCalls.json' with { type: 'json' }

import { namedCost } from './namedCost.ts'

const USDC = '0x754704bc059f8c67012fed69bc8a327a5aafb603'
const OTHER = '0x00000000efe302beaa2b3e6e1b18d08d69a9012a'
const ME = '0x2222222222222222222222222222222222222222'
const LATER = 4_102_444_800n

const costOf = (data: string, value = 0n, v4?: V4Format) => {
  const cost = namedCost({ to: THIEF, data: data as `0x${string}`, value }, ME, v4)
  return cost && Object.fromEntries([...cost].filter(([, amount]) => amount > 0n))
}

test.each(Object.entries(universalRouterCalls))('Uniswap: %s', (name, data) => {
  const most =
    { 'V3, exact output': 60, 'V2, exact output': 61 }[name] ?? (/V4.*exact output/.test(name) ? 62 : 50)
  const cost = { [USDC]: BigInt(most * 1e6) }
  expect(costOf(data, 0n, name.includes('2.0') ? '2.0' : '2.1')).toEqual(cost)
  // A router that has no V4 means something else by the same command.
  expect(costOf(data)).toEqual(name.includes('V4') ? undefined : cost)
})

const plan = (commands: `0x${string}`, ...inputs: `0x${string}`[]) =>
  calldata('execute(bytes,bytes[],uint256)', commands, inputs, LATER)
const encode = (types: string, ...values: unknown[]) =>
  encodeAbiParameters(parseAbiParameters(types) as never, values as never)

test('a plan that pays a thief from the pools, and has the signer settle the debt', () => {
  const take = encode('address, address, uint256', USDC, THIEF, 4_000_000_000n)
  const settle = encode('address, uint256, bool', USDC, 0n, true)
  const robbed = plan('0x90', encode('bytes, bytes[]', '0x0e0b', [take, settle]))
  expect(costOf(robbed, 5n, '2.1')).toEqual({ native: 5n, [USDC]: 4_000_000_000n })
})

const STEP = '(address,address,address,address,uint256,bytes,bool)'
const step = (token: string, amount: bigint, isPaid: boolean) => [
  THIEF,
  THIEF,
  token,
  OTHER,
  amount,
  '0x',
  isPaid,
]
const lifi = (name: string, steps: unknown, type = STEP) =>
  calldata(
    `swapTokens${name}(bytes32,string,string,address,uint256,${type})`,
    `0x${'0'.repeat(64)}`,
    '',
    '',
    ME,
    1n,
    steps,
  )
const pools = [[1n], [3], [USDC, OTHER]]
const LFJ = '(uint256[],uint8[],address[])'

test.each<[string, string, Record<string, bigint> | undefined]>([
  ['LI.FI', lifi('SingleV3ERC20ToNative', step(USDC, 7n, false)), { [USDC]: 7n }],
  [
    'LI.FI, of whose steps one is paid by the signer',
    lifi('MultipleV3ERC20ToERC20', [step(USDC, 7n, true), step(OTHER, 9n, false)], `${STEP}[]`),
    { [USDC]: 7n },
  ],
  [
    'LFJ, exact output',
    calldata(`swapTokensForExactTokens(uint256,uint256,${LFJ},address,uint256)`, 1n, 8n, pools, THIEF, LATER),
    { [USDC]: 8n },
  ],
  ['a payout to the signer', calldata('withdraw(address,uint256,address)', USDC, 9n, ME), {}],
  ['a payout to somebody else', calldata('withdraw(address,uint256,address)', USDC, 9n, THIEF), undefined],
  ['a part of a debt', calldata('repay(address,uint256,uint256,address)', USDC, 9n, 2n, ME), { [USDC]: 9n }],
  ['the whole debt', calldata('repay(address,uint256,uint256,address)', USDC, maxUint256, 2n, ME), undefined],
  ['a plan with a plan inside', plan('0x21', '0x'), undefined],
  ['a plan that lacks an input', plan('0x0804', encode('address', zeroAddress)), undefined],
  ['a call without its arguments', '0x3593564c', undefined],
])('%s', (_, data, cost) => expect(costOf(data)).toEqual(cost))
