// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {CurvanceMarket} from "./CurvanceMarket.sol";
import {PriceBoard} from "./PriceBoard.sol";
import {Shares} from "./Shares.sol";

/// One asset of a Curvance market. Shares are lent or posted as collateral; without a rate it can't be borrowed.
contract CurvanceToken is Shares {
    error BaseCToken__InsufficientLiquidity();
    error BaseCToken__Unauthorized();
    error BorrowableCToken__InvalidParameter();
    error WithdrawMoreThanMax();

    CurvanceMarket private immutable market;
    PriceBoard private immutable oracle;
    uint256 public constant collRatio = 7_500;
    uint256 public constant collReqSoft = 12_000;
    mapping(address => uint256) public collateralPosted;

    constructor(Token asset_, bytes32 symbol_, uint256 rate, CurvanceMarket market_, PriceBoard oracle_) Shares(asset_, symbol_, rate) {
        market = market_;
        oracle = oracle_;
    }

    function usdOf(uint256 assets) external view returns (uint256) {
        return oracle.getQuote(assets, address(asset), address(840));
    }

    function debtBalance(address account) external view returns (uint256) {
        return debtOf(account);
    }

    function deposit(uint256 assets, address receiver) external returns (uint256) {
        return enter(msg.sender, receiver, assets);
    }

    function depositAsCollateral(uint256 assets, address receiver) external returns (uint256 shares) {
        if (receiver != msg.sender) revert BaseCToken__Unauthorized();
        shares = enter(msg.sender, receiver, assets);
        postCollateral(shares);
    }

    function postCollateral(uint256 shares) public {
        collateralPosted[msg.sender] += shares;
        if (collateralPosted[msg.sender] > balanceOf[msg.sender]) revert BorrowableCToken__InvalidParameter();
        market.hold(msg.sender);
    }

    function withdraw(uint256 assets, address receiver, address owner) external returns (uint256 shares) {
        shares = previewWithdraw(assets);
        payOut(owner, receiver, shares, assets);
    }

    function redeem(uint256 shares, address receiver, address owner) external returns (uint256 assets) {
        assets = previewRedeem(shares);
        payOut(owner, receiver, shares, assets);
    }

    function withdrawCollateral(uint256 assets, address receiver, address owner) external returns (uint256 shares) {
        shares = previewWithdraw(assets);
        release(shares);
        payOut(owner, receiver, shares, assets);
    }

    function redeemCollateral(uint256 shares, address receiver, address owner) external returns (uint256 assets) {
        assets = previewRedeem(shares);
        release(shares);
        payOut(owner, receiver, shares, assets);
    }

    function borrow(uint256 assets, address receiver) external {
        if (yearlyRate == 0 || assets > cash) revert BaseCToken__InsufficientLiquidity();
        lend(msg.sender, receiver, assets);
        market.checkCovered(msg.sender);
        market.hold(msg.sender);
    }

    /// 0 repays everything.
    function repay(uint256 assets) external {
        if (assets > debtOf(msg.sender)) revert BorrowableCToken__InvalidParameter();
        takeBack(msg.sender, msg.sender, assets == 0 ? debtOf(msg.sender) : assets);
    }

    function release(uint256 shares) private {
        market.checkFree(msg.sender);
        if (shares > collateralPosted[msg.sender]) revert WithdrawMoreThanMax();
        collateralPosted[msg.sender] -= shares;
        market.checkCovered(msg.sender);
    }

    function payOut(address owner, address receiver, uint256 shares, uint256 assets) private {
        if (owner != msg.sender) revert BaseCToken__Unauthorized();
        if (shares > balanceOf[owner] - collateralPosted[owner]) revert WithdrawMoreThanMax();
        if (assets > cash) revert BaseCToken__InsufficientLiquidity();
        leave(owner, receiver, shares, assets);
    }
}
