import { parseAbi } from 'viem'

import { MARKET_PARAMS } from '#defi/lending/loops/core/calls/routerCalls.ts'

export const LOOP_ROUTER_ABI = parseAbi(['function openPaused() view returns (bool)'])

/** The singleton, a market's oracle and its rate model. */
export const MORPHO_ABI = parseAbi([
  MARKET_PARAMS,
  'struct Market { uint128 totalSupplyAssets; uint128 totalSupplyShares; uint128 totalBorrowAssets; uint128 totalBorrowShares; uint128 lastUpdate; uint128 fee; }',
  'function position(bytes32 id, address user) view returns (uint256 supplyShares, uint128 borrowShares, uint128 collateral)',
  'function market(bytes32 id) view returns (Market)',
  'function isAuthorized(address authorizer, address authorized) view returns (bool)',
  'function idToMarketParams(bytes32 id) view returns (MarketParams)',
  'function price() view returns (uint256)',
  'function repay(MarketParams marketParams, uint256 assets, uint256 shares, address onBehalf, bytes data) returns (uint256 assetsRepaid, uint256 sharesRepaid)',
  'function borrowRateView(MarketParams params, Market market) view returns (uint256)',
])

export const EULER_LOOP_ABI = parseAbi([
  'function isAccountOperatorAuthorized(address account, address operator) view returns (bool)',
  'function oracle() view returns (address)',
  'function getQuote(uint256 inAmount, address base, address quote) view returns (uint256)',
])

export const NEVERLAND_ABI = parseAbi([
  'function getUserEMode(address user) view returns (uint256)',
  'function borrowAllowance(address fromUser, address toUser) view returns (uint256)',
  'struct EModeCategory { uint16 ltv; uint16 liquidationThreshold; uint16 liquidationBonus; address priceSource; string label; }',
  'function getEModeCategoryData(uint8 id) view returns (EModeCategory)',
  'function ADDRESSES_PROVIDER() view returns (address)',
  'function getPriceOracle() view returns (address)',
])

export const CURVE_ABI = parseAbi([
  'function coins(uint256 i) view returns (address)',
  'function get_dy(int128 i, int128 j, uint256 dx) view returns (uint256)',
])
