// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {IPool} from "@aave/core-v3/contracts/interfaces/IPool.sol";
import {Token} from "../Token.sol";
import {LoopRouter} from "./LoopRouter.sol";

/// Takes its flash loans from the pool itself, which charges nothing for them here.
contract NeverlandLoopRouter is LoopRouter {
    struct Open {
        address collateral;
        address debtAsset;
        address depositToken;
        uint256 depositAmount;
        uint256 feeBps;
        uint256 flashAmount;
        uint256 borrowToUser;
        SwapStep entry;
        uint256 minCollateral;
        uint8 eMode;
        uint256 minHealthFactor;
        bool unwrap;
        uint256 deadline;
    }

    struct Close {
        address collateral;
        address debtAsset;
        uint256 repayAmount;
        uint256 withdrawAmount;
        SwapStep exit;
        uint256 minHealthFactor;
        bool unwrap;
        uint256 deadline;
    }

    IPool private constant POOL = IPool(0x80F00661b13CC5F6ccd3885bE7b4C9c67545D585);
    uint256 private constant VARIABLE_RATE = 2;

    function open(Open memory p) external payable forCaller(p.deadline) {
        require(p.eMode == 0 || POOL.getUserEMode(user) == p.eMode, "wrong e-mode");
        takeDeposit(p.depositToken, p.depositAmount, p.feeBps);
        if (p.flashAmount == 0) build(p);
        else POOL.flashLoanSimple(address(this), p.debtAsset, p.flashAmount, abi.encode(true, abi.encode(p)), 0);
        requireHealth(p.minHealthFactor);
        payOut(p.debtAsset, p.unwrap);
    }

    function close(Close memory p) external forCaller(p.deadline) {
        if (p.repayAmount == type(uint256).max) p.repayAmount = Token(POOL.getReserveData(p.debtAsset).variableDebtTokenAddress).balanceOf(user);
        if (p.repayAmount == 0) unwind(p);
        else POOL.flashLoanSimple(address(this), p.debtAsset, p.repayAmount, abi.encode(false, abi.encode(p)), 0);
        requireHealth(p.minHealthFactor);
        payOut(p.debtAsset, p.unwrap);
        payOut(p.collateral, false);
    }

    function executeOperation(address asset, uint256 amount, uint256 premium, address initiator, bytes calldata data) external returns (bool) {
        require(msg.sender == address(POOL) && initiator == address(this), "not our loan");
        (bool opens, bytes memory params) = abi.decode(data, (bool, bytes));
        opens ? build(abi.decode(params, (Open))) : unwind(abi.decode(params, (Close)));
        return Token(asset).approve(address(POOL), amount + premium);
    }

    function build(Open memory p) private {
        POOL.supply(p.collateral, buyCollateral(p.entry, p.debtAsset, p.collateral, p.minCollateral, address(POOL)), user, 0);
        uint256 borrowed = p.flashAmount + p.borrowToUser;
        if (borrowed > 0) POOL.borrow(p.debtAsset, borrowed, VARIABLE_RATE, 0, user);
    }

    function unwind(Close memory p) private {
        if (p.repayAmount > 0) {
            Token(p.debtAsset).approve(address(POOL), p.repayAmount);
            POOL.repay(p.debtAsset, p.repayAmount, VARIABLE_RATE, user);
        }
        Token aToken = Token(POOL.getReserveData(p.collateral).aTokenAddress);
        aToken.transferFrom(user, address(this), p.withdrawAmount == type(uint256).max ? aToken.balanceOf(user) : p.withdrawAmount);
        POOL.withdraw(p.collateral, type(uint256).max, address(this));
        swap(p.exit, p.collateral, p.debtAsset);
    }

    function requireHealth(uint256 least) private view {
        (, , , , , uint256 health) = POOL.getUserAccountData(user);
        require(health >= least, "health too low");
    }
}
