// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// The last call of a swap that must not deliver less than it promised: its revert undoes the whole batch.
contract BalanceFloor {
    /// Stands for the network's own coin.
    address private constant NATIVE = 0xEeeeeEeeeEeEeeEeEeEeeEEEeeeeEeeeeeeeEEeE;

    error BelowFloor(uint256 balance, uint256 floor);

    function check(address token, address account, uint256 floor) external view {
        uint256 balance = token == NATIVE ? account.balance : Balances(token).balanceOf(account);
        require(balance >= floor, BelowFloor(balance, floor));
    }
}

interface Balances {
    function balanceOf(address account) external view returns (uint256);
}
