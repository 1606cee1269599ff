// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {NadFunCurve} from "./NadFunCurve.sol";
import {Trading} from "./Trading.sol";

/// The first version's lens and both of its routers: the same code stands at all three addresses.
contract NadFunV1 is Trading {
    address private immutable curveRouter;
    address private immutable dexRouter;

    constructor(NadFunCurve curve_, address curveRouter_, address dexRouter_) Trading(curve_, 1) {
        curveRouter = curveRouter_;
        dexRouter = dexRouter_;
    }

    function getAmountOut(address token, uint256 amountIn, bool isBuy) external view returns (address, uint256) {
        return (routerOf(token), curve.getAmountOut(token, amountIn, isBuy));
    }

    /// In hundredths of a percent.
    function getProgress(address token) external view returns (uint256) {
        NadFunCurve.Curve memory state = curve.getCurve(token);
        uint256 sold = state.initialTokenReserve - state.virtualTokenReserve;
        return (sold * 10_000) / (state.initialTokenReserve - state.minTokenReserve);
    }

    function availableBuyTokens(address token) external view returns (uint256 tokens, uint256 mon) {
        NadFunCurve.Curve memory state = curve.getCurve(token);
        tokens = state.virtualTokenReserve - state.minTokenReserve;
        mon = tokens == 0 ? 0 : curve.costOf(token, tokens);
    }

    function buy(BuyParams calldata params) external payable {
        require(routerOf(params.token) == address(this), UnknownToken());
        checkedBuy(params);
    }

    function sell(SellParams calldata params) external {
        require(routerOf(params.token) == address(this), UnknownToken());
        checkedSell(params);
    }

    function routerOf(address token) private view returns (address) {
        return curve.getCurve(token).graduated ? dexRouter : curveRouter;
    }
}
