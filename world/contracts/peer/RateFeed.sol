// SPDX-License-Identifier: MIT
pragma solidity ^0.8.24;

/// A Chainlink feed of one steady price with eight decimals; also the feed registry's form of it, for any pair.
contract RateFeed {
    int256 private immutable price;

    constructor(int256 price_) {
        price = price_;
    }

    function latestRoundData() public view returns (uint80, int256, uint256, uint256, uint80) {
        return (1, price, block.timestamp - 600, block.timestamp - 600, 1);
    }

    function latestRoundData(address, address) external view returns (uint80, int256, uint256, uint256, uint80) {
        return latestRoundData();
    }

    function decimals(address, address) external pure returns (uint8) {
        return 8;
    }
}
