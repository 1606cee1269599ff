/*
 * Contract interfaces for the factory, pair and router, written as Solidity signatures that viem's
 * parseAbi turns into typed ABIs. The strings drive both the encoding and the TypeScript types, so
 * an edit here changes what callers must pass and what they get back. A selector is hashed from
 * the name and parameter types in order: a changed type calls another function, while a changed
 * parameter name does not. Routers' calldata, the pair's approval and the decoding of reverts all
 * draw on these lists.
 */
import { parseAbi } from 'viem'

/**
 * The count bounds the indexes that can be asked for, so pairs are found by walking them one at a
 * time.
 */
export const LB_FACTORY_ABI = parseAbi([
  'function getNumberOfLBPairs() view returns (uint256)',
  'function getLBPairAtIndex(uint256 index) view returns (address)',
])

/**
 * viem decodes uint16 and uint24 as number and wider integers as bigint. So the bin step and
 * active id come back ready for the number arithmetic on bins, while reserves, balances and
 * supplies stay bigint. The same bin id is a number for getBin but a bigint for balanceOfBatch.
 * approveForAll takes no amount: it covers the owner's shares in the whole pair.
 */
export const LB_PAIR_ABI = parseAbi([
  'function getTokenX() view returns (address)',
  'function getTokenY() view returns (address)',
  'function getBinStep() view returns (uint16)',
  'function getActiveId() view returns (uint24)',
  'function getReserves() view returns (uint128 reserveX, uint128 reserveY)',
  'function getBin(uint24 id) view returns (uint128 binReserveX, uint128 binReserveY)',
  'function balanceOfBatch(address[] accounts, uint256[] ids) view returns (uint256[])',
  'function totalSupply(uint256 id) view returns (uint256)',
  'function getStaticFeeParameters() view returns (uint16 baseFactor, uint16 filterPeriod, uint16 decayPeriod, uint16 reductionFactor, uint24 variableFeeControl, uint16 protocolShare, uint24 maxVolatilityAccumulator)',
  'function isApprovedForAll(address owner, address spender) view returns (bool)',
  'function approveForAll(address spender, bool approved)',
])

/**
 * The struct's binStep is a uint256 and needs a bigint, but the removals take a uint16 and so a
 * number. deltaIds are signed because bins below the active one have negative offsets. The native
 * removal names just the other token, and its minimums go token first, coin second, whatever the
 * pair's X and Y order.
 */
export const LB_ROUTER_ABI = parseAbi([
  'struct LiquidityParameters { address tokenX; address tokenY; uint256 binStep; uint256 amountX; uint256 amountY; uint256 amountXMin; uint256 amountYMin; uint256 activeIdDesired; uint256 idSlippage; int256[] deltaIds; uint256[] distributionX; uint256[] distributionY; address to; address refundTo; uint256 deadline; }',
  'function getWNATIVE() view returns (address)',
  'function addLiquidity(LiquidityParameters liquidityParameters)',
  'function addLiquidityNATIVE(LiquidityParameters liquidityParameters) payable',
  'function removeLiquidity(address tokenX, address tokenY, uint16 binStep, uint256 amountXMin, uint256 amountYMin, uint256[] ids, uint256[] amounts, address to, uint256 deadline)',
  'function removeLiquidityNATIVE(address token, uint16 binStep, uint256 amountTokenMin, uint256 amountNATIVEMin, uint256[] ids, uint256[] amounts, address to, uint256 deadline)',
])

/**
 * Errors of the pair and its share token are listed beside the router's, since they can surface
 * through a router call. Names and argument order end up in the text shown to the user.
 */
export const LB_ERRORS = parseAbi([
  'error LBRouter__SenderIsNotWNATIVE()',
  'error LBRouter__PairNotCreated(address tokenX, address tokenY, uint256 binStep)',
  'error LBRouter__WrongAmounts(uint256 amount, uint256 reserve)',
  'error LBRouter__BinReserveOverflows(uint256 id)',
  'error LBRouter__IdOverflows(int256 id)',
  'error LBRouter__LengthsMismatch()',
  'error LBRouter__WrongTokenOrder()',
  'error LBRouter__IdSlippageCaught(uint256 activeIdDesired, uint256 idSlippage, uint256 activeId)',
  'error LBRouter__AmountSlippageCaught(uint256 amountXMin, uint256 amountX, uint256 amountYMin, uint256 amountY)',
  'error LBRouter__IdDesiredOverflows(uint256 idDesired, uint256 idSlippage)',
  'error LBRouter__FailedToSendNATIVE(address recipient, uint256 amount)',
  'error LBRouter__DeadlineExceeded(uint256 deadline, uint256 currentTimestamp)',
  'error LBRouter__AmountSlippageBPTooBig(uint256 amountSlippage)',
  'error LBRouter__InsufficientAmountOut(uint256 amountOutMin, uint256 amountOut)',
  'error LBRouter__InvalidTokenPath(address wrongToken)',
  'error LBRouter__InvalidVersion(uint256 version)',
  'error LBRouter__WrongNativeLiquidityParameters(address tokenX, address tokenY, uint256 amountX, uint256 amountY, uint256 msgValue)',
  'error LBPair__ZeroBorrowAmount()',
  'error LBPair__AddressZero()',
  'error LBPair__EmptyMarketConfigs()',
  'error LBPair__InsufficientAmountIn()',
  'error LBPair__InsufficientAmountOut()',
  'error LBPair__InvalidInput()',
  'error LBPair__OutOfLiquidity()',
  'error LBPair__TokenNotSupported()',
  'error LBPair__ZeroAmount(uint24 id)',
  'error LBPair__ZeroAmountsOut(uint24 id)',
  'error LBPair__ZeroShares(uint24 id)',
  'error LBPair__MaxTotalFeeExceeded()',
  'error LBToken__AddressThisOrZero()',
  'error LBToken__InvalidLength()',
  'error LBToken__SelfApproval(address owner)',
  'error LBToken__SpenderNotApproved(address from, address spender)',
  'error LBToken__TransferExceedsBalance(address from, uint256 id, uint256 amount)',
  'error LBToken__BurnExceedsBalance(address from, uint256 id, uint256 amount)',
])
