// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// A bonding curve that every token shares: 40 % of what it sells is sold.
contract Launchpad {
    struct Curve {
        address token;
        address creator;
        address quoteToken;
        uint256 virtualQuoteReserve;
        uint256 virtualTokenReserve;
        uint256 k;
        uint256 minTokenReserve;
        uint256 initialQuoteReserve;
        uint256 initialTokenReserve;
        uint64 createdAt;
        bool graduated;
        uint16 creatorFeeRate;
        uint8 version;
        uint8 dexType;
        address pair;
    }

    function getCurve(address token) external pure returns (Curve memory curve) {
        curve.token = token;
        curve.quoteToken = 0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A;
        curve.virtualTokenReserve = 760_000_000 ether;
        curve.minTokenReserve = 400_000_000 ether;
        curve.initialTokenReserve = 1_000_000_000 ether;
        curve.version = 2;
    }

    /// What has to be paid for that many tokens.
    function getAmountIn(address, uint256 amountOut, bool) external pure returns (uint256) {
        return amountOut / 2_000;
    }
}
