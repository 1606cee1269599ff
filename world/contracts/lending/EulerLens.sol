// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {EulerVault} from "./EulerVault.sol";

/// Euler's vault lens. Fields that no wallet reads stay empty.
contract EulerLens {
    struct Rates {
        uint256 cash;
        uint256 borrows;
        uint256 borrowSPY;
        uint256 borrowAPY;
        uint256 supplyAPY;
    }

    struct RateModel {
        address interestRateModel;
        uint8 interestRateModelType;
        bytes interestRateModelParams;
    }

    struct RateInfo {
        bool queryFailure;
        bytes queryFailureReason;
        address vault;
        address interestRateModel;
        Rates[] interestRateInfo;
        RateModel interestRateModelInfo;
    }

    struct Ltv {
        address collateral;
        uint256 borrowLTV;
        uint256 liquidationLTV;
        uint256 initialLiquidationLTV;
        uint256 targetTimestamp;
        uint256 rampDuration;
    }

    struct Price {
        bool queryFailure;
        bytes queryFailureReason;
        uint256 timestamp;
        address oracle;
        address asset;
        address unitOfAccount;
        uint256 amountIn;
        uint256 amountOutMid;
        uint256 amountOutBid;
        uint256 amountOutAsk;
    }

    struct Oracle {
        address oracle;
        string name;
        bytes oracleInfo;
    }

    struct VaultInfo {
        uint256 timestamp;
        address vault;
        string vaultName;
        string vaultSymbol;
        uint256 vaultDecimals;
        address asset;
        string assetName;
        string assetSymbol;
        uint256 assetDecimals;
        address unitOfAccount;
        string unitOfAccountName;
        string unitOfAccountSymbol;
        uint256 unitOfAccountDecimals;
        uint256 totalShares;
        uint256 totalCash;
        uint256 totalBorrowed;
        uint256 totalAssets;
        uint256 accumulatedFeesShares;
        uint256 accumulatedFeesAssets;
        address governorFeeReceiver;
        address protocolFeeReceiver;
        uint256 protocolFeeShare;
        uint256 interestFee;
        uint256 hookedOperations;
        uint256 configFlags;
        uint256 supplyCap;
        uint256 borrowCap;
        uint256 maxLiquidationDiscount;
        uint256 liquidationCoolOffTime;
        address dToken;
        address oracle;
        address interestRateModel;
        address hookTarget;
        address evc;
        address protocolConfig;
        address balanceTracker;
        address permit2;
        address creator;
        address governorAdmin;
        RateInfo irmInfo;
        Ltv[] collateralLTVInfo;
        Price liabilityPriceInfo;
        Price[] collateralPriceInfo;
        Oracle oracleInfo;
        Price backupAssetPriceInfo;
        Oracle backupAssetOracleInfo;
    }

    function getVaultInfoFull(EulerVault vault) external view returns (VaultInfo memory info) {
        info.vault = address(vault);
        info.vaultName = vault.name();
        info.vaultSymbol = vault.symbol();
        info.asset = address(vault.asset());
        info.assetSymbol = vault.asset().symbol();
        info.assetDecimals = vault.asset().decimals();
        info.unitOfAccount = vault.unitOfAccount();
        info.unitOfAccountDecimals = 18;
        info.totalCash = vault.cash();
        info.totalBorrowed = vault.totalBorrows();
        info.totalAssets = vault.totalAssets();
        info.supplyCap = type(uint256).max;
        info.borrowCap = type(uint256).max;
        info.governorAdmin = vault.governorAdmin();

        info.irmInfo.interestRateInfo = new Rates[](1);
        info.irmInfo.interestRateInfo[0].borrowAPY = vault.yearlyRate() * 1e9;
        info.irmInfo.interestRateInfo[0].supplyAPY = vault.supplyRate() * 1e9;

        address[] memory collaterals = vault.LTVList();
        info.collateralLTVInfo = new Ltv[](collaterals.length);
        for (uint256 i; i < collaterals.length; i++) {
            info.collateralLTVInfo[i].collateral = collaterals[i];
            info.collateralLTVInfo[i].borrowLTV = vault.LTVBorrow(collaterals[i]);
            info.collateralLTVInfo[i].liquidationLTV = vault.LTVLiquidation(collaterals[i]);
        }

        Price memory price = info.liabilityPriceInfo;
        price.amountIn = 10 ** info.assetDecimals;
        try vault.oracle().getQuote(price.amountIn, info.asset, info.unitOfAccount) returns (uint256 value) {
            price.amountOutMid = value;
        } catch {
            price.queryFailure = true;
        }
    }
}
