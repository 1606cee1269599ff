// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// Shows a network's coin as a token, as Polygon and Celo do.
contract CoinAsToken {
    function balanceOf(address holder) external view returns (uint256) {
        return holder.balance;
    }
}
