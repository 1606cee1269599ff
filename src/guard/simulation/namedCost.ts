// A preview only knows the price of its moment, and whoever runs the pool can raise it before the block.

import {
  type AbiFunction,
  type Hex,
  decodeAbiParameters,
  parseAbi,
  toFunctionSelector,
  zeroAddress,
} from 'viem'

import type { V4Format } from '#config/deployment/siteMarkets.ts'
import { isUnlimitedAmount } from '#guard/core/allowance.ts'
import type { Amounts } from '#guard/core/reach.ts'
import { Totals } from '#guard/core/Totals.ts'
import type { SiteEvmCall } from '#guard/requests/siteRequest.ts'
import { attempt } from '#lib/attempt.ts'
import { isRecord } from '#lib/isRecord.ts'

import { NATIVE } from './core/readSimulatedCall.ts'
import { spentByPlan } from './universalRouter.ts'

/**
 * Each names its highest cost `most`, in `token` or in the first of `path`; without these it costs the coins that it
 * sends. `mine` has to be the signer.
 */
const READABLE_CALLS = parseAbi([
  // Uniswap V2's router, and its many copies.
  'function swapExactETHForTokens(uint256 least, address[] path, address to, uint256 deadline) payable',
  'function swapExactETHForTokensSupportingFeeOnTransferTokens(uint256 least, address[] path, address to, uint256 deadline) payable',
  'function swapETHForExactTokens(uint256 bought, address[] path, address to, uint256 deadline) payable',
  'function swapExactTokensForETH(uint256 most, uint256 least, address[] path, address to, uint256 deadline)',
  'function swapExactTokensForETHSupportingFeeOnTransferTokens(uint256 most, uint256 least, address[] path, address to, uint256 deadline)',
  'function swapTokensForExactETH(uint256 bought, uint256 most, address[] path, address to, uint256 deadline)',
  'function swapExactTokensForTokens(uint256 most, uint256 least, address[] path, address to, uint256 deadline)',
  'function swapExactTokensForTokensSupportingFeeOnTransferTokens(uint256 most, uint256 least, address[] path, address to, uint256 deadline)',
  'function swapTokensForExactTokens(uint256 bought, uint256 most, address[] path, address to, uint256 deadline)',
  // Uniswap's universal router.
  'function execute(bytes commands, bytes[] inputs, uint256 deadline) payable',
  'function execute(bytes commands, bytes[] inputs) payable',
  // LFJ.
  'struct Pools { uint256[] binSteps; uint8[] versions; address[] path; }',
  'function swapExactNATIVEForTokens(uint256 least, Pools pools, address to, uint256 deadline) payable',
  'function swapNATIVEForExactTokens(uint256 bought, Pools pools, address to, uint256 deadline) payable',
  'function swapExactTokensForNATIVE(uint256 most, uint256 least, Pools pools, address to, uint256 deadline)',
  'function swapTokensForExactNATIVE(uint256 bought, uint256 most, Pools pools, address to, uint256 deadline)',
  'function swapExactTokensForTokens(uint256 most, uint256 least, Pools pools, address to, uint256 deadline)',
  'function swapTokensForExactTokens(uint256 bought, uint256 most, Pools pools, address to, uint256 deadline)',
  // nad.fun, both versions.
  'struct Buy { uint256 least; address bought; address to; uint256 deadline; }',
  'struct Sell { uint256 most; uint256 least; address token; address to; uint256 deadline; }',
  'function buy(Buy trade) payable',
  'function buyWithNative(Buy trade) payable',
  'function sell(Sell trade)',
  'function sellToNative(Sell trade)',
  // Candor, without and with its rebate.
  'struct Venue { address adapter; bytes params; }',
  'struct Swap { address token; address bought; uint256 most; uint256 least; address to; uint256 deadline; uint8 chunks; uint8 maxVenues; Venue[] venues; }',
  'function swapExactIn(Swap swap) payable',
  'function swapExactIn(Swap swap, uint8 maxStrategies) payable',
  // 0x's allowance holder passes on no more than `most`.
  'function exec(address operator, address token, uint256 most, address target, bytes data) payable',
  // LI.FI on one network. A single step always takes its input from the caller.
  'struct Step { address callTo; address approveTo; address token; address bought; uint256 most; bytes data; bool isPaid; }',
  'function swapTokensSingleV3ERC20ToERC20(bytes32 id, string integrator, string referrer, address to, uint256 least, Step step)',
  'function swapTokensSingleV3ERC20ToNative(bytes32 id, string integrator, string referrer, address to, uint256 least, Step step)',
  'function swapTokensSingleV3NativeToERC20(bytes32 id, string integrator, string referrer, address to, uint256 least, Step step) payable',
  'function swapTokensMultipleV3ERC20ToERC20(bytes32 id, string integrator, string referrer, address to, uint256 least, Step[] steps)',
  'function swapTokensMultipleV3ERC20ToNative(bytes32 id, string integrator, string referrer, address to, uint256 least, Step[] steps)',
  'function swapTokensMultipleV3NativeToERC20(bytes32 id, string integrator, string referrer, address to, uint256 least, Step[] steps) payable',
  'struct Order { address token; uint256 most; bytes bought; uint256 least; uint256 chain; bytes to; address patcher; bytes authority; bytes taker; bytes externalCall; bytes refundTo; }',
  'function createOrder(Order order, bytes affiliateFee, uint32 referralCode, bytes permit) payable',
  'function createSaltedOrder(Order order, uint64 salt, bytes affiliateFee, uint32 referralCode, bytes permit, bytes payload) payable',
  'function strictlySwapAndCall(address token, uint256 most, bytes permit, address router, bytes swap, address bought, uint256 least, address refundTo, address target, bytes targetCall) payable',
  // Aave and its copies, and Morpho Blue.
  'function supply(address token, uint256 most, address owner, uint16 referralCode)',
  'function withdraw(address paid, uint256 amount, address mine)',
  'function repay(address token, uint256 most, uint256 rateMode, address owner)',
  'struct Market { address loan; address collateral; address oracle; address rates; uint256 lltv; }',
  'function withdraw(Market market, uint256 amount, uint256 shares, address owner, address mine)',
  'function withdrawCollateral(Market market, uint256 amount, address owner, address mine)',
])
const BY_SELECTOR = new Map(
  READABLE_CALLS.map((call): [string, AbiFunction] => [toFunctionSelector(call), call]),
)

