// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {NadFunCurve} from "./NadFunCurve.sol";

/// The terms of a launch. The same code stands at the pair factory's address, where it finds graduated tokens' pools.
contract NadFunManager {
    struct Config {
        uint8 decimals;
        uint256 virtualReserve;
        uint256 virtualTokenReserve;
        uint256 minTokenReserve;
        uint256 deployFee;
        uint256 graduateFee;
        uint16 curveProtocolFeeRate;
        uint16 dexProtocolFeeRate;
        uint256 settlementThreshold;
        bool active;
    }

    NadFunCurve private immutable curve;
    bool private paused;

    constructor(NadFunCurve curve_) {
        curve = curve_;
    }

    function setPaused(bool paused_) external {
        paused = paused_;
    }

    function getConfig(address quoteToken) external view returns (Config memory config) {
        if (quoteToken != curve.pools().WETH()) return config;
        config.decimals = 18;
        config.virtualReserve = curve.QUOTE_RESERVE();
        config.virtualTokenReserve = curve.SUPPLY();
        config.minTokenReserve = curve.MIN_TOKEN_RESERVE();
        config.deployFee = 10 ether;
        config.curveProtocolFeeRate = curve.FEE_BPS();
        config.dexProtocolFeeRate = 30;
        config.active = !paused;
    }

    function getPair(address a, address b) external view returns (address) {
        address wrapped = curve.pools().WETH();
        return a == wrapped || b == wrapped ? curve.getCurve(a == wrapped ? b : a).pair : address(0);
    }
}
