import { encodeFunctionData, parseAbi } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'
import type { LstVault } from '#portfolio/core/monadLsts.ts'

export const ERC4626_ABI = parseAbi([
  'function deposit(uint256 assets, address receiver) payable returns (uint256 shares)',
  'function previewDeposit(uint256 assets) view returns (uint256 shares)',
  'function convertToAssets(uint256 shares) view returns (uint256 assets)',
  'function totalAssets() view returns (uint256)',
  'function maxDeposit(address) view returns (uint256)',
  'function asset() view returns (address)',
  'function balanceOf(address) view returns (uint256)',
])

/** A route must pay this much more than the vault itself: unlike a deposit, it can slip. */
export const DIRECT_MINT_ADVANTAGE_BPS = 10n

export function chooseStakePath(direct: bigint | undefined, routed: bigint | undefined): 'direct' | 'routed' {
  if (!direct) return 'routed'
  return direct * (10_000n + DIRECT_MINT_ADVANTAGE_BPS) >= (routed ?? 0n) * 10_000n ? 'direct' : 'routed'
}

export function buildDirectDepositTx({ address }: LstVault, amount: bigint, receiver: Hex) {
  const data = encodeFunctionData({ abi: ERC4626_ABI, functionName: 'deposit', args: [amount, receiver] })
  return { to: address, data, value: amount }
}
