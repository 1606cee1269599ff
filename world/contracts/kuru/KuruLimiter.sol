// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

contract KuruPriceSource {
    uint256 public priceUsd18;
    uint256 public observedAt;

    function observe(uint256 price) external {
        (priceUsd18, observedAt) = (price, block.timestamp);
    }
}

/// The withdrawal capacity that all accounts share, in dollars with 36 decimals. Anyone may set it and the prices.
contract KuruLimiter {
    uint256 private constant DRIP_PER_HOUR = 8_300e36;
    uint256 private constant FULL = 200_000e36;

    mapping(address => KuruPriceSource) public priceSource;
    mapping(address => uint8) private decimalsOf;
    uint256 private left = FULL;
    uint256 private since = block.timestamp;

    error WithdrawalLimitExceeded();

    function setPrice(address token, uint8 decimals, uint256 priceUsd18) external {
        if (address(priceSource[token]) == address(0)) priceSource[token] = new KuruPriceSource();
        priceSource[token].observe(priceUsd18);
        decimalsOf[token] = decimals;
    }

    function setCapacity(uint256 usd36) public {
        (left, since) = (usd36, block.timestamp);
    }

    function getCapacityState() public view returns (uint256 depositCredit, uint256 dripCredit, uint256 available) {
        available = left + ((block.timestamp - since) * DRIP_PER_HOUR) / 1 hours;
        if (available > FULL) available = FULL;
        return (0, available, available);
    }

    function previewWithdrawal(address token, uint256 amount) public view returns (uint256 required, uint256 available, bool) {
        required = amount * priceSource[token].priceUsd18() * 10 ** (18 - decimalsOf[token]);
        (, , available) = getCapacityState();
        return (required, available, required <= available);
    }

    function consume(address token, uint256 amount) external {
        (uint256 required, uint256 available, bool within) = previewWithdrawal(token, amount);
        require(within, WithdrawalLimitExceeded());
        setCapacity(available - required);
    }
}
