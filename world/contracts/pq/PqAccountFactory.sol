// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {PqAccount} from "./PqAccount.sol";

/// Creates post-quantum accounts at addresses that follow from their first two keys, so that they can be paid before they
/// exist. Halves of keys come as words whose lower 16 bytes are zero.
contract PqAccountFactory {
    address private immutable implementation;

    constructor(address implementation_) {
        implementation = implementation_;
    }

    function createAccount(bytes32 rootSeed, bytes32 rootRoot, bytes32 hotSeed, bytes32 hotRoot)
        external
        returns (address account)
    {
        account = accountAddress(rootSeed, rootRoot, hotSeed, hotRoot);
        if (account.code.length != 0) return account;
        bytes memory code = creationCode();
        bytes32 salt = keccak256(abi.encode(rootSeed, rootRoot, hotSeed, hotRoot));
        assembly {
            if iszero(create2(0, add(code, 32), mload(code), salt)) { revert(0, 0) }
        }
        PqAccount(payable(account)).initialise(rootSeed | (rootRoot >> 128), hotSeed | (hotRoot >> 128));
    }

    function accountAddress(bytes32 rootSeed, bytes32 rootRoot, bytes32 hotSeed, bytes32 hotRoot)
        public
        view
        returns (address)
    {
        bytes32 salt = keccak256(abi.encode(rootSeed, rootRoot, hotSeed, hotRoot));
        bytes32 hash = keccak256(abi.encodePacked(hex"ff", address(this), salt, keccak256(creationCode())));
        return address(uint160(uint256(hash)));
    }

    /// A proxy of 44 bytes that delegates everything.
    function creationCode() private view returns (bytes memory) {
        return abi.encodePacked(
            hex"602c3d8160093d39f33d3d3d3d363d3d37363d73", implementation, hex"5af43d3d93803e602a57fd5bf3"
        );
    }
}
