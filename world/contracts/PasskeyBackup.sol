// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// Keeps one sealed wallet for each owner. Anyone may bring it, but only with the owner's signature.
contract PasskeyBackup {
    bytes32 private constant PUT = keccak256("ZelvarPasskeyBackup.put(address owner,bytes32 blobHash,uint64 nonce,uint256 deadline)");

    struct Backup {
        bytes blob;
        uint64 nonce;
    }

    mapping(address => Backup) private backups;

    function get(address owner) external view returns (bytes memory blob, uint64 nonce) {
        Backup storage backup = backups[owner];
        return (backup.blob, backup.nonce);
    }

    function put(address owner, bytes calldata blob, uint64 nonce, uint256 deadline, bytes calldata signature) external {
        Backup storage backup = backups[owner];
        require(nonce == backup.nonce, "another backup came first");
        require(block.timestamp <= deadline, "too late");
        require(signature.length == 65, "not a signature");
        bytes32 digest = keccak256(abi.encode(PUT, block.chainid, address(this), owner, keccak256(blob), nonce, deadline));
        address signer = ecrecover(digest, uint8(signature[64]), bytes32(signature[:32]), bytes32(signature[32:64]));
        require(signer != address(0) && signer == owner, "not signed by the owner");
        backup.blob = blob;
        backup.nonce = nonce + 1;
    }
}
