import { type Hex, encodeFunctionData, getAddress, parseAbi } from 'viem'
import { readContract } from 'viem/actions'

import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import type { Outcome } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { nativeClient } from '#privacy/pool/nativeChain.ts'
import type { PoolSender } from '#privacy/pool/PoolOwner.ts'
import { type DizedoruToken, listedAddress } from '#privacy/pool/service/poolReads.ts'
import { assertNotSanctioned } from '#privacy/pool/service/sanctions.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

import { sendOnVirtualChain, type VirtualCall } from './sendOnVirtualChain.ts'

export interface PrivateSwap {
  readonly from: DizedoruToken
  readonly to: DizedoruToken
  readonly amountIn: bigint
  readonly minOut: bigint
}

const ROUTER_ABI = parseAbi([
  'function getAmountsOut(uint256 amountIn, address[] path) view returns (uint256[])',
  'function swapExactETHForTokens(uint256 amountOutMin, address[] path, address to, uint256 deadline) payable returns (uint256[])',
  'function swapExactTokensForETH(uint256 amountIn, uint256 amountOutMin, address[] path, address to, uint256 deadline) returns (uint256[])',
  'function swapExactTokensForTokens(uint256 amountIn, uint256 amountOutMin, address[] path, address to, uint256 deadline) returns (uint256[])',
])
const DEADLINE_S = 1200

const pathOf = ({ wrappedNative }: DizedoruNetwork, tokens: readonly DizedoruToken[]): Hex[] =>
  tokens.map(({ isNative, address }) => (isNative ? wrappedNative : getAddress(address)))

/** What the public market would give. */
export async function quotePrivateSwap(
  network: DizedoruNetwork,
  from: DizedoruToken,
  to: DizedoruToken,
  amountIn: bigint,
): Promise<bigint> {
  if (network.id === 'hood') throw new UserError(t('noHoodSwaps'))
  const amounts = await readContract(nativeClient(network), {
    address: network.swapRouter,
    abi: ROUTER_ABI,
    functionName: 'getAmountsOut',
    args: [amountIn, pathOf(network, [from, to])],
  })
  return amounts.at(-1) ?? 0n
}

/** Never throws. */
export function privateSwap(
  network: DizedoruNetwork,
  sender: PoolSender,
  swap: PrivateSwap,
): Promise<Outcome> {
  const own = getAddress(sender.account.evmAddress)
  const { from, to } = swap
  return sendOnVirtualChain(network, sender, swapCall(network, own, swap), async () => {
    if (from.address.toLowerCase() === to.address.toLowerCase()) throw new UserError(t('sameToken'))
    if (swap.minOut <= 0n) throw new UserError(t('noMinimum'))
    await assertNotSanctioned(own, listedAddress(from), listedAddress(to))
  })
}

function swapCall(
  network: DizedoruNetwork,
  own: Hex,
  { from, to, amountIn, minOut }: PrivateSwap,
): VirtualCall {
  const abi = ROUTER_ABI
  const last = [
    minOut,
    pathOf(network, [from, to]),
    own,
    BigInt(Math.floor(Date.now() / 1000) + DEADLINE_S),
  ] as const
  const router = { to: network.swapRouter, spends: { token: from, amount: amountIn } }
  if (from.isNative) {
    const data = encodeFunctionData({ abi, functionName: 'swapExactETHForTokens', args: last })
    return { ...router, value: amountIn, data }
  }
  const functionName = to.isNative ? 'swapExactTokensForETH' : 'swapExactTokensForTokens'
  return { ...router, data: encodeFunctionData({ abi, functionName, args: [amountIn, ...last] }) }
}
