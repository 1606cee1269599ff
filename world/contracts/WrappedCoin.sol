// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "./Token.sol";

/// The network's own coin as a token.
contract WrappedCoin is Token {
    event Deposit(address indexed to, uint256 value);
    event Withdrawal(address indexed from, uint256 value);

    constructor(bytes32 name_, bytes32 symbol_, bytes32 version_, uint8 decimals_) Token(name_, symbol_, version_, decimals_) {}

    receive() external payable {
        deposit();
    }

    function deposit() public payable {
        mint(msg.sender, msg.value);
        emit Deposit(msg.sender, msg.value);
    }

    function withdraw(uint256 value) public {
        burn(msg.sender, value);
        emit Withdrawal(msg.sender, value);
        (bool paid, ) = msg.sender.call{value: value}("");
        require(paid, "WrappedCoin: payment refused");
    }
}
