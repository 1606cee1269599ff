// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";

/// The oracle of every lending market here. The world writes `getAssetPrice` straight into storage.
contract PriceBoard {
    address private constant USD = address(840);

    /// Dollars for one whole token, with 8 decimals: what Aave asks of a fallback oracle.
    mapping(address => uint256) public getAssetPrice;

    /// Euler's oracle interface (ERC-7726). Dollars have 18 decimals.
    function getQuote(uint256 inAmount, address base, address quote) public view returns (uint256) {
        (uint256 basePrice, uint256 baseUnit) = priceOf(base);
        (uint256 quotePrice, uint256 quoteUnit) = priceOf(quote);
        return (inAmount * basePrice * quoteUnit) / (quotePrice * baseUnit);
    }

    function priceOf(address token) private view returns (uint256 price, uint256 unit) {
        if (token == USD) return (1e8, 1e18);
        require(getAssetPrice[token] > 0, "no price");
        return (getAssetPrice[token], 10 ** Token(token).decimals());
    }
}
