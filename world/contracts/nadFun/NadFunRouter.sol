// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {NadFunCurve} from "./NadFunCurve.sol";
import {NadFunManager} from "./NadFunManager.sol";
import {Trading} from "./Trading.sol";

/// The second version's router: launches and trades.
contract NadFunRouter is Trading {
    struct Vault {
        address vault;
        uint16 bps;
        bytes setupData;
    }

    struct CreateParams {
        string name;
        string symbol;
        string tokenURI;
        address quoteToken;
        uint16 creatorFeeRate;
        Vault[] vaults;
        bytes32 salt;
        uint8 dexType;
        uint256 buyQuoteAmount;
        uint256 deadline;
    }

    NadFunManager private immutable manager;
    /// The creator's vault first: only that one takes an address as its setup data.
    address[3] private vaults;

    event Create(address indexed token, address indexed creator);

    error InvalidValue();
    error InvalidVault();
    error QuoteTokenNotActive();

    constructor(NadFunCurve curve_, NadFunManager manager_, address[3] memory vaults_) Trading(curve_, 2) {
        manager = manager_;
        vaults = vaults_;
    }

    function createWithNative(CreateParams calldata params) external payable returns (address token, uint256 tokenOut) {
        NadFunManager.Config memory config = manager.getConfig(params.quoteToken);
        require(config.active, QuoteTokenNotActive());
        require(block.timestamp <= params.deadline, DeadlineExpired());
        require(msg.value == config.deployFee + params.buyQuoteAmount, InvalidValue());
        checkVaults(params.vaults);
        token = address(new Token{salt: params.salt}(bytes32(bytes(params.name)), bytes32(bytes(params.symbol)), "1", 18));
        curve.open(Token(token), msg.sender, 2, params.tokenURI);
        emit Create(token, msg.sender);
        if (params.buyQuoteAmount > 0) tokenOut = curve.buy{value: params.buyQuoteAmount}(token, msg.sender);
    }

    function buyWithNative(BuyParams calldata params) external payable returns (uint256) {
        return checkedBuy(params);
    }

    function sellToNative(SellParams calldata params) external returns (uint256) {
        return checkedSell(params);
    }

    function getAmountOut(address token, uint256 amountIn, bool isBuy) external view returns (uint256) {
        check(token, block.timestamp);
        return curve.getAmountOut(token, amountIn, isBuy);
    }

    function getAmountIn(address token, uint256 amountOut, bool isBuy) external view returns (uint256) {
        require(isBuy, "NadFun: only buys are quoted by their output here");
        return curve.costOf(token, amountOut);
    }

    function checkVaults(Vault[] calldata chosen) private view {
        uint256 bps;
        for (uint256 i; i < chosen.length; i++) {
            Vault calldata one = chosen[i];
            require(one.vault == vaults[0] || one.vault == vaults[1] || one.vault == vaults[2], InvalidVault());
            require(one.setupData.length == (one.vault == vaults[0] ? 32 : 0), InvalidVault());
            bps += one.bps;
        }
        require(bps == 10_000, InvalidVault());
    }
}
