// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {WebAuthn, WebAuthnAuth} from "./WebAuthn.sol";

struct Call {
    address to;
    uint256 value;
    bytes data;
}

/// What both versions of the passkey account share. It runs as the code of a person's own address (EIP-7702), so
/// `address(this)` is the account, and the account's key keeps all its power.
abstract contract AccountBase {
    struct Passkey {
        bytes32 x;
        bytes32 y;
        uint64 addedAt;
    }

    struct Keys {
        bytes32[] ids;
        mapping(bytes32 => Passkey) byId;
        uint256 nonce;
        uint256 enrolNonce;
    }

    /// An account's storage outlives its delegations, so nothing lies in the slots that other delegates use.
    bytes32 private constant KEYS_SLOT = keccak256("zelvar.passkey-account.keys");
    bytes32 private constant DOMAIN =
        keccak256("EIP712Domain(string name,string version,uint256 chainId,address verifyingContract)");
    bytes32 private constant ENROL = keccak256("Enrol(bytes32 x,bytes32 y,uint256 nonce,uint256 deadline)");

    error NotSelf();
    error Expired();
    error BadSignature();
    error UnknownPasskey();
    error AlreadyEnrolled();

    modifier onlySelf() {
        require(msg.sender == address(this), NotSelf());
        _;
    }

    modifier until(uint256 deadline) {
        require(block.timestamp <= deadline, Expired());
        _;
    }

    receive() external payable {}

    /// Accepts ERC-721 and ERC-1155 tokens, as the address did while it had no code.
    fallback(bytes calldata) external payable returns (bytes memory) {
        require(msg.sig == 0x150b7a02 || msg.sig == 0xf23a6e61 || msg.sig == 0xbc197c81);
        return abi.encode(msg.sig);
    }

    /// ERC-1271: what the account's key signs stays valid for contracts that see code here.
    function isValidSignature(bytes32 digest, bytes calldata signature) external view returns (bytes4) {
        return isSignedBy(address(this), digest, signature) ? this.isValidSignature.selector : bytes4(0xffffffff);
    }

    function execute(Call[] calldata calls) external payable onlySelf {
        run(calls);
    }

    function addPasskey(bytes32 x, bytes32 y) external onlySelf returns (bytes32) {
        return enrol(x, y);
    }

    function enrolWithSignature(bytes32 x, bytes32 y, uint256 deadline, bytes calldata signature)
        external
        until(deadline)
        returns (bytes32)
    {
        bytes32 digest = typedDigest(keccak256(abi.encode(ENROL, x, y, store().enrolNonce++, deadline)));
        require(isSignedBy(address(this), digest, signature), BadSignature());
        return enrol(x, y);
    }

    function removePasskey(bytes32 keyId) external onlySelf {
        Keys storage own = store();
        require(own.byId[keyId].addedAt != 0, UnknownPasskey());
        delete own.byId[keyId];
        uint256 i;
        while (own.ids[i] != keyId) i++;
        own.ids[i] = own.ids[own.ids.length - 1];
        own.ids.pop();
    }

    /// Voids what was signed and not yet submitted.
    function invalidateNonces() external onlySelf {
        store().nonce++;
        store().enrolNonce++;
    }

    function passkeys() external view returns (bytes32[] memory ids, Passkey[] memory keys) {
        ids = store().ids;
        keys = new Passkey[](ids.length);
        for (uint256 i; i < ids.length; i++) keys[i] = store().byId[ids[i]];
    }

    function nonce() public view returns (uint256) {
        return store().nonce;
    }

    function enrolNonce() external view returns (uint256) {
        return store().enrolNonce;
    }

    function version() internal pure virtual returns (bytes memory);

    /// `challenge` has to cover the present nonce, which this uses up.
    function authorise(bytes32 challenge, bytes32 keyId, WebAuthnAuth calldata auth) internal {
        Passkey storage key = store().byId[keyId];
        require(key.addedAt != 0, UnknownPasskey());
        require(WebAuthn.verify(auth, challenge, key.x, key.y), BadSignature());
        store().nonce++;
    }

    /// All or none; the first revert is passed on.
    function run(Call[] calldata calls) internal {
        for (uint256 i; i < calls.length; i++) {
            (bool ok, bytes memory answer) = calls[i].to.call{value: calls[i].value}(calls[i].data);
            if (!ok) {
                assembly {
                    revert(add(answer, 32), mload(answer))
                }
            }
        }
    }

    function hashOf(Call[] calldata calls) internal pure returns (bytes32) {
        return keccak256(abi.encode(calls));
    }

    function typedDigest(bytes32 structHash) internal view returns (bytes32) {
        bytes32 domain = keccak256(
            abi.encode(DOMAIN, keccak256("ZelvarPasskeyAccount"), keccak256(version()), block.chainid, address(this))
        );
        return keccak256(abi.encodePacked("\x19\x01", domain, structHash));
    }

    function isSignedBy(address signer, bytes32 digest, bytes calldata signature) internal pure returns (bool) {
        return signer != address(0) && signature.length == 65
            && ecrecover(digest, uint8(signature[64]), bytes32(signature[:32]), bytes32(signature[32:64])) == signer;
    }

    function enrol(bytes32 x, bytes32 y) private returns (bytes32 keyId) {
        keyId = keccak256(abi.encode(x, y));
        require(store().byId[keyId].addedAt == 0, AlreadyEnrolled());
        store().byId[keyId] = Passkey(x, y, uint64(block.timestamp));
        store().ids.push(keyId);
    }

    function store() private pure returns (Keys storage own) {
        bytes32 slot = KEYS_SLOT;
        assembly {
            own.slot := slot
        }
    }
}
