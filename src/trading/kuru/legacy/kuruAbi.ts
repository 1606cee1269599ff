/*
 * Describes the legacy market, margin, router and vault contracts to viem, for encoding calls and
 * decoding results and logs. viem parses the texts when the module loads and also derives the
 * TypeScript types from them, so they must stay literals. Parameter types and their order decide a
 * function's selector and an event's topic; parameter names only label the decoded values.
 */
import { parseAbi } from 'viem'

/**
 * The outputs have no names, so viem returns them as an array and readers depend on the positions.
 * The market and the router share this shape.
 */
const PARAMS =
  '(uint32, uint96, address, uint256, address, uint256, uint32, uint96, uint96, uint256, uint256)'

/**
 * viem decodes uint40 and uint32 to number but uint96 and uint256 to bigint. No event field is
 * indexed, so they are all read from the log's data and none can serve as a topic filter.
 */
export const KURU_MARKET_ABI = parseAbi([
  `function getMarketParams() view returns ${PARAMS}`,
  'function getL2Book() view returns (bytes)',
  'function s_orders(uint40) view returns (address ownerAddress, uint96 size, uint40 prev, uint40 next, uint40 flippedId, uint32 price, uint32 flippedPrice, bool isBuy)',
  'function s_buyPricePoints(uint256 price) view returns (uint40 head, uint40 tail)',
  'function s_sellPricePoints(uint256 price) view returns (uint40 head, uint40 tail)',
  'function addBuyOrder(uint32 _price, uint96 size, bool _postOnly)',
  'function addSellOrder(uint32 _price, uint96 size, bool _postOnly)',
  'function batchCancelOrders(uint40[] _orderIds)',
  'event OrderCreated(uint40 orderId, address owner, uint96 size, uint32 price, bool isBuy)',
  'event OrdersCanceled(uint40[] orderId, address owner)',
  'event Trade(uint40 orderId, address makerAddress, bool isBuy, uint256 price, uint96 updatedSize, address takerAddress, address txOrigin, uint96 filledSize)',
])

/**
 * The withdrawal takes tokens and no amounts.
 */
export const KURU_MARGIN_ABI = parseAbi([
  'function deposit(address _user, address _token, uint256 _amount) payable',
  'function batchWithdrawMaxTokens(address[] _tokens)',
  'function getBalance(address _user, address _token) view returns (uint256)',
])

export const KURU_ROUTER_ABI = parseAbi([
  `function verifiedMarket(address market) view returns ${PARAMS}`,
  'function computeVaultAddress(address market, address oldImplementation, bool old) view returns (address)',
])

/** `amount1` is the base asset, `amount2` the quote asset. */
export const KURU_VAULT_ABI = parseAbi([
  'function deposit(uint256 amount1, uint256 amount2, address receiver) payable returns (uint256 shares)',
  'function withdraw(uint256 shares, address receiver, address owner) returns (uint256 amount1, uint256 amount2)',
  'function totalAssets() view returns (uint256 amount1, uint256 amount2)',
  'function balanceOf(address account) view returns (uint256)',
  'function totalSupply() view returns (uint256)',
])
