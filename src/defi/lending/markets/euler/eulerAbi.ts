import { parseAbi } from 'viem'

export const EULER_VAULT_ABI = parseAbi([
  'function asset() view returns (address)',
  'function name() view returns (string)',
  'function symbol() view returns (string)',
  'function unitOfAccount() view returns (address)',
  'function totalAssets() view returns (uint256)',
  'function totalBorrows() view returns (uint256)',
  'function cash() view returns (uint256)',
  'function governorAdmin() view returns (address)',
  'function LTVList() view returns (address[])',
  'function LTVBorrow(address collateral) view returns (uint16)',
  'function LTVLiquidation(address collateral) view returns (uint16)',
  'function convertToAssets(uint256 shares) view returns (uint256)',
  'function debtOf(address account) view returns (uint256)',
  'function accountLiquidity(address account, bool liquidation) view returns (uint256 collateralValue, uint256 liabilityValue)',
  'function borrow(uint256 amount, address receiver) returns (uint256)',
  'function repay(uint256 amount, address receiver) returns (uint256)',
  'function disableController()',
])

export const EVC_ABI = parseAbi([
  'struct BatchItem { address targetContract; address onBehalfOfAccount; uint256 value; bytes data; }',
  'function enableCollateral(address account, address vault) payable',
  'function disableCollateral(address account, address vault) payable',
  'function enableController(address account, address vault) payable',
  'function batch(BatchItem[] items) payable',
  'function getCollaterals(address account) view returns (address[])',
  'function getControllers(address account) view returns (address[])',
])

export const EULER_FACTORY_ABI = parseAbi(['function isProxy(address proxy) view returns (bool)'])

export const EULER_LENS_ABI = parseAbi([
  'struct Rates { uint256 cash; uint256 borrows; uint256 borrowSPY; uint256 borrowAPY; uint256 supplyAPY; }',
  'struct RateModel { address interestRateModel; uint8 interestRateModelType; bytes interestRateModelParams; }',
  'struct RateInfo { bool queryFailure; bytes queryFailureReason; address vault; address interestRateModel; Rates[] interestRateInfo; RateModel interestRateModelInfo; }',
  'struct Ltv { address collateral; uint256 borrowLTV; uint256 liquidationLTV; uint256 initialLiquidationLTV; uint256 targetTimestamp; uint256 rampDuration; }',
  'struct Price { bool queryFailure; bytes queryFailureReason; uint256 timestamp; address oracle; address asset; address unitOfAccount; uint256 amountIn; uint256 amountOutMid; uint256 amountOutBid; uint256 amountOutAsk; }',
  'struct Oracle { address oracle; string name; bytes oracleInfo; }',
  'struct VaultInfo { uint256 timestamp; address vault; string vaultName; string vaultSymbol; uint256 vaultDecimals; address asset; string assetName; string assetSymbol; uint256 assetDecimals; address unitOfAccount; string unitOfAccountName; string unitOfAccountSymbol; uint256 unitOfAccountDecimals; uint256 totalShares; uint256 totalCash; uint256 totalBorrowed; uint256 totalAssets; uint256 accumulatedFeesShares; uint256 accumulatedFeesAssets; address governorFeeReceiver; address protocolFeeReceiver; uint256 protocolFeeShare; uint256 interestFee; uint256 hookedOperations; uint256 configFlags; uint256 supplyCap; uint256 borrowCap; uint256 maxLiquidationDiscount; uint256 liquidationCoolOffTime; address dToken; address oracle; address interestRateModel; address hookTarget; address evc; address protocolConfig; address balanceTracker; address permit2; address creator; address governorAdmin; RateInfo irmInfo; Ltv[] collateralLTVInfo; Price liabilityPriceInfo; Price[] collateralPriceInfo; Oracle oracleInfo; Price backupAssetPriceInfo; Oracle backupAssetOracleInfo; }',
  'function getVaultInfoFull(address vault) view returns (VaultInfo)',
])
