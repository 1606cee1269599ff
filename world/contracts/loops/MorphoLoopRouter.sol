// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Id, Market, MarketParams} from "@morpho-org/morpho-blue/src/interfaces/IMorpho.sol";
import {SharesMathLib} from "@morpho-org/morpho-blue/src/libraries/SharesMathLib.sol";
import {Token} from "../Token.sol";
import {MorphoFlash} from "./MorphoFlash.sol";

contract MorphoLoopRouter is MorphoFlash {
    struct Open {
        MarketParams market;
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
        MarketParams market;
        uint256 repayShares;
        uint256 withdrawAmount;
        SwapStep exit;
        bool unwrap;
        uint256 deadline;
    }

    function open(Open memory p) external payable forCaller(p.deadline) {
        takeDeposit(p.depositToken, p.depositAmount, p.feeBps);
        withLoan(p.market.loanToken, p.flashAmount, true, abi.encode(p));
        payOut(p.market.loanToken, p.unwrap);
    }

    function close(Close memory p) external forCaller(p.deadline) {
        Id id = Id.wrap(keccak256(abi.encode(p.market)));
        MORPHO.accrueInterest(p.market);
        if (p.repayShares == type(uint256).max) p.repayShares = MORPHO.position(id, user).borrowShares;
        if (p.withdrawAmount == type(uint256).max) p.withdrawAmount = MORPHO.position(id, user).collateral;
        Market memory state = MORPHO.market(id);
        uint256 debt = SharesMathLib.toAssetsUp(p.repayShares, state.totalBorrowAssets, state.totalBorrowShares);
        withLoan(p.market.loanToken, debt, false, abi.encode(p));
        payOut(p.market.loanToken, p.unwrap);
        payOut(p.market.collateralToken, false);
    }

    function build(bytes memory params) internal override {
        Open memory p = abi.decode(params, (Open));
        uint256 bought = buyCollateral(p.entry, p.market.loanToken, p.market.collateralToken, p.minCollateral, address(MORPHO));
        MORPHO.supplyCollateral(p.market, bought, user, "");
        uint256 borrowed = p.flashAmount + p.borrowToUser;
        if (borrowed > 0) MORPHO.borrow(p.market, borrowed, 0, user, address(this));
    }

    function unwind(bytes memory params) internal override {
        Close memory p = abi.decode(params, (Close));
        if (p.repayShares > 0) {
            Token(p.market.loanToken).approve(address(MORPHO), held(p.market.loanToken));
            MORPHO.repay(p.market, 0, p.repayShares, user, "");
        }
        MORPHO.withdrawCollateral(p.market, p.withdrawAmount, user, address(this));
        swap(p.exit, p.market.collateralToken, p.market.loanToken);
    }
}