/** A universal router's. */
export const isPlan = (data: Hex): boolean => BY_SELECTOR.get(data.slice(0, 10))?.name === 'execute'

interface Spending {
  readonly most?: bigint
  readonly token?: string
  readonly path?: readonly string[]
}

interface Fields extends Spending {
  readonly mine?: string
  readonly steps?: readonly (Spending & { readonly isPaid: boolean })[]
  readonly commands?: Hex
  readonly inputs?: readonly Hex[]
}

/** Nothing for any other call. `v4` is how the router called writes its swaps in V4, if it knows them. */
export function namedCost({ data, value }: SiteEvmCall, signer: string, v4?: V4Format): Amounts | undefined {
  const call = BY_SELECTOR.get(data.slice(0, 10))
  if (!call) return undefined
  return attempt(() => {
    const args = decodeAbiParameters(call.inputs, `0x${data.slice(10)}`)
    const named = args.map((arg, at) => (isRecord(arg) ? arg : { [call.inputs[at]?.name ?? '']: arg }))
    const { mine = signer, ...fields }: Fields = Object.assign({}, ...named)
    if (mine.toLowerCase() !== signer.toLowerCase()) return undefined
    const costs = new Totals([[NATIVE, value]])
    for (const { most = 0n, path = [], token = path[0] } of spendingOf(fields, v4))
      if (token && token !== zeroAddress) costs.add(token.toLowerCase(), most)
    // An open end, such as "the whole debt", names nothing.
    return [...costs.values()].some(isUnlimitedAmount) ? undefined : costs
  })
}

function spendingOf(
  { steps, commands, inputs = [], ...only }: Fields,
  v4: V4Format | undefined,
): readonly Spending[] {
  if (commands) return spentByPlan(commands, inputs, v4)
  return steps?.filter(({ isPaid }) => isPaid) ?? [only]
}
