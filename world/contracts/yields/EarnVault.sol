// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {GrowingVault} from "./GrowingVault.sol";

/// A vault of USDC, which mints the interest that it owes.
contract EarnVault is GrowingVault {
    Token public immutable asset;

    event Withdraw(address indexed sender, address indexed receiver, address indexed owner, uint256 assets, uint256 shares);

    constructor(bytes32 name_, Token asset_, uint256 yearlyBps_) GrowingVault(name_, "vUSDC", 6, yearlyBps_) {
        asset = asset_;
    }

    function deposit(uint256 assets, address receiver) external returns (uint256) {
        asset.transferFrom(msg.sender, address(this), assets);
        return issue(assets, receiver);
    }

    function redeem(uint256 shares, address receiver, address owner) external returns (uint256 assets) {
        assets = retire(shares, owner);
        uint256 held = asset.balanceOf(address(this));
        if (assets > held) asset.mint(address(this), assets - held);
        asset.transfer(receiver, assets);
        emit Withdraw(msg.sender, receiver, owner, assets, shares);
    }
}
