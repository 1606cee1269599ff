// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {PoolRouter} from "./GliskMarket.sol";

/// The MON that it takes to obtain an amount of a token.
contract GliskQuoter {
    PoolRouter private immutable pool;

    constructor(PoolRouter pool_) {
        pool = pool_;
    }

    function getAmountIn(address token, uint256 amount) external view returns (uint256) {
        address[] memory path = new address[](2);
        (path[0], path[1]) = (pool.WETH(), token);
        return pool.getAmountsIn(amount, path)[0];
    }
}
