// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {EulerVault} from "../lending/EulerVault.sol";
import {VaultConnector} from "../lending/VaultConnector.sol";
import {MorphoFlash} from "./MorphoFlash.sol";

contract EulerLoopRouter is MorphoFlash {
    struct Open {
        uint8 subAccount;
        EulerVault collateralVault;
        EulerVault debtVault;
        address depositToken;
        uint256 depositAmount;
        uint256 feeBps;
        uint256 flashAmount;
        uint256 borrowToUser;
        SwapStep entry;
        uint256 minCollateral;
        bool unwrap;
        uint256 deadline;
    }

    struct Close {
        uint8 subAccount;
        EulerVault collateralVault;
        EulerVault debtVault;
        uint256 repayAmount;
        uint256 redeemShares;
        SwapStep exit;
        bool unwrap;
        uint256 deadline;
    }

    VaultConnector private constant EVC = VaultConnector(0x7a9324E8f270413fa2E458f5831226d99C7477CD);

    function open(Open memory p) external payable forCaller(p.deadline) {
        takeDeposit(p.depositToken, p.depositAmount, p.feeBps);
        withLoan(assetOf(p.debtVault), p.flashAmount, true, abi.encode(p));
        payOut(assetOf(p.debtVault), p.unwrap);
    }

    function close(Close memory p) external forCaller(p.deadline) {
        if (p.repayAmount == type(uint256).max) p.repayAmount = p.debtVault.debtOf(accountOf(p.subAccount));
        withLoan(assetOf(p.debtVault), p.repayAmount, false, abi.encode(p));
        payOut(assetOf(p.debtVault), p.unwrap);
        payOut(assetOf(p.collateralVault), false);
    }

    function build(bytes memory params) internal override {
        Open memory p = abi.decode(params, (Open));
        address account = accountOf(p.subAccount);
        uint256 bought = buyCollateral(p.entry, assetOf(p.debtVault), assetOf(p.collateralVault), p.minCollateral, address(p.collateralVault));
        p.collateralVault.deposit(bought, account);
        uint256 borrowed = p.flashAmount + p.borrowToUser;
        if (borrowed == 0) return;
        EVC.enableCollateral(account, address(p.collateralVault));
        EVC.enableController(account, address(p.debtVault));
        EVC.call(address(p.debtVault), account, 0, abi.encodeCall(EulerVault.borrow, (borrowed, address(this))));
    }

    function unwind(bytes memory params) internal override {
        Close memory p = abi.decode(params, (Close));
        address account = accountOf(p.subAccount);
        Token(assetOf(p.debtVault)).approve(address(p.debtVault), p.repayAmount);
        p.debtVault.repay(p.repayAmount, account);
        if (p.debtVault.debtOf(account) == 0) EVC.call(address(p.debtVault), account, 0, abi.encodeCall(EulerVault.disableController, ()));
        EVC.call(address(p.collateralVault), account, 0, abi.encodeCall(EulerVault.redeem, (p.redeemShares, address(this), account)));
        swap(p.exit, assetOf(p.collateralVault), assetOf(p.debtVault));
    }

    function accountOf(uint8 subAccount) private view returns (address) {
        return address(uint160(user) ^ subAccount);
    }

    function assetOf(EulerVault vault) private view returns (address) {
        return address(vault.asset());
    }
}
