// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Call} from "./AccountBase.sol";
import {Sessions} from "./Sessions.sol";
import {WebAuthnAuth} from "./WebAuthn.sol";

/// The first version: a passkey's signature never expires, and a session may call any function of its targets.
contract PasskeyAccountV1 is Sessions {
    struct Policy {
        uint64 validUntil;
        uint32 window;
        uint128 nativeCap;
        address[] targets;
        address[] tokens;
        uint128[] tokenCaps;
    }

    struct SessionView {
        uint64 validUntil;
        uint32 window;
        uint128 nativeCap;
        uint64 windowStart;
        uint128 spentNative;
        uint256 nonce;
        address[] targets;
        address[] tokens;
        uint128[] tokenCaps;
        uint128[] spentTokens;
    }

    bytes32 private constant EXECUTE =
        keccak256("ZelvarPasskeyAccount.execute(uint256 chainId,address account,uint256 nonce,bytes32 callsHash)");

    function executeWithPasskey(Call[] calldata calls, bytes32 keyId, WebAuthnAuth calldata auth) external payable {
        authorise(challengeFor(calls, nonce()), keyId, auth);
        run(calls);
    }

    function challengeFor(Call[] calldata calls, uint256 nonce_) public view returns (bytes32) {
        return keccak256(abi.encode(EXECUTE, block.chainid, address(this), nonce_, hashOf(calls)));
    }

    function grantSession(address signer, Policy calldata p) external onlySelf {
        Session storage s = open(signer, p.validUntil, p.window, p.nativeCap);
        capTokens(s, p.tokens, p.tokenCaps);
        s.targets = p.targets;
    }

    function session(address signer) external view returns (SessionView memory v) {
        Session memory s = book().bySigner[signer];
        (v.validUntil, v.window, v.nativeCap) = (s.validUntil, s.window, s.nativeCap);
        (v.windowStart, v.spentNative, v.nonce) = (s.windowStart, s.spentNative, book().nonces[signer]);
        (v.targets, v.tokens, v.tokenCaps, v.spentTokens) = (s.targets, s.tokens, s.tokenCaps, s.spentTokens);
    }

    function version() internal pure override returns (bytes memory) {
        return "1";
    }

    function charge(Session storage s, address, Call calldata call) internal override returns (string memory) {
        if (call.to == address(this)) return "self";
        (bool isCapped, uint256 token) = cappedToken(s, call.to);
        if (isCapped) return chargeToken(s, token, call);
        if (!isTarget(s, call.to)) return "target";
        return chargeNative(s, call.value);
    }
}
