import { parseAbi } from 'viem'

export const SHMON_EXIT_ABI = parseAbi([
  'function previewRedeemDetailed(uint256 shares) view returns (uint256 grossAssets, uint256 feeAssets, uint256 netAssets)',
  'function previewUnstake(uint256 shares) view returns (uint256 assets)',
  'function getCurrentUnstakeFeeRateRay() view returns (uint256)',
  'function getAtomicPoolUtilization() view returns (uint256 utilized, uint256 allocated, uint256 available, uint256 utilizationWad)',
  'function redeem(uint256 shares, address receiver, address owner) returns (uint256 assets)',
  'function requestUnstake(uint256 shares) returns (uint64 completionEpoch)',
  'function completeUnstake()',
  'function getUnstakeRequest(address account) view returns (uint128 amountMon, uint64 completionEpoch)',
])

export const APRMON_EXIT_ABI = parseAbi([
  'struct Request { uint256 id; bool claimed; bool claimable; uint256 shares; uint256 assets; uint256 timestamp; uint64 unlockEpoch; }',
  'function requestRedeem(uint256 shares, address controller, address owner) returns (uint256 requestId)',
  'function redeem(uint256[] requestIDs, address receiver)',
  'function getUserRequestDataCount(address user) view returns (uint256)',
  'function getUserRequestData(address user, uint256 startIndex, uint256 pageSize) view returns (Request[])',
])

export const GMON_EXIT_ABI = parseAbi([
  'function requestRedeem(uint256 shares, address controller, address owner) returns (uint256 requestId)',
  'function ownerRequestId(address owner) view returns (uint256)',
  'function pendingRedeemRequest(uint256 requestId, address controller) view returns (uint256 pendingShares)',
  'function claimableRedeemRequest(uint256 requestId, address controller) view returns (uint256 claimableShares)',
  'function redeemMON(uint256 shares, address receiver, address controller) returns (uint256 assets)',
  'function redeem(uint256 shares, address receiver, address controller) returns (uint256 assets)',
  'function withdrawalFee() view returns (uint256)',
  'function BASE_BPS() view returns (uint256)',
])

/** gMON's getter of a request, by id and owner. Its name and the layout of its answer are not published. */
export const GMON_REQUEST_SELECTOR = '0xb82f91ab'
