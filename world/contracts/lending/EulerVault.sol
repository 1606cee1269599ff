// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {PriceBoard} from "./PriceBoard.sol";
import {Shares} from "./Shares.sol";
import {VaultConnector} from "./VaultConnector.sol";

/// A vault of the Euler Vault Kit, without liquidations, fees or hooks.
contract EulerVault is Shares {
    error E_AccountLiquidity();
    error E_ControllerDisabled();
    error E_InsufficientAllowance();
    error E_InsufficientBalance();
    error E_InsufficientCash();
    error E_NoLiability();
    error E_OutstandingDebt();
    error E_RepayTooMuch();
    error E_ZeroShares();

    address public constant unitOfAccount = address(840);
    VaultConnector public immutable EVC;
    PriceBoard public immutable oracle;
    address public immutable governorAdmin;

    mapping(address => uint16) public LTVBorrow;
    mapping(address => uint16) public LTVLiquidation;
    address[] private collaterals;

    constructor(Token asset_, bytes32 symbol_, uint256 rate, VaultConnector evc, PriceBoard oracle_) Shares(asset_, symbol_, rate) {
        EVC = evc;
        oracle = oracle_;
        governorAdmin = msg.sender;
    }

    function LTVList() external view returns (address[] memory) {
        return collaterals;
    }

    function setLTV(address collateral, uint16 borrowLtv, uint16 liquidationLtv) external {
        require(msg.sender == governorAdmin);
        if (LTVLiquidation[collateral] == 0) collaterals.push(collateral);
        LTVBorrow[collateral] = borrowLtv;
        LTVLiquidation[collateral] = liquidationLtv;
    }

    function deposit(uint256 amount, address receiver) external returns (uint256 shares) {
        shares = enter(sender(), receiver, amount);
        if (shares == 0) revert E_ZeroShares();
    }

    function withdraw(uint256 amount, address receiver, address owner) external returns (uint256 shares) {
        shares = previewWithdraw(amount);
        payOut(owner, receiver, shares, amount);
    }

    function redeem(uint256 amount, address receiver, address owner) external returns (uint256 assets) {
        uint256 shares = amount == type(uint256).max ? balanceOf[owner] : amount;
        assets = previewRedeem(shares);
        payOut(owner, receiver, shares, assets);
    }

    function borrow(uint256 amount, address receiver) external returns (uint256) {
        address account = sender();
        if (!EVC.isControllerEnabled(account, address(this))) revert E_ControllerDisabled();
        if (amount > cash) revert E_InsufficientCash();
        lend(account, receiver, amount);
        EVC.requireAccountStatusCheck(account);
        return amount;
    }

    function repay(uint256 amount, address receiver) external returns (uint256 assets) {
        assets = amount == type(uint256).max ? debtOf(receiver) : amount;
        if (assets > debtOf(receiver)) revert E_RepayTooMuch();
        takeBack(sender(), receiver, assets);
    }

    function disableController() external {
        if (debtOf(sender()) > 0) revert E_OutstandingDebt();
        EVC.disableController(sender());
    }

    function accountLiquidity(address account, bool liquidation) public view returns (uint256 collateralValue, uint256 liabilityValue) {
        if (!EVC.isControllerEnabled(account, address(this))) revert E_NoLiability();
        address[] memory enabled = EVC.getCollaterals(account);
        for (uint256 i; i < enabled.length; i++) {
            Shares vault = Shares(enabled[i]);
            uint256 ltv = liquidation ? LTVLiquidation[enabled[i]] : LTVBorrow[enabled[i]];
            if (ltv == 0) continue;
            uint256 assets = vault.convertToAssets(vault.balanceOf(account));
            collateralValue += (oracle.getQuote(assets, address(vault.asset()), unitOfAccount) * ltv) / 1e4;
        }
        liabilityValue = oracle.getQuote(debtOf(account), address(asset), unitOfAccount);
    }

    function checkAccountStatus(address account) external view {
        if (debtOf(account) == 0) return;
        (uint256 collateralValue, uint256 liabilityValue) = accountLiquidity(account, false);
        if (collateralValue <= liabilityValue) revert E_AccountLiquidity();
    }

    function payOut(address owner, address receiver, uint256 shares, uint256 assets) private {
        if (owner != sender()) revert E_InsufficientAllowance();
        if (shares > balanceOf[owner]) revert E_InsufficientBalance();
        if (assets > cash) revert E_InsufficientCash();
        leave(owner, receiver, shares, assets);
        EVC.requireAccountStatusCheck(owner);
    }

    function sender() private view returns (address) {
        return msg.sender == address(EVC) ? EVC.onBehalfOf() : msg.sender;
    }
}
