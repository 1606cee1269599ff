// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// Knows which vaults are Euler's. The world places them itself.
contract EulerFactory {
    mapping(address => bool) public isProxy;

    function enrol(address vault) external {
        isProxy[vault] = true;
    }
}
