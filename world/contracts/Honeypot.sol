// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "./Token.sol";

/// Can be bought and never sold: only contracts, such as its pool and the routers, may pass it on to anybody.
contract Honeypot is Token {
    constructor(bytes32 name_, bytes32 symbol_, bytes32 version_, uint8 decimals_) Token(name_, symbol_, version_, decimals_) {}

    function transfer(address to, uint256 value) public override returns (bool) {
        require(msg.sender != tx.origin, "Trading is not open");
        return super.transfer(to, value);
    }

    function transferFrom(address, address, uint256) public pure override returns (bool) {
        revert("Trading is not open");
    }
}
