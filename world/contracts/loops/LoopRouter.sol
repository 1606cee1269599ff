// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {WrappedCoin} from "../WrappedCoin.sol";
import {YieldVault} from "../lending/YieldVault.sol";
import {StakingVault} from "../yields/StakingVault.sol";
import {CurvePool} from "./CurvePool.sol";

/// What the three loop routers share: the deposit and its fee, the swap step, and paying out. They keep nothing between calls.
abstract contract LoopRouter {
    enum Route { NONE, MINT_LST, ERC4626_DEPOSIT, ERC4626_REDEEM, CURVE, AGGREGATOR, PENDLE }

    struct SwapStep {
        Route route;
        uint256 amountIn;
        uint256 minOut;
        bytes data;
    }

    WrappedCoin private constant WMON = WrappedCoin(payable(0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A));
    CurvePool private constant CURVE = CurvePool(0x74d80eE400D3026FDd2520265cC98300710b25D4);
    address private constant KYBER = 0x6131B5fae19EA4f9D964eAc0408E4408b66337b5;
    address private constant PENDLE = 0x888888888889758F76e7103c6CbF23ABbF58F946;

    address private immutable admin = msg.sender;
    bool public openPaused;
    /// Whose call is running.
    address internal transient user;

    modifier forCaller(uint256 deadline) {
        require(user == address(0), "reentered");
        require(block.timestamp <= deadline, "expired");
        user = msg.sender;
        _;
        user = address(0);
    }

    receive() external payable {}

    function setOpenPaused(bool paused) external {
        require(msg.sender == admin, "not the admin");
        openPaused = paused;
    }

    function takeDeposit(address token, uint256 amount, uint256 feeBps) internal {
        require(!openPaused, "paused");
        require(feeBps <= 100, "fee too high");
        if (msg.value == 0) Token(token).transferFrom(msg.sender, address(this), amount);
        else {
            require(token == address(WMON) && msg.value == amount, "wrong value");
            WMON.deposit{value: amount}();
        }
        Token(token).transfer(admin, (amount * feeBps) / 10_000);
    }

    /// Turns the debt token into collateral, and lets the market take that.
    function buyCollateral(SwapStep memory entry, address debt, address collateral, uint256 least, address market) internal returns (uint256 amount) {
        swap(entry, debt, collateral);
        amount = held(collateral);
        require(amount >= least, "too little collateral");
        Token(collateral).approve(market, amount);
    }

    function swap(SwapStep memory step, address tokenIn, address tokenOut) internal {
        if (step.route == Route.NONE) return;
        uint256 amount = step.amountIn == 0 ? held(tokenIn) : step.amountIn;
        uint256 before = held(tokenOut);
        if (step.route == Route.MINT_LST) {
            WMON.withdraw(amount);
            StakingVault(tokenOut).deposit{value: amount}(amount, address(this));
        } else if (step.route == Route.ERC4626_DEPOSIT) {
            Token(tokenIn).approve(tokenOut, amount);
            YieldVault(tokenOut).deposit(amount, address(this));
        } else if (step.route == Route.ERC4626_REDEEM) {
            YieldVault(tokenIn).redeem(amount, address(this), address(this));
        } else if (step.route == Route.CURVE) {
            (int128 i, int128 j) = abi.decode(step.data, (int128, int128));
            Token(tokenIn).approve(address(CURVE), amount);
            CURVE.exchange(i, j, amount, 0);
        } else {
            address outside = step.route == Route.PENDLE ? PENDLE : KYBER;
            Token(tokenIn).approve(outside, amount);
            (bool swapped, ) = outside.call(step.data);
            require(swapped, "swap failed");
        }
        require(held(tokenOut) - before >= step.minOut, "swap returned too little");
    }

    function payOut(address token, bool unwrap) internal {
        uint256 amount = held(token);
        if (amount == 0) return;
        if (!unwrap || token != address(WMON)) Token(token).transfer(msg.sender, amount);
        else {
            WMON.withdraw(amount);
            (bool paid, ) = msg.sender.call{value: amount}("");
            require(paid, "payment refused");
        }
    }

    function held(address token) internal view returns (uint256) {
        return Token(token).balanceOf(address(this));
    }
}
