// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {FullMath} from "@uniswap/v4-periphery/lib/v4-core/src/libraries/FullMath.sol";
import {Token} from "../Token.sol";

/// A pool of price bins behind the Liquidity Book's interface. It has no swaps and no composition fee: `tradeTo` does what
/// traders would.
contract LBPair {
    struct Bin {
        uint128 x;
        uint128 y;
    }

    uint256 private constant ONE = 1 << 128;
    uint16 private constant BASE_FACTOR = 5000;

    Token public immutable getTokenX;
    Token public immutable getTokenY;
    uint16 public immutable getBinStep;
    address private immutable router;
    uint24 public getActiveId;

    mapping(uint24 => Bin) private bins;
    mapping(uint256 => uint256) public totalSupply;
    mapping(address => mapping(uint256 => uint256)) public balanceOf;
    mapping(address => mapping(address => bool)) public isApprovedForAll;
    /// A bin that refuses to be read.
    uint24 private brokenId;

    error LBPair__ZeroShares(uint24 id);
    error LBToken__SpenderNotApproved(address from, address spender);
    error LBToken__BurnExceedsBalance(address from, uint256 id, uint256 amount);

    constructor(Token x, Token y, uint16 binStep, uint24 activeId, address router_) {
        getTokenX = x;
        getTokenY = y;
        getBinStep = binStep;
        getActiveId = activeId;
        router = router_;
    }

    function getReserves() external view returns (uint128, uint128) {
        return (uint128(getTokenX.balanceOf(address(this))), uint128(getTokenY.balanceOf(address(this))));
    }

    function getBin(uint24 id) external view returns (uint128, uint128) {
        require(id != brokenId);
        return (bins[id].x, bins[id].y);
    }

    function getStaticFeeParameters() external pure returns (uint16, uint16, uint16, uint16, uint24, uint16, uint24) {
        return (BASE_FACTOR, 30, 600, 5000, 0, 0, 0);
    }

    function balanceOfBatch(address[] calldata accounts, uint256[] calldata ids) external view returns (uint256[] memory all) {
        all = new uint256[](ids.length);
        for (uint256 i; i < ids.length; i++) all[i] = balanceOf[accounts[i]][ids[i]];
    }

    function approveForAll(address spender, bool approved) external {
        isApprovedForAll[msg.sender][spender] = approved;
    }

    /// The router has sent the tokens. X lies at and above the active bin, Y at and below it.
    function mintBin(address to, uint24 id, uint256 x, uint256 y) external {
        require(msg.sender == router && (x == 0 || id >= getActiveId) && (y == 0 || id <= getActiveId));
        Bin storage bin = bins[id];
        uint256 shares = worth(id, x, y);
        if (totalSupply[id] > 0) shares = FullMath.mulDiv(shares, totalSupply[id], worth(id, bin.x, bin.y));
        if (shares == 0) revert LBPair__ZeroShares(id);
        bin.x += uint128(x);
        bin.y += uint128(y);
        totalSupply[id] += shares;
        balanceOf[to][id] += shares;
    }

    function burn(address from, address to, uint256[] calldata ids, uint256[] calldata shares) external returns (uint256 x, uint256 y) {
        if (!isApprovedForAll[from][msg.sender]) revert LBToken__SpenderNotApproved(from, msg.sender);
        for (uint256 i; i < ids.length; i++) {
            Bin memory out = burnBin(from, uint24(ids[i]), shares[i]);
            x += out.x;
            y += out.y;
        }
        getTokenX.transfer(to, x);
        getTokenY.transfer(to, y);
    }

    /// Trades through every bin on the way, at its price and with the base fee.
    function tradeTo(uint24 target) external {
        uint24 id = getActiveId;
        for (; id != target; id = id < target ? id + 1 : id - 1) {
            Bin memory bin = bins[id];
            uint256 all = worth(id, bin.x, bin.y);
            if (all == 0) continue;
            all += (all * BASE_FACTOR * getBinStep) / 1e8;
            Bin memory traded = id < target ? Bin(0, uint128(all)) : Bin(uint128(FullMath.mulDiv(all, ONE, priceOf(id))), 0);
            settle(getTokenX, bin.x, traded.x);
            settle(getTokenY, bin.y, traded.y);
            bins[id] = traded;
        }
        getActiveId = id;
    }

    function breakBin(uint24 id) external {
        brokenId = id;
    }

    function burnBin(address from, uint24 id, uint256 shares) private returns (Bin memory out) {
        if (shares > balanceOf[from][id]) revert LBToken__BurnExceedsBalance(from, id, shares);
        Bin storage bin = bins[id];
        out = Bin(uint128(FullMath.mulDiv(bin.x, shares, totalSupply[id])), uint128(FullMath.mulDiv(bin.y, shares, totalSupply[id])));
        bin.x -= out.x;
        bin.y -= out.y;
        totalSupply[id] -= shares;
        balanceOf[from][id] -= shares;
    }

    function settle(Token token, uint256 had, uint256 has) private {
        if (has > had) token.mint(address(this), has - had);
        else token.transfer(msg.sender, had - has);
    }

    /// In base units of Y.
    function worth(uint24 id, uint256 x, uint256 y) private view returns (uint256) {
        return FullMath.mulDiv(x, priceOf(id), ONE) + y;
    }

    function priceOf(uint24 id) private view returns (uint256 price) {
        uint256 center = 1 << 23;
        uint256 base = id < center ? (ONE * 10_000) / (10_000 + uint256(getBinStep)) : ONE + (ONE * getBinStep) / 10_000;
        price = ONE;
        for (uint256 power = id < center ? center - id : id - center; power > 0; power >>= 1) {
            if (power & 1 == 1) price = FullMath.mulDiv(price, base, ONE);
            if (power > 1) base = FullMath.mulDiv(base, base, ONE);
        }
    }
}
