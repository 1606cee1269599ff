// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "./Token.sol";

/// Behaves like the oldest dollar token on Ethereum: it answers nothing where others answer true,
/// and an allowance has to go back to zero before it can change.
contract OldToken is Token {
    constructor(bytes32 name_, bytes32 symbol_, bytes32 version_, uint8 decimals_) Token(name_, symbol_, version_, decimals_) {}

    function transfer(address to, uint256 value) public override returns (bool) {
        super.transfer(to, value);
        silence();
    }

    function transferFrom(address from, address to, uint256 value) public override returns (bool) {
        super.transferFrom(from, to, value);
        silence();
    }

    function approve(address spender, uint256 value) public override returns (bool) {
        require(value == 0 || allowance[msg.sender][spender] == 0);
        super.approve(spender, value);
        silence();
    }

    function silence() private pure {
        assembly {
            return(0, 0)
        }
    }
}
