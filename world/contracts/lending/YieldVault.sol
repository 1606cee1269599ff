// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {Shares} from "./Shares.sol";

/// An ERC-4626 vault, such as Morpho's curators run.
contract YieldVault is Shares {
    error NotEnoughLiquidity();

    constructor(Token asset_, bytes32 symbol_, uint256 rate) Shares(asset_, symbol_, rate) {}

    function maxWithdraw(address owner) public view returns (uint256) {
        uint256 worth = convertToAssets(balanceOf[owner]);
        return worth < cash ? worth : cash;
    }

    function deposit(uint256 assets, address receiver) external returns (uint256) {
        return enter(msg.sender, receiver, assets);
    }

    function withdraw(uint256 assets, address receiver, address owner) external returns (uint256 shares) {
        shares = previewWithdraw(assets);
        payOut(owner, receiver, shares, assets);
    }

    function redeem(uint256 shares, address receiver, address owner) external returns (uint256 assets) {
        assets = previewRedeem(shares);
        payOut(owner, receiver, shares, assets);
    }

    function payOut(address owner, address receiver, uint256 shares, uint256 assets) private {
        if (owner != msg.sender) allowance[owner][msg.sender] -= shares;
        if (assets > cash) revert NotEnoughLiquidity();
        leave(owner, receiver, shares, assets);
    }
}
