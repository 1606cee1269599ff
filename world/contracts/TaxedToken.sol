// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "./Token.sol";

/// Can be sold, and keeps nearly all of it: whoever buys it gets 1 % of what was sent.
contract TaxedToken is Token {
    constructor(bytes32 name_, bytes32 symbol_, bytes32 version_, uint8 decimals_) Token(name_, symbol_, version_, decimals_) {}

    function transfer(address to, uint256 value) public override returns (bool) {
        burn(msg.sender, value - value / 100);
        return super.transfer(to, value / 100);
    }

    function transferFrom(address from, address to, uint256 value) public override returns (bool) {
        burn(from, value - value / 100);
        return super.transferFrom(from, to, value / 100);
    }
}
