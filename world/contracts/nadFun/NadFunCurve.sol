// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";

interface PoolRouter {
    function WETH() external view returns (address);
    function factory() external view returns (PoolFactory);
    function getAmountsOut(uint256 amountIn, address[] calldata path) external view returns (uint256[] memory);
    function addLiquidityETH(address, uint256, uint256, uint256, address, uint256) external payable;
    function swapExactETHForTokens(uint256, address[] calldata, address, uint256) external payable returns (uint256[] memory);
    function swapExactTokensForETH(uint256, uint256, address[] calldata, address, uint256) external returns (uint256[] memory);
}

interface PoolFactory {
    function getPair(address a, address b) external view returns (address);
}

/// Constant-product curves over virtual reserves. A curve that has sold down to its minimum graduates: its MON and the
/// remaining tokens become a Uniswap v2 pool, and later trades go there. Only the routers may call it.
contract NadFunCurve {
    struct Curve {
        address token;
        address creator;
        address quoteToken;
        uint256 virtualQuoteReserve;
        uint256 virtualTokenReserve;
        uint256 k;
        uint256 minTokenReserve;
        uint256 initialQuoteReserve;
        uint256 initialTokenReserve;
        uint64 createdAt;
        bool graduated;
        uint16 creatorFeeRate;
        uint8 version;
        uint8 dexType;
        address pair;
    }

    uint256 public constant SUPPLY = 1_000_000_000 ether;
    uint256 public constant QUOTE_RESERVE = 4_500_000 ether;
    uint256 public constant MIN_TOKEN_RESERVE = 400_000_000 ether;
    uint16 public constant FEE_BPS = 100;

    PoolRouter public immutable pools;
    mapping(address => bool) private isRouter;
    mapping(address => Curve) private curves;

    event Opened(address indexed token, address indexed creator, uint8 version, string tokenURI, uint256 at);
    /// The reserves are those after the trade: virtual on the curve, real in the pool.
    event Trade(address indexed token, bool isBuy, uint256 mon, uint256 tokens, uint256 monReserve, uint256 tokenReserve, uint256 at);

    constructor(PoolRouter pools_, address[] memory routers) {
        pools = pools_;
        isRouter[msg.sender] = true;
        for (uint256 i; i < routers.length; i++) isRouter[routers[i]] = true;
    }

    modifier onlyRouter() {
        require(isRouter[msg.sender], "NadFun: not a router");
        _;
    }

    function getCurve(address token) external view returns (Curve memory) {
        return curves[token];
    }

    function open(Token token, address creator, uint8 version, string calldata tokenURI) external onlyRouter {
        Curve storage curve = curves[address(token)];
        require(curve.token == address(0), "NadFun: token exists");
        curve.token = address(token);
        curve.creator = creator;
        curve.quoteToken = pools.WETH();
        curve.virtualQuoteReserve = curve.initialQuoteReserve = QUOTE_RESERVE;
        curve.virtualTokenReserve = curve.initialTokenReserve = SUPPLY;
        curve.k = QUOTE_RESERVE * SUPPLY;
        curve.minTokenReserve = MIN_TOKEN_RESERVE;
        curve.createdAt = uint64(block.timestamp);
        curve.creatorFeeRate = 100;
        curve.version = version;
        token.mint(address(this), SUPPLY);
        emit Opened(address(token), creator, version, tokenURI, block.timestamp);
    }

    function getAmountOut(address token, uint256 amountIn, bool isBuy) public view returns (uint256) {
        Curve storage curve = known(token);
        if (curve.graduated) return pools.getAmountsOut(amountIn, path(token, isBuy))[1];
        if (!isBuy) return lessFee(monFor(curve, amountIn));
        uint256 net = lessFee(amountIn);
        uint256 tokens = (curve.virtualTokenReserve * net) / (curve.virtualQuoteReserve + net);
        uint256 left = curve.virtualTokenReserve - curve.minTokenReserve;
        return tokens < left ? tokens : left;
    }

    /// The MON that buys this many tokens from the curve, fee included.
    function costOf(address token, uint256 tokens) public view returns (uint256) {
        Curve storage curve = known(token);
        uint256 net = (curve.virtualQuoteReserve * tokens) / (curve.virtualTokenReserve - tokens) + 1;
        return (net * 10_000) / (10_000 - FEE_BPS) + 1;
    }

    /// What the last tokens of a curve don't cost goes back to `to`.
    function buy(address token, address to) external payable onlyRouter returns (uint256 tokens) {
        Curve storage curve = known(token);
        uint256 paid = msg.value;
        if (curve.graduated) {
            tokens = pools.swapExactETHForTokens{value: paid}(0, path(token, true), to, block.timestamp)[1];
        } else {
            tokens = getAmountOut(token, paid, true);
            bool isLast = tokens == curve.virtualTokenReserve - curve.minTokenReserve;
            if (isLast && costOf(token, tokens) < paid) paid = costOf(token, tokens);
            curve.virtualQuoteReserve += lessFee(paid);
            curve.virtualTokenReserve -= tokens;
            Token(token).transfer(to, tokens);
            if (isLast) graduate(curve);
        }
        record(curve, true, paid, tokens);
        if (paid < msg.value) pay(to, msg.value - paid);
    }

    /// The router has already moved the tokens here.
    function sell(address token, uint256 tokens, address to) external onlyRouter returns (uint256 mon) {
        Curve storage curve = known(token);
        if (curve.graduated) {
            Token(token).approve(address(pools), tokens);
            mon = pools.swapExactTokensForETH(tokens, 0, path(token, false), to, block.timestamp)[1];
        } else {
            uint256 gross = monFor(curve, tokens);
            curve.virtualQuoteReserve -= gross;
            require(curve.virtualQuoteReserve >= curve.initialQuoteReserve, "NadFun: not enough MON in the curve");
            curve.virtualTokenReserve += tokens;
            mon = lessFee(gross);
            pay(to, mon);
        }
        record(curve, false, mon, tokens);
    }

    function graduate(Curve storage curve) private {
        curve.graduated = true;
        uint256 mon = curve.virtualQuoteReserve - curve.initialQuoteReserve;
        // As many tokens as make the pool open at the curve's last price.
        uint256 tokens = (mon * curve.virtualTokenReserve) / curve.virtualQuoteReserve;
        Token(curve.token).approve(address(pools), tokens);
        pools.addLiquidityETH{value: mon}(curve.token, tokens, 0, 0, address(this), block.timestamp);
        curve.pair = pools.factory().getPair(curve.token, curve.quoteToken);
    }

    function record(Curve storage curve, bool isBuy, uint256 mon, uint256 tokens) private {
        (uint256 monReserve, uint256 tokenReserve) = curve.graduated
            ? (Token(curve.quoteToken).balanceOf(curve.pair), Token(curve.token).balanceOf(curve.pair))
            : (curve.virtualQuoteReserve, curve.virtualTokenReserve);
        emit Trade(curve.token, isBuy, mon, tokens, monReserve, tokenReserve, block.timestamp);
    }

    function known(address token) private view returns (Curve storage curve) {
        curve = curves[token];
        require(curve.token != address(0), "NadFun: unknown token");
    }

    function monFor(Curve storage curve, uint256 tokens) private view returns (uint256) {
        return (curve.virtualQuoteReserve * tokens) / (curve.virtualTokenReserve + tokens);
    }

    function lessFee(uint256 mon) private pure returns (uint256) {
        return (mon * (10_000 - FEE_BPS)) / 10_000;
    }

    function path(address token, bool isBuy) private view returns (address[] memory hops) {
        hops = new address[](2);
        (hops[0], hops[1]) = isBuy ? (pools.WETH(), token) : (token, pools.WETH());
    }

    function pay(address to, uint256 mon) private {
        (bool ok,) = to.call{value: mon}("");
        require(ok, "NadFun: payment failed");
    }
}
