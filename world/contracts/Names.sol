// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// Answers for ENS names at the address of its universal resolver. The world writes the records.
contract Names {
    error ResolverNotFound(bytes name);

    mapping(bytes32 => address) private owners;

    function setAddr(bytes32 node, address owner) external {
        owners[node] = owner;
    }

    function resolveWithGateways(bytes calldata name, bytes calldata data, string[] calldata) external view returns (bytes memory, address) {
        return resolve(name, data);
    }

    /// `data` is a call of addr(bytes32), with or without a coin type behind it.
    function resolve(bytes calldata name, bytes calldata data) public view returns (bytes memory, address) {
        address owner = owners[bytes32(data[4:36])];
        if (owner == address(0)) revert ResolverNotFound(name);
        return (data.length > 36 ? abi.encode(abi.encodePacked(owner)) : abi.encode(owner), address(this));
    }
}
