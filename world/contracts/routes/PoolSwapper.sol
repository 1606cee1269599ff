// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {WrappedCoin} from "../WrappedCoin.sol";
import {Payments} from "./Payments.sol";

interface UniswapV2Router {
    function WETH() external view returns (address payable);
    function getAmountsOut(uint256 amountIn, address[] calldata path) external view returns (uint256[] memory);
    function swapExactTokensForTokens(uint256 amountIn, uint256 minOut, address[] calldata path, address to, uint256 deadline) external returns (uint256[] memory);
}

/// Trades what the contract holds through Uniswap v2. The zero address is the coin.
abstract contract PoolSwapper {
    UniswapV2Router internal immutable pools;
    WrappedCoin internal immutable wrapped;

    constructor(UniswapV2Router pools_) {
        pools = pools_;
        wrapped = WrappedCoin(pools_.WETH());
    }

    receive() external payable {}

    /// A path of one token only wraps or unwraps.
    function trade(address tokenIn, address tokenOut, address[] memory path, uint256 amount) internal returns (uint256) {
        if (tokenIn == address(0)) wrapped.deposit{value: amount}();
        if (path.length > 1) {
            Payments.approve(path[0], address(pools), amount);
            amount = pools.swapExactTokensForTokens(amount, 0, path, address(this), block.timestamp)[path.length - 1];
        }
        if (tokenOut == address(0)) wrapped.withdraw(amount);
        return amount;
    }
}
