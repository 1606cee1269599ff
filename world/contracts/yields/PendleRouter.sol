// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";

/// Trades at set prices and mints what it pays. As with Pendle's own router, a swap takes the receiver first and
/// returns the amount out first; its other arguments are simpler.
contract PendleRouter {
    /// Dollars for one base unit, times 1e36. The zero address is MON.
    mapping(address => uint256) private priceOf;

    function setPrice(address token, uint256 price) external {
        priceOf[token] = price;
    }

    function quote(address tokenIn, uint256 amountIn, address tokenOut) public view returns (uint256) {
        return (amountIn * priceOf[tokenIn]) / priceOf[tokenOut];
    }

    function swap(address receiver, address tokenIn, uint256 amountIn, Token tokenOut, uint256 minOut)
        external
        payable
        returns (uint256 amountOut, uint256 netSyFee)
    {
        if (tokenIn == address(0)) require(msg.value == amountIn, "eth mismatch");
        else Token(tokenIn).transferFrom(msg.sender, address(this), amountIn);
        amountOut = quote(tokenIn, amountIn, address(tokenOut));
        require(amountOut >= minOut, "Slippage: INSUFFICIENT_OUT");
        tokenOut.mint(receiver, amountOut);
        netSyFee = 0;
    }
}
