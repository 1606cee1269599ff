import { parseAbi } from 'viem'

export const POOL_KEY = '(address currency0, address currency1, uint24 fee, int24 tickSpacing, address hooks)'

export const STATE_VIEW_ABI = parseAbi([
  'function getSlot0(bytes32 poolId) view returns (uint160 sqrtPriceX96, int24 tick, uint24 protocolFee, uint24 lpFee)',
  'function getLiquidity(bytes32 poolId) view returns (uint128)',
  'function getFeeGrowthInside(bytes32 poolId, int24 tickLower, int24 tickUpper) view returns (uint256, uint256)',
  'function getPositionInfo(bytes32 poolId, address owner, int24 tickLower, int24 tickUpper, bytes32 salt) view returns (uint128, uint256, uint256)',
])

export const POSITION_MANAGER_ABI = parseAbi([
  `function getPoolAndPositionInfo(uint256 tokenId) view returns (${POOL_KEY} poolKey, uint256 info)`,
  'function getPositionLiquidity(uint256 tokenId) view returns (uint128)',
  'function ownerOf(uint256 id) view returns (address)',
  'function nextTokenId() view returns (uint256)',
  'function modifyLiquidities(bytes unlockData, uint256 deadline) payable',
  'event Transfer(address indexed from, address indexed to, uint256 indexed id)',
])

export const PERMIT2_ABI = parseAbi([
  'function allowance(address owner, address token, address spender) view returns (uint160 amount, uint48 expiration, uint48 nonce)',
  'function approve(address token, address spender, uint160 amount, uint48 expiration)',
])

export const V4_ERRORS = parseAbi([
  'error MaximumAmountExceeded(uint128 maximumAmount, uint128 amountRequested)',
  'error MinimumAmountInsufficient(uint128 minimumAmount, uint128 amountReceived)',
  'error NotApproved(address caller)',
  'error DeadlinePassed(uint256 deadline)',
  'error PoolNotInitialized()',
  'error InsufficientBalance()',
  'error AllowanceExpired(uint256 deadline)',
  'error InsufficientAllowance(uint256 amount)',
  'error CurrencyNotSettled()',
  'error InputLengthMismatch()',
  'error UnsupportedAction(uint256 action)',
  'error TickLowerOutOfBounds(int24 tick)',
  'error TickUpperOutOfBounds(int24 tick)',
  'error TicksMisordered(int24 tickLower, int24 tickUpper)',
])
