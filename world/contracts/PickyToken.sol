// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "./Token.sol";

/// Can be bought, and keeps it from people who sell by one of the rules below. Pools and routers may pass it on.
contract PickyToken is Token {
    enum Rule { None, SmallHolder, AboveSum, TakenByOthers, BoughtFromPool, TrialRun }

    Rule private immutable rule;
    mapping(address => bool) private hasBought;

    constructor(bytes32 name_, bytes32 symbol_, bytes32 version_, uint8 decimals_, Rule rule_) Token(name_, symbol_, version_, decimals_) {
        rule = rule_;
    }

    function transfer(address to, uint256 value) public override returns (bool) {
        judge(msg.sender, to, value);
        return super.transfer(to, value);
    }

    function transferFrom(address from, address to, uint256 value) public override returns (bool) {
        judge(from, to, value);
        require(rule != Rule.TakenByOthers || from != tx.origin, "Only holders pay");
        return super.transferFrom(from, to, value);
    }

    function judge(address from, address to, uint256 value) private {
        hasBought[to] = true;
        if (from != tx.origin) return;
        require(rule != Rule.SmallHolder || balanceOf[from] > 1e27, "Hold more");
        require(rule != Rule.AboveSum || value < 1e18, "Sell less");
        require(rule != Rule.BoughtFromPool || !hasBought[from], "Trading is not open");
        // Where it is tried out, gas costs nothing.
        require(rule != Rule.TrialRun || tx.gasprice == 0, "Trading is not open");
    }
}
