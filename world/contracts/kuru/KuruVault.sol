// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";

/// A market's vault on Kuru's earlier protocol, as far as deposits and shares go: it doesn't quote. A deposit is valued
/// at the ratio of the first one. The zero address is the coin.
contract KuruVault {
    address private immutable base;
    address private immutable quote;
    uint256 private baseHeld;
    uint256 private quoteHeld;
    uint256 private firstBase;
    uint256 private firstQuote;

    uint256 public totalSupply;
    mapping(address => uint256) public balanceOf;

    error NativeAssetMismatch();
    error Unauthorized();

    constructor(address base_, address quote_) {
        (base, quote) = (base_, quote_);
    }

    function totalAssets() external view returns (uint256, uint256) {
        return (baseHeld, quoteHeld);
    }

    function deposit(uint256 amount1, uint256 amount2, address receiver) external payable returns (uint256 shares) {
        require(msg.value == (base == address(0) ? amount1 : 0), NativeAssetMismatch());
        if (base != address(0)) Token(base).transferFrom(msg.sender, address(this), amount1);
        Token(quote).transferFrom(msg.sender, address(this), amount2);
        if (totalSupply == 0) (firstBase, firstQuote) = (amount1, amount2);
        shares = (amount1 * firstQuote) / firstBase + amount2;
        baseHeld += amount1;
        quoteHeld += amount2;
        totalSupply += shares;
        balanceOf[receiver] += shares;
    }

    function withdraw(uint256 shares, address receiver, address owner) external returns (uint256 amount1, uint256 amount2) {
        require(msg.sender == owner, Unauthorized());
        (amount1, amount2) = ((baseHeld * shares) / totalSupply, (quoteHeld * shares) / totalSupply);
        balanceOf[owner] -= shares;
        totalSupply -= shares;
        baseHeld -= amount1;
        quoteHeld -= amount2;
        Token(quote).transfer(receiver, amount2);
        bool paid;
        if (base == address(0)) (paid, ) = receiver.call{value: amount1}("");
        else paid = Token(base).transfer(receiver, amount1);
        require(paid, NativeAssetMismatch());
    }
}
