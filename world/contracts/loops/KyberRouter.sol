// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {PriceBoard} from "../lending/PriceBoard.sol";

/// Trades at the oracle's price less a margin, and mints what it pays.
contract KyberRouter {
    PriceBoard private immutable board;
    uint256 public marginBps = 5;

    constructor(PriceBoard board_) {
        board = board_;
    }

    function setMargin(uint256 bps) external {
        marginBps = bps;
    }

    function quote(address tokenIn, uint256 amountIn, address tokenOut) public view returns (uint256) {
        return (board.getQuote(amountIn, tokenIn, tokenOut) * (10_000 - marginBps)) / 10_000;
    }

    function swap(address tokenIn, uint256 amountIn, address tokenOut, uint256 minOut, address recipient, uint256 deadline) external {
        require(block.timestamp <= deadline, "Expired");
        uint256 amountOut = quote(tokenIn, amountIn, tokenOut);
        require(amountOut >= minOut, "Return amount is not enough");
        Token(tokenIn).transferFrom(msg.sender, address(this), amountIn);
        Token(tokenOut).mint(recipient, amountOut);
    }
}
