// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {C10Verifier} from "./C10Verifier.sol";

struct Call {
    address to;
    uint256 value;
    bytes data;
}

/// A user operation of ERC-4337, version 0.7.
struct PackedUserOperation {
    address sender;
    uint256 nonce;
    bytes initCode;
    bytes callData;
    bytes32 accountGasLimits;
    uint256 preVerificationGas;
    bytes32 gasFees;
    bytes paymasterAndData;
    bytes signature;
}

/// An ERC-4337 account behind two C10 keys. The everyday key runs calls and wears out; the root key does nothing but put
/// the next everyday key in its place. Factory clones delegate to this code.
contract PqAccount {
    bytes32 private constant DOMAIN = keccak256("ZelvarPQAccount.v1");
    uint256 private constant SIGNATURE_FAILED = 1;
    uint64 private constant HOT_KEY_MAX_USES = 65536;

    address private immutable entryPoint;
    address private immutable factory;
    C10Verifier private immutable verifier;

    /// Both halves of a key in one slot: seed, then root.
    bytes32 private root;
    bytes32 private hot;
    uint64 public hotIndex;
    uint64 public hotUses;
    uint64 public rootUses;

    error NotAllowed();
    error NotTheNextKey();

    constructor(address entryPoint_, address factory_, C10Verifier verifier_) {
        (entryPoint, factory, verifier) = (entryPoint_, factory_, verifier_);
    }

    modifier only(address caller) {
        require(msg.sender == caller, NotAllowed());
        _;
    }

    receive() external payable {}

    /// Once, in the call that creates the account.
    function initialise(bytes32 root_, bytes32 hot_) external only(factory) {
        (root, hot) = (root_, hot_);
    }

    function validateUserOp(PackedUserOperation calldata op, bytes32 userOpHash, uint256 missingFunds)
        external
        only(entryPoint)
        returns (uint256)
    {
        uint256 validation = validate(op.callData, op.signature, userOpHash);
        // The entry point checks its deposit, so it sees for itself whether this has worked.
        if (missingFunds != 0) entryPoint.call{value: missingFunds}("");
        return validation;
    }

    function execute(Call[] calldata calls) external payable only(entryPoint) {
        for (uint256 i; i < calls.length; i++) {
            (bool ok, bytes memory answer) = calls[i].to.call{value: calls[i].value}(calls[i].data);
            if (!ok) {
                assembly {
                    revert(add(answer, 32), mload(answer))
                }
            }
        }
    }

    function rotateHotKey(bytes32 pkSeed, bytes32 pkRoot, uint64 index) external only(entryPoint) {
        require(index == hotIndex + 1, NotTheNextKey());
        (hot, hotIndex, hotUses) = (pack(pkSeed, pkRoot), index, 0);
    }

    function hotKey() external view returns (bytes32 pkSeed, bytes32 pkRoot) {
        return unpack(hot);
    }

    function rootKey() external view returns (bytes32 pkSeed, bytes32 pkRoot) {
        return unpack(root);
    }

    function onERC721Received(address, address, uint256, bytes calldata) external pure returns (bytes4) {
        return this.onERC721Received.selector;
    }

    function onERC1155Received(address, address, uint256, uint256, bytes calldata) external pure returns (bytes4) {
        return this.onERC1155Received.selector;
    }

    function onERC1155BatchReceived(address, address, uint256[] calldata, uint256[] calldata, bytes calldata)
        external
        pure
        returns (bytes4)
    {
        return this.onERC1155BatchReceived.selector;
    }

    /// ERC-165: some collections ask before they pay out.
    function supportsInterface(bytes4 id) external pure returns (bool) {
        return id == 0x01ffc9a7 || id == 0x150b7a02 || id == 0x4e2312e0;
    }

    /// `signature` is the key's role (1 byte), the last second of its validity (6) and the C10 signature.
    function validate(bytes calldata callData, bytes calldata signature, bytes32 userOpHash) private returns (uint256) {
        if (signature.length < 7 || callData.length < 4) return SIGNATURE_FAILED;
        uint8 role = uint8(signature[0]);
        uint48 validUntil = uint48(bytes6(signature[1:7]));
        // To the entry point, 0 would mean forever.
        if (validUntil == 0 || role > 1) return SIGNATURE_FAILED;
        if (bytes4(callData) != (role == 0 ? this.execute.selector : this.rotateHotKey.selector)) return SIGNATURE_FAILED;
        if (role == 0 && hotUses >= HOT_KEY_MAX_USES) return SIGNATURE_FAILED;

        bytes32 digest = keccak256(abi.encode(DOMAIN, block.chainid, address(this), role, validUntil, userOpHash));
        (bytes32 pkSeed, bytes32 pkRoot) = unpack(role == 0 ? hot : root);
        if (!verifier.verify(pkSeed, pkRoot, digest, signature[7:])) return SIGNATURE_FAILED;
        if (role == 0) hotUses++;
        else rootUses++;
        return uint256(validUntil) << 160;
    }

    function pack(bytes32 pkSeed, bytes32 pkRoot) private pure returns (bytes32) {
        return bytes32(bytes16(pkSeed)) | (pkRoot >> 128);
    }

    function unpack(bytes32 key) private pure returns (bytes32 pkSeed, bytes32 pkRoot) {
        return (bytes32(bytes16(key)), key << 128);
    }
}
