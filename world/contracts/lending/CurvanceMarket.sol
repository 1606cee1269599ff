// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {CurvanceToken} from "./CurvanceToken.sol";

/// The manager of one isolated Curvance market: what an account may owe, and its hold after a borrow or a post.
contract CurvanceMarket {
    error MarketManager__InsufficientCollateral();
    error MarketManager__MinimumHoldPeriod();

    mapping(address => uint256) public heldUntil;
    CurvanceToken[] private tokens;

    function list(CurvanceToken token) external {
        tokens.push(token);
    }

    function listed() external view returns (CurvanceToken[] memory) {
        return tokens;
    }

    function hold(address account) external {
        heldUntil[account] = block.timestamp + 20 minutes;
    }

    function checkFree(address account) external view {
        if (block.timestamp < heldUntil[account]) revert MarketManager__MinimumHoldPeriod();
    }

    function checkCovered(address account) external view {
        (, uint256 maxDebt, , uint256 debt) = statusOf(account);
        if (debt > maxDebt) revert MarketManager__InsufficientCollateral();
    }

    /// In dollars with 18 decimals. `soft` is the debt at which liquidation begins.
    function statusOf(address account) public view returns (uint256 collateral, uint256 maxDebt, uint256 soft, uint256 debt) {
        for (uint256 i; i < tokens.length; i++) {
            CurvanceToken token = tokens[i];
            uint256 worth = token.usdOf(token.convertToAssets(token.collateralPosted(account)));
            collateral += worth;
            maxDebt += (worth * token.collRatio()) / 1e4;
            soft += (worth * 1e4) / token.collReqSoft();
            debt += token.usdOf(token.debtOf(account));
        }
    }
}
