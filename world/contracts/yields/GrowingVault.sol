// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";

/// The share arithmetic of an ERC-4626 vault whose share price starts at 1 and rises evenly with time.
abstract contract GrowingVault is Token {
    uint256 private immutable yearlyBps;
    // Not immutable: `place` runs a constructor twice, at different times.
    uint256 internal openedAt = block.timestamp;

    event Deposit(address indexed sender, address indexed owner, uint256 assets, uint256 shares);

    constructor(bytes32 name_, bytes32 symbol_, uint8 decimals_, uint256 yearlyBps_) Token(name_, symbol_, "1", decimals_) {
        yearlyBps = yearlyBps_;
    }

    function convertToAssets(uint256 shares) public view returns (uint256) {
        return (shares * rate()) / 1e18;
    }

    function previewDeposit(uint256 assets) public view returns (uint256) {
        return (assets * 1e18) / rate();
    }

    function totalAssets() external view returns (uint256) {
        return convertToAssets(totalSupply);
    }

    function maxRedeem(address owner) external view returns (uint256) {
        return balanceOf[owner];
    }

    function issue(uint256 assets, address receiver) internal returns (uint256 shares) {
        shares = previewDeposit(assets);
        mint(receiver, shares);
        emit Deposit(msg.sender, receiver, assets, shares);
    }

    /// Burns the caller's own shares, and says what they were worth.
    function retire(uint256 shares, address owner) internal returns (uint256) {
        require(owner == msg.sender, "not the owner");
        burn(owner, shares);
        return convertToAssets(shares);
    }

    function rate() private view returns (uint256) {
        return 1e18 + (1e14 * yearlyBps * (block.timestamp - openedAt)) / 365 days;
    }
}
