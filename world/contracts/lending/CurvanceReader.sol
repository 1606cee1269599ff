// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {CurvanceMarket, CurvanceToken} from "./CurvanceMarket.sol";

/// Curvance's protocol reader. Fields that no wallet reads stay empty.
contract CurvanceReader {
    struct Asset {
        address _address;
        string name;
        string symbol;
        uint8 decimals;
        uint256 totalSupply;
    }

    struct StaticToken {
        address _address;
        string name;
        string symbol;
        uint8 decimals;
        Asset asset;
        uint256 collateralCap;
        uint256 debtCap;
        bool isListed;
        bool mintPaused;
        bool collateralizationPaused;
        bool borrowPaused;
        bool isBorrowable;
        uint256 collRatio;
        uint256 collReqSoft;
        uint256 collReqHard;
        uint256 liqIncBase;
        uint256 liqIncCurve;
        uint256 liqIncMin;
        uint256 liqIncMax;
        uint256 closeFactorBase;
        uint256 closeFactorCurve;
        uint256 closeFactorMin;
        uint256 closeFactorMax;
        uint256[2] adapters;
    }

    struct StaticMarket {
        address _address;
        uint256[] adapters;
        uint256 cooldownLength;
        StaticToken[] tokens;
    }

    struct DynamicToken {
        address _address;
        uint256 totalSupply;
        uint256 collateral;
        uint256 debt;
        uint256 sharePrice;
        uint256 assetPrice;
        uint256 sharePriceLower;
        uint256 assetPriceLower;
        uint256 borrowRate;
        uint256 predictedBorrowRate;
        uint256 utilizationRate;
        uint256 supplyRate;
        uint256 liquidity;
    }

    struct DynamicMarket {
        address _address;
        DynamicToken[] tokens;
    }

    struct UserToken {
        address _address;
        uint256 userAssetBalance;
        uint256 userShareBalance;
        uint256 userUnderlyingBalance;
        uint256 userCollateral;
        uint256 exchangeRate;
        uint256 userDebt;
    }

    struct UserMarket {
        address _address;
        uint256 collateral;
        uint256 maxDebt;
        uint256 debt;
        uint256 positionHealth;
        uint256 cooldown;
        bool errorCodeHit;
        UserToken[] tokens;
    }

    struct Lock {
        uint256 lockIndex;
        uint256 amount;
        uint256 unlockTime;
    }

    struct User {
        Lock[] locks;
        UserMarket[] markets;
    }

    uint256 public constant AUCTION_BUFFER = 9_990;
    CurvanceMarket[] private markets;

    function list(CurvanceMarket market) external {
        markets.push(market);
    }

    function getStaticMarketData() external view returns (StaticMarket[] memory data) {
        data = new StaticMarket[](markets.length);
        for (uint256 m; m < data.length; m++) {
            CurvanceToken[] memory tokens = markets[m].listed();
            data[m]._address = address(markets[m]);
            data[m].tokens = new StaticToken[](tokens.length);
            for (uint256 t; t < tokens.length; t++) describe(tokens[t], data[m].tokens[t]);
        }
    }

    function getDynamicMarketData() external view returns (DynamicMarket[] memory data) {
        data = new DynamicMarket[](markets.length);
        for (uint256 m; m < data.length; m++) {
            CurvanceToken[] memory tokens = markets[m].listed();
            data[m] = DynamicMarket(address(markets[m]), new DynamicToken[](tokens.length));
            for (uint256 t; t < tokens.length; t++) measure(tokens[t], data[m].tokens[t]);
        }
    }

    function getUserData(address account) external view returns (User memory data) {
        data.markets = new UserMarket[](markets.length);
        for (uint256 m; m < markets.length; m++) {
            UserMarket memory row = data.markets[m];
            row._address = address(markets[m]);
            uint256 soft;
            (row.collateral, row.maxDebt, soft, row.debt) = markets[m].statusOf(account);
            row.positionHealth = row.debt == 0 ? type(uint256).max : (soft * AUCTION_BUFFER * 1e14) / row.debt;
            row.cooldown = markets[m].heldUntil(account);
            CurvanceToken[] memory tokens = markets[m].listed();
            row.tokens = new UserToken[](tokens.length);
            for (uint256 t; t < tokens.length; t++) hold(tokens[t], account, row.tokens[t]);
        }
    }

    function describe(CurvanceToken token, StaticToken memory row) private view {
        row._address = address(token);
        row.name = token.name();
        row.symbol = token.symbol();
        row.decimals = token.decimals();
        row.asset._address = address(token.asset());
        row.asset.symbol = token.asset().symbol();
        row.asset.decimals = token.asset().decimals();
        row.isListed = true;
        row.collRatio = token.collRatio();
        row.collReqSoft = token.collReqSoft();
        row.collateralCap = type(uint128).max;
        row.isBorrowable = token.yearlyRate() > 0;
        row.debtCap = row.isBorrowable ? type(uint128).max : 0;
    }

    function measure(CurvanceToken token, DynamicToken memory row) private view {
        uint256 one = 10 ** token.decimals();
        row._address = address(token);
        row.totalSupply = token.totalSupply();
        row.assetPrice = token.usdOf(one);
        row.sharePrice = token.usdOf(token.convertToAssets(one));
        row.borrowRate = token.yearlyRate() / 365 days;
        row.supplyRate = token.supplyRate() / 365 days;
        row.liquidity = token.cash();
    }

    function hold(CurvanceToken token, address account, UserToken memory row) private view {
        row._address = address(token);
        row.userShareBalance = token.balanceOf(account);
        row.userAssetBalance = token.convertToAssets(row.userShareBalance);
        row.userUnderlyingBalance = token.asset().balanceOf(account);
        row.userCollateral = token.collateralPosted(account);
        row.userDebt = token.debtOf(account);
    }
}
