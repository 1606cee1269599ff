// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {NadFunCurve} from "./NadFunCurve.sol";

/// What the routers of both versions share. Each trades only the tokens of its own version.
abstract contract Trading {
    struct BuyParams {
        uint256 amountOutMin;
        address token;
        address to;
        uint256 deadline;
    }

    struct SellParams {
        uint256 amountIn;
        uint256 amountOutMin;
        address token;
        address to;
        uint256 deadline;
    }

    NadFunCurve internal immutable curve;
    uint8 private immutable version;

    error DeadlineExpired();
    error InsufficientAmountOut();
    error UnknownToken();

    constructor(NadFunCurve curve_, uint8 version_) {
        curve = curve_;
        version = version_;
    }

    function checkedBuy(BuyParams calldata params) internal returns (uint256 amountOut) {
        check(params.token, params.deadline);
        amountOut = curve.buy{value: msg.value}(params.token, params.to);
        require(amountOut >= params.amountOutMin, InsufficientAmountOut());
    }

    function checkedSell(SellParams calldata params) internal returns (uint256 amountOut) {
        check(params.token, params.deadline);
        Token(params.token).transferFrom(msg.sender, address(curve), params.amountIn);
        amountOut = curve.sell(params.token, params.amountIn, params.to);
        require(amountOut >= params.amountOutMin, InsufficientAmountOut());
    }

    function check(address token, uint256 deadline) internal view {
        require(block.timestamp <= deadline, DeadlineExpired());
        require(curve.getCurve(token).version == version, UnknownToken());
    }
}
