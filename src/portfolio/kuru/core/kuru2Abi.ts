import { parseAbi } from 'viem'

export const KURU2_MARKET_ABI = parseAbi([
  'struct Order { uint8 side; uint96 quantity; uint32 price; uint8 tif; uint8 executionInstruction; uint32 minSizeAfterBlock; }',
  'function getMarketParams() view returns (uint32, uint96, uint32, uint96, uint96, uint256, uint256)',
  'function baseToken() view returns (address)',
  'function quoteToken() view returns (address)',
  'function quoteTokenDecimals() view returns (uint8)',
  'function baseSizeMultiplier() view returns (uint96)',
  'function marketState() view returns (uint8)',
  'function bestBidAsk() view returns (uint32 bid, uint32 ask)',
  'function getL2Book(uint256 levels) view returns (uint32[] bidPrices, uint96[] bidSizes, uint32[] askPrices, uint96[] askSizes)',
  'function getOrderId(uint40 userId, uint8 slotIdx) view returns (uint64 orderId)',
  'function makerLockedReserves(uint40 userId) view returns (uint256 baseReserved, uint256 quoteReserved)',
  'function lastTradeObservation() view returns (uint64 priceX8, uint32 timestamp)',
  'function cancelAllOrders(uint40 userId)',
  'function batch(uint40 userId, Order[] orders, uint8[] cancelSlotIdxs)',
  'event BookUpdatesPacked(uint40 indexed accountId, address indexed executor, bytes32 clientOrderId, bytes packedUpdates)',
  'event TradesPacked(uint40 indexed accountId, address indexed executor, bytes32 clientOrderId, uint24 effectiveTakerFeePps, address builder, uint24 builderFeePps, bytes packedTrades)',
])

export const KURU2_ACCOUNT_ABI = parseAbi([
  'function rootAccountIdOf(address owner) view returns (uint40)',
  'function getBalance(uint40 accountId, address token) view returns (uint256)',
  'function getSpotReservedBalance(uint40 accountId, address token) view returns (uint256)',
  'function deposit(address rootOwner, address token, uint256 amount) payable',
  'function withdraw(uint40 rootAccountId, address token, uint256 amount, address recipient)',
  'function effectiveSpotMakerFeePps(uint40 accountId, uint256 marketMakerFeePps) view returns (uint32)',
  'function effectiveSpotTakerFeePps(uint40 accountId, uint256 marketTakerFeePps) view returns (uint32)',
  'function protocolPaused() view returns (bool)',
  'function withdrawalsFrozen() view returns (bool)',
  'function tokenWithdrawalsFrozen(address token) view returns (bool)',
  'event Deposit(uint40 indexed accountId, address indexed token, address indexed payer, uint256 amount)',
  'event Withdrawal(uint40 indexed accountId, address indexed token, address indexed recipient, uint256 amount)',
])

export const KURU2_LIMITER_ABI = parseAbi([
  'function getCapacityState() view returns ((uint256 depositCreditUsd36, uint256 dripCreditUsd36, uint256 availableUsd36))',
  'function previewWithdrawal(address token, uint256 amount) view returns (uint256 requiredUsd36, uint256 availableUsd36, bool withinLimit)',
  'function priceSource(address token) view returns (address)',
])

export const KURU2_PRICE_SOURCE_ABI = parseAbi([
  'function priceUsd18() view returns (uint256)',
  'function observedAt() view returns (uint256)',
])
