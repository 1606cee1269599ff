/*
 * Holds the nad.fun contract addresses taken from the deployment config and the ABIs with which
 * viem encodes calls and decodes answers. The two launchpad versions have separate ABIs: the first
 * is quoted through its lens, the second through its router, and each has its own curve reader.
 * parseAbi also derives the TypeScript types from these strings, so an edit changes both the
 * encoding and what callers may pass.
 */
import { parseAbi } from 'viem'

import { launchpads } from '#config/deployment/launchpads.ts'

export const NADFUN_CONTRACTS = launchpads.nadFunContracts

const { V1, V2 } = NADFUN_CONTRACTS
export const NADFUN_ROUTERS = [V1.ROUTER, V1.DEX_ROUTER, V2.ROUTER] as const

/**
 * Unlike the V2 router's getAmountOut, this one returns a router along with the amount, so a quote
 * also tells where the trade goes.
 */
export const NADFUN_V1_LENS_ABI = parseAbi([
  'function getAmountOut(address token, uint256 amountIn, bool isBuy) view returns (address router, uint256 amount)',
  'function getProgress(address token) view returns (uint256)',
  'function availableBuyTokens(address token) view returns (uint256 availableBuyToken, uint256 requiredMonAmount)',
])

/**
 * Spread into both router ABIs, because parseAbi resolves a struct name only within the list it is
 * given. Field order and types are part of the encoding. Only the sell struct has `amountIn`: a
 * payable buy carries its amount as the call's value.
 */
const TRADE_PARAMS = [
  'struct BuyParams { uint256 amountOutMin; address token; address to; uint256 deadline; }',
  'struct SellParams { uint256 amountIn; uint256 amountOutMin; address token; address to; uint256 deadline; }',
] as const

export const NADFUN_V1_ROUTER_ABI = parseAbi([
  ...TRADE_PARAMS,
  'function buy(BuyParams params) payable',
  'function sell(SellParams params)',
])

/**
 * viem returns several outputs as an array, so callers depend on this order. V2's getCurve returns
 * a single struct, which arrives as an object with named fields.
 */
export const NADFUN_V1_CURVE_ABI = parseAbi([
  'function curves(address token) view returns (uint256 realMonReserve, uint256 realTokenReserve, uint256 virtualMonReserve, uint256 virtualTokenReserve, uint256 k, uint256 targetTokenAmount, uint256 initVirtualMonReserve, uint256 initVirtualTokenReserve)',
])

export const NADFUN_V2_ROUTER_ABI = parseAbi([
  ...TRADE_PARAMS,
  'function buyWithNative(BuyParams params) payable returns (uint256 amountOut)',
  'function sellToNative(SellParams params) returns (uint256 amountOut)',
  'function getAmountOut(address token, uint256 amountIn, bool isBuy) view returns (uint256)',
  'function getAmountIn(address token, uint256 amountOut, bool isBuy) view returns (uint256)',
])

export const NADFUN_V2_CURVE_ABI = parseAbi([
  'struct Curve { address token; address creator; address quoteToken; uint256 virtualQuoteReserve; uint256 virtualTokenReserve; uint256 k; uint256 minTokenReserve; uint256 initialQuoteReserve; uint256 initialTokenReserve; uint64 createdAt; bool graduated; uint16 creatorFeeRate; uint8 version; uint8 dexType; address pair; }',
  'function getCurve(address token) view returns (Curve)',
])

export const NADFUN_CREATE_ABI = parseAbi([
  'struct Vault { address vault; uint16 bps; bytes setupData; }',
  'struct CreateParams { string name; string symbol; string tokenURI; address quoteToken; uint16 creatorFeeRate; Vault[] vaults; bytes32 salt; uint8 dexType; uint256 buyQuoteAmount; uint256 deadline; }',
  'function createWithNative(CreateParams params) payable returns (address token, uint256 tokenOut)',
  'event Create(address indexed token, address indexed creator)',
])

export const NADFUN_CONFIG_ABI = parseAbi([
  'struct Config { uint8 decimals; uint256 virtualReserve; uint256 virtualTokenReserve; uint256 minTokenReserve; uint256 deployFee; uint256 graduateFee; uint16 curveProtocolFeeRate; uint16 dexProtocolFeeRate; uint256 settlementThreshold; bool active; }',
  'function getConfig(address quoteToken) view returns (Config)',
])
