// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {GrowingVault} from "../yields/GrowingVault.sol";

/// Curve's pool of WMON and its staking tokens. It trades near their redemption rates and mints what it pays.
contract CurvePool {
    uint256 private constant FEE_BPS = 4;
    /// Each multiple of this size costs one more basis point.
    uint256 private constant DEPTH = 20_000 ether;

    address[4] public coins;
    /// How far below their redemption rate the staking tokens trade.
    uint256 public discountBps = 10;

    constructor(address[4] memory coins_) {
        coins = coins_;
    }

    function setDiscount(uint256 bps) external {
        discountBps = bps;
    }

    function get_dy(int128 i, int128 j, uint256 dx) public view returns (uint256) {
        return (((dx * price(i)) / price(j)) * (10_000 - FEE_BPS - dx / DEPTH)) / 10_000;
    }

    function exchange(int128 i, int128 j, uint256 dx, uint256 minDy) external returns (uint256 dy) {
        dy = get_dy(i, j, dx);
        require(dy >= minDy, "Exchange resulted in fewer coins than expected");
        Token(coins[uint128(i)]).transferFrom(msg.sender, address(this), dx);
        Token(coins[uint128(j)]).mint(msg.sender, dy);
    }

    function price(int128 coin) private view returns (uint256) {
        if (coin == 0) return 1e18;
        return (GrowingVault(coins[uint128(coin)]).convertToAssets(1e18) * (10_000 - discountBps)) / 10_000;
    }
}
