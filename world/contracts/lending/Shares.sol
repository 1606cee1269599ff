// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";

/// The accounting of an ERC-4626 vault that lends out its asset. Interest is simple, at a fixed yearly rate.
abstract contract Shares is Token {
    Token public immutable asset;
    /// For one year, with 18 decimals.
    uint256 public immutable yearlyRate;
    uint256 private immutable openedAt;

    uint256 public cash;
    uint256 private scaledBorrows;
    mapping(address => uint256) private scaledDebt;

    constructor(Token asset_, bytes32 symbol_, uint256 yearlyRate_) Token(symbol_, symbol_, "1", asset_.decimals()) {
        asset = asset_;
        yearlyRate = yearlyRate_;
        openedAt = block.timestamp;
    }

    function totalBorrows() public view returns (uint256) {
        return (scaledBorrows * index()) / 1e36;
    }

    function totalAssets() public view returns (uint256) {
        return cash + totalBorrows();
    }

    function debtOf(address account) public view returns (uint256) {
        return (scaledDebt[account] * index() + 1e36 - 1) / 1e36;
    }

    /// What lenders earn in a year, with 18 decimals.
    function supplyRate() public view returns (uint256) {
        return (yearlyRate * totalBorrows()) / (totalAssets() + 1);
    }

    function convertToAssets(uint256 shares) public view returns (uint256) {
        return (shares * (totalAssets() + 1)) / (totalSupply + 1);
    }

    function previewRedeem(uint256 shares) public view returns (uint256) {
        return convertToAssets(shares);
    }

    function previewDeposit(uint256 assets) public view returns (uint256) {
        return (assets * (totalSupply + 1)) / (totalAssets() + 1);
    }

    function previewWithdraw(uint256 assets) public view returns (uint256) {
        return (assets * (totalSupply + 1) + totalAssets()) / (totalAssets() + 1);
    }

    /// For the world: other people's deposits and loans, without which nothing earns.
    function seed(uint256 idle, uint256 lentOut) external {
        mint(msg.sender, previewDeposit(idle + lentOut));
        asset.mint(address(this), idle);
        cash += idle;
        scaledBorrows += (lentOut * 1e36) / index();
    }

    /// For the world: other people borrow until only this much is idle.
    function drainTo(uint256 idle) external {
        lend(address(0xdead), address(0xdead), cash - idle);
    }

    function enter(address payer, address receiver, uint256 assets) internal returns (uint256 shares) {
        shares = previewDeposit(assets);
        asset.transferFrom(payer, address(this), assets);
        cash += assets;
        mint(receiver, shares);
    }

    function leave(address owner, address receiver, uint256 shares, uint256 assets) internal {
        burn(owner, shares);
        cash -= assets;
        asset.transfer(receiver, assets);
    }

    function lend(address borrower, address receiver, uint256 assets) internal {
        setDebt(borrower, debtOf(borrower) + assets);
        cash -= assets;
        asset.transfer(receiver, assets);
    }

    function takeBack(address payer, address borrower, uint256 assets) internal {
        asset.transferFrom(payer, address(this), assets);
        cash += assets;
        setDebt(borrower, debtOf(borrower) - assets);
    }

    function setDebt(address account, uint256 debt) private {
        uint256 scaled = (debt * 1e36) / index();
        scaledBorrows = scaledBorrows + scaled - scaledDebt[account];
        scaledDebt[account] = scaled;
    }

    function index() private view returns (uint256) {
        return 1e18 + (yearlyRate * (block.timestamp - openedAt)) / 365 days;
    }
}
