import { type ContractFunctionArgs, encodeFunctionData, type Hex, parseAbi } from 'viem'

import { assertMinOut, type SwapStep } from './swapSteps.ts'

const STEP = 'struct SwapStep { uint8 route; uint256 amountIn; uint256 minOut; bytes data; }'
const FUNCTIONS = ['function open(Open p) payable', 'function close(Close p)'] as const

export const MARKET_PARAMS =
  'struct MarketParams { address loanToken; address collateralToken; address oracle; address irm; uint256 lltv; }'

const NEVERLAND = parseAbi([
  STEP,
  'struct Open { address collateral; address debtAsset; address depositToken; uint256 depositAmount; uint256 feeBps; uint256 flashAmount; uint256 borrowToUser; SwapStep entry; uint256 minCollateral; uint8 eMode; uint256 minHealthFactor; bool unwrap; uint256 deadline; }',
  'struct Close { address collateral; address debtAsset; uint256 repayAmount; uint256 withdrawAmount; SwapStep exit; uint256 minHealthFactor; bool unwrap; uint256 deadline; }',
  ...FUNCTIONS,
])

const MORPHO = parseAbi([
  STEP,
  MARKET_PARAMS,
  'struct Open { MarketParams market; address depositToken; uint256 depositAmount; uint256 feeBps; uint256 flashAmount; uint256 borrowToUser; SwapStep entry; uint256 minCollateral; bool unwrap; uint256 deadline; }',
  'struct Close { MarketParams market; uint256 repayShares; uint256 withdrawAmount; SwapStep exit; bool unwrap; uint256 deadline; }',
  ...FUNCTIONS,
])

const EULER = parseAbi([
  STEP,
  'struct Open { uint8 subAccount; address collateralVault; address debtVault; address depositToken; uint256 depositAmount; uint256 feeBps; uint256 flashAmount; uint256 borrowToUser; SwapStep entry; uint256 minCollateral; bool unwrap; uint256 deadline; }',
  'struct Close { uint8 subAccount; address collateralVault; address debtVault; uint256 repayAmount; uint256 redeemShares; SwapStep exit; bool unwrap; uint256 deadline; }',
  ...FUNCTIONS,
])

export type NeverlandOpen = ContractFunctionArgs<typeof NEVERLAND, 'payable', 'open'>[0]
export type NeverlandClose = ContractFunctionArgs<typeof NEVERLAND, 'nonpayable', 'close'>[0]
export type MorphoOpen = ContractFunctionArgs<typeof MORPHO, 'payable', 'open'>[0]
export type MorphoClose = ContractFunctionArgs<typeof MORPHO, 'nonpayable', 'close'>[0]
export type EulerOpen = ContractFunctionArgs<typeof EULER, 'payable', 'open'>[0]
export type EulerClose = ContractFunctionArgs<typeof EULER, 'nonpayable', 'close'>[0]
export type MarketParams = MorphoOpen['market']

export function assertFeeBps(feeBps: bigint | number): void {
  if (feeBps < 0 || feeBps > 100) throw new Error(`feeBps ${feeBps} outside 0..100`)
}

function open<Params extends { feeBps: bigint; entry: SwapStep }>(params: Params) {
  assertFeeBps(params.feeBps)
  assertMinOut(params.entry, 'entry')
  return { functionName: 'open', args: [params] } as const
}

function close<Params extends { exit: SwapStep }>(params: Params) {
  assertMinOut(params.exit, 'exit')
  return { functionName: 'close', args: [params] } as const
}

export const encodeNeverlandOpen = (p: NeverlandOpen): Hex =>
  encodeFunctionData({ abi: NEVERLAND, ...open(p) })
export const encodeNeverlandClose = (p: NeverlandClose): Hex =>
  encodeFunctionData({ abi: NEVERLAND, ...close(p) })
export const encodeMorphoOpen = (p: MorphoOpen): Hex => encodeFunctionData({ abi: MORPHO, ...open(p) })
export const encodeMorphoClose = (p: MorphoClose): Hex => encodeFunctionData({ abi: MORPHO, ...close(p) })
export const encodeEulerOpen = (p: EulerOpen): Hex => encodeFunctionData({ abi: EULER, ...open(p) })
export const encodeEulerClose = (p: EulerClose): Hex => encodeFunctionData({ abi: EULER, ...close(p) })
