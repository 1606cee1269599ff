// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {KuruMargin} from "./KuruMargin.sol";
import {KuruVault} from "./KuruVault.sol";

/// The registry of Kuru's earlier protocol, and here also the maker on its books. Give it coins first.
contract KuruRouter {
    KuruMargin private immutable margin;
    mapping(address => KuruVault) private vaults;

    constructor(KuruMargin margin_) {
        margin = margin_;
    }

    /// The market's own `getMarketParams`; all zeros for an address that isn't listed.
    function verifiedMarket(address market) external view returns (uint256[11] memory params) {
        if (address(vaults[market]) == address(0)) return params;
        (, bytes memory answer) = market.staticcall(abi.encodeWithSignature("getMarketParams()"));
        return abi.decode(answer, (uint256[11]));
    }

    function computeVaultAddress(address market, address, bool) external view returns (KuruVault) {
        return vaults[market];
    }

    /// Opens the market's vault with these amounts, and puts a hundred times as much behind its own orders.
    function list(address market, address base, address quote, uint256 baseAmount, uint256 quoteAmount) external {
        KuruVault vault = vaults[market] = new KuruVault(base, quote);
        allow(quote, address(vault), quoteAmount);
        vault.deposit{value: allow(base, address(vault), baseAmount)}(baseAmount, quoteAmount, address(this));
        margin.deposit{value: allow(base, address(margin), baseAmount * 100)}(address(this), base, baseAmount * 100);
        allow(quote, address(margin), quoteAmount * 100);
        margin.deposit(address(this), quote, quoteAmount * 100);
    }

    /// Calls a book as the maker.
    function trade(address market, bytes calldata call) external {
        (bool done, ) = market.call(call);
        require(done, "KuruRouter: the book refused");
    }

    /// Answers with the value that a deposit of it carries.
    function allow(address token, address spender, uint256 amount) private returns (uint256) {
        if (token == address(0)) return amount;
        Token(token).mint(address(this), amount);
        Token(token).approve(spender, amount);
        return 0;
    }
}
