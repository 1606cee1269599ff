// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {WrappedCoin} from "../WrappedCoin.sol";
import {LBFactory} from "./LBFactory.sol";
import {LBPair} from "./LBPair.sol";

/// The deposits and removals of the Liquidity Book's router, with its checks and errors.
contract LBRouter {
    struct LiquidityParameters {
        Token tokenX;
        Token tokenY;
        uint256 binStep;
        uint256 amountX;
        uint256 amountY;
        uint256 amountXMin;
        uint256 amountYMin;
        uint256 activeIdDesired;
        uint256 idSlippage;
        int256[] deltaIds;
        uint256[] distributionX;
        uint256[] distributionY;
        address to;
        address refundTo;
        uint256 deadline;
    }

    LBFactory private immutable factory;
    WrappedCoin public immutable getWNATIVE;

    error LBRouter__PairNotCreated(Token tokenX, Token tokenY, uint256 binStep);
    error LBRouter__WrongTokenOrder();
    error LBRouter__LengthsMismatch();
    error LBRouter__IdSlippageCaught(uint256 activeIdDesired, uint256 idSlippage, uint256 activeId);
    error LBRouter__AmountSlippageCaught(uint256 amountXMin, uint256 amountX, uint256 amountYMin, uint256 amountY);
    error LBRouter__DeadlineExceeded(uint256 deadline, uint256 currentTimestamp);
    error LBRouter__WrongNativeLiquidityParameters(Token tokenX, Token tokenY, uint256 amountX, uint256 amountY, uint256 msgValue);

    constructor(LBFactory factory_, WrappedCoin wrapped) {
        factory = factory_;
        getWNATIVE = wrapped;
    }

    receive() external payable {}

    function addLiquidity(LiquidityParameters calldata p) external {
        take(p.tokenX, p.amountX);
        take(p.tokenY, p.amountY);
        add(p);
    }

    function addLiquidityNATIVE(LiquidityParameters calldata p) external payable {
        if (p.tokenX == getWNATIVE && p.amountX == msg.value) take(p.tokenY, p.amountY);
        else if (p.tokenY == getWNATIVE && p.amountY == msg.value) take(p.tokenX, p.amountX);
        else revert LBRouter__WrongNativeLiquidityParameters(p.tokenX, p.tokenY, p.amountX, p.amountY, msg.value);
        getWNATIVE.deposit{value: msg.value}();
        add(p);
    }

    function removeLiquidity(
        Token tokenX, Token tokenY, uint16 binStep, uint256 xMin, uint256 yMin, uint256[] memory ids, uint256[] memory amounts, address to, uint256 deadline
    ) external {
        remove(pairOf(tokenX, tokenY, binStep, deadline), tokenX, [xMin, yMin], ids, amounts, to);
    }

    function removeLiquidityNATIVE(
        Token token, uint16 binStep, uint256 tokenMin, uint256 coinMin, uint256[] memory ids, uint256[] memory amounts, address to, uint256 deadline
    ) external {
        remove(pairOf(token, getWNATIVE, binStep, deadline), token, [tokenMin, coinMin], ids, amounts, address(this));
        passOn(token, to);
        getWNATIVE.withdraw(getWNATIVE.balanceOf(address(this)));
        (bool paid, ) = to.call{value: address(this).balance}("");
        require(paid);
    }

    function add(LiquidityParameters calldata p) private {
        LBPair pair = pairOf(p.tokenX, p.tokenY, p.binStep, p.deadline);
        if (pair.getTokenX() != p.tokenX) revert LBRouter__WrongTokenOrder();
        if (p.deltaIds.length != p.distributionX.length || p.deltaIds.length != p.distributionY.length) revert LBRouter__LengthsMismatch();
        uint256 active = pair.getActiveId();
        if (active > p.activeIdDesired + p.idSlippage || active + p.idSlippage < p.activeIdDesired)
            revert LBRouter__IdSlippageCaught(p.activeIdDesired, p.idSlippage, active);
        uint256 addedX;
        uint256 addedY;
        for (uint256 i; i < p.deltaIds.length; i++) {
            uint256 x = (p.amountX * p.distributionX[i]) / 1e18;
            uint256 y = (p.amountY * p.distributionY[i]) / 1e18;
            pair.mintBin(p.to, uint24(uint256(int256(active) + p.deltaIds[i])), x, y);
            addedX += x;
            addedY += y;
        }
        if (addedX < p.amountXMin || addedY < p.amountYMin) revert LBRouter__AmountSlippageCaught(p.amountXMin, addedX, p.amountYMin, addedY);
        p.tokenX.transfer(address(pair), addedX);
        p.tokenY.transfer(address(pair), addedY);
        passOn(p.tokenX, p.refundTo);
        passOn(p.tokenY, p.refundTo);
    }

    /// `least` is for `first` and then for the other token, whichever of them is the pair's X.
    function remove(LBPair pair, Token first, uint256[2] memory least, uint256[] memory ids, uint256[] memory amounts, address to) private {
        (uint256 x, uint256 y) = pair.burn(msg.sender, to, ids, amounts);
        if (first != pair.getTokenX()) (least[0], least[1]) = (least[1], least[0]);
        if (x < least[0] || y < least[1]) revert LBRouter__AmountSlippageCaught(least[0], x, least[1], y);
    }

    function pairOf(Token x, Token y, uint256 binStep, uint256 deadline) private view returns (LBPair pair) {
        if (block.timestamp > deadline) revert LBRouter__DeadlineExceeded(deadline, block.timestamp);
        pair = factory.pairOf(x, y, binStep);
        if (address(pair) == address(0)) revert LBRouter__PairNotCreated(x, y, binStep);
    }

    function take(Token token, uint256 amount) private {
        token.transferFrom(msg.sender, address(this), amount);
    }

    function passOn(Token token, address to) private {
        token.transfer(to, token.balanceOf(address(this)));
    }
}
