import { parseAbi } from 'viem'

export const CURVANCE_READER_ABI = parseAbi([
  'struct Asset { address _address; string name; string symbol; uint8 decimals; uint256 totalSupply; }',
  'struct StaticToken { address _address; string name; string symbol; uint8 decimals; Asset asset; uint256 collateralCap; uint256 debtCap; bool isListed; bool mintPaused; bool collateralizationPaused; bool borrowPaused; bool isBorrowable; uint256 collRatio; uint256 collReqSoft; uint256 collReqHard; uint256 liqIncBase; uint256 liqIncCurve; uint256 liqIncMin; uint256 liqIncMax; uint256 closeFactorBase; uint256 closeFactorCurve; uint256 closeFactorMin; uint256 closeFactorMax; uint256[2] adapters; }',
  'struct StaticMarket { address _address; uint256[] adapters; uint256 cooldownLength; StaticToken[] tokens; }',
  'struct DynamicToken { address _address; uint256 totalSupply; uint256 collateral; uint256 debt; uint256 sharePrice; uint256 assetPrice; uint256 sharePriceLower; uint256 assetPriceLower; uint256 borrowRate; uint256 predictedBorrowRate; uint256 utilizationRate; uint256 supplyRate; uint256 liquidity; }',
  'struct DynamicMarket { address _address; DynamicToken[] tokens; }',
  'struct UserToken { address _address; uint256 userAssetBalance; uint256 userShareBalance; uint256 userUnderlyingBalance; uint256 userCollateral; uint256 exchangeRate; uint256 userDebt; }',
  'struct UserMarket { address _address; uint256 collateral; uint256 maxDebt; uint256 debt; uint256 positionHealth; uint256 cooldown; bool errorCodeHit; UserToken[] tokens; }',
  'struct Lock { uint256 lockIndex; uint256 amount; uint256 unlockTime; }',
  'struct User { Lock[] locks; UserMarket[] markets; }',
  'function AUCTION_BUFFER() view returns (uint256)',
  'function getStaticMarketData() view returns (StaticMarket[] data)',
  'function getDynamicMarketData() view returns (DynamicMarket[] data)',
  'function getUserData(address account) view returns (User data)',
])

export const CURVANCE_TOKEN_ABI = parseAbi([
  'function deposit(uint256 assets, address receiver) returns (uint256)',
  'function depositAsCollateral(uint256 assets, address receiver) returns (uint256)',
  'function withdraw(uint256 assets, address receiver, address owner) returns (uint256)',
  'function redeem(uint256 shares, address receiver, address owner) returns (uint256)',
  'function withdrawCollateral(uint256 assets, address receiver, address owner) returns (uint256)',
  'function redeemCollateral(uint256 shares, address receiver, address owner) returns (uint256)',
  'function postCollateral(uint256 shares)',
  'function borrow(uint256 assets, address receiver)',
  'function repay(uint256 assets)',
  'function debtBalance(address account) view returns (uint256)',
])
