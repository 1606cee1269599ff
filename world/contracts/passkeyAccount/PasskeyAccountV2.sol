// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Call} from "./AccountBase.sol";
import {Sessions} from "./Sessions.sol";
import {WebAuthnAuth} from "./WebAuthn.sol";

/// Adds a deadline to what a passkey signs, and gives sessions a gas cap and permissions by function and argument.
contract PasskeyAccountV2 is Sessions {
    struct ArgRule {
        uint32 offset;
        bytes32 value;
    }

    struct Permission {
        address target;
        bytes4 selector;
        ArgRule[] rules;
    }

    struct Policy {
        uint64 validUntil;
        uint32 window;
        uint128 nativeCap;
        uint128 gasCap;
        Permission[] permissions;
        address[] tokens;
        uint128[] tokenCaps;
    }

    struct SessionView {
        uint64 validUntil;
        uint32 window;
        uint128 nativeCap;
        uint128 gasCap;
        uint64 windowStart;
        uint128 spentNative;
        uint128 spentGas;
        uint256 nonce;
        bool v2;
        address[] targets;
        address[] tokens;
        uint128[] tokenCaps;
        uint128[] spentTokens;
        Permission[] permissions;
    }

    bytes32 private constant EXECUTE = keccak256(
        "ZelvarPasskeyAccount.execute(uint256 chainId,address account,uint256 nonce,uint256 deadline,bytes32 callsHash)"
    );

    function executeWithPasskey(Call[] calldata calls, bytes32 keyId, uint256 deadline, WebAuthnAuth calldata auth)
        external
        payable
        until(deadline)
    {
        authorise(challengeFor(calls, nonce(), deadline), keyId, auth);
        run(calls);
    }

    function challengeFor(Call[] calldata calls, uint256 nonce_, uint256 deadline) public view returns (bytes32) {
        return keccak256(abi.encode(EXECUTE, block.chainid, address(this), nonce_, deadline, hashOf(calls)));
    }

    function grantSession(address signer, Policy calldata p) external onlySelf {
        Session storage s = open(signer, p.validUntil, p.window, p.nativeCap);
        capTokens(s, p.tokens, p.tokenCaps);
        s.v2 = true;
        s.gasCap = p.gasCap;
        s.encodedPermissions = abi.encode(p.permissions);
        for (uint256 i; i < p.permissions.length; i++) {
            address target = p.permissions[i].target;
            if (!isTarget(s, target)) s.targets.push(target);
        }
    }

    function session(address signer) external view returns (SessionView memory v) {
        Session memory s = book().bySigner[signer];
        (v.validUntil, v.window, v.nativeCap, v.gasCap) = (s.validUntil, s.window, s.nativeCap, s.gasCap);
        (v.windowStart, v.spentNative, v.spentGas) = (s.windowStart, s.spentNative, s.spentGas);
        (v.nonce, v.v2) = (book().nonces[signer], s.v2);
        (v.targets, v.tokens, v.tokenCaps, v.spentTokens) = (s.targets, s.tokens, s.tokenCaps, s.spentTokens);
        if (s.v2) v.permissions = abi.decode(s.encodedPermissions, (Permission[]));
    }

    function version() internal pure override returns (bytes memory) {
        return "2";
    }

    function charge(Session storage s, address signer, Call calldata call) internal override returns (string memory) {
        // A grant of the first version names no functions, so it would allow them all.
        if (!s.v2) return "stale";
        if (call.to == address(this)) return "self";
        if (call.to == signer) return chargeGas(s, call);
        (bool isCapped, uint256 token) = cappedToken(s, call.to);
        if (isCapped) return isTokenCall(call) && partyOf(call) == signer ? "target" : chargeToken(s, token, call);
        if (!isTarget(s, call.to)) return "target";
        string memory reason = checkPermission(abi.decode(s.encodedPermissions, (Permission[])), call);
        return bytes(reason).length != 0 ? reason : chargeNative(s, call.value);
    }

    function chargeGas(Session storage s, Call calldata call) private returns (string memory) {
        if (call.data.length != 0) return "selector";
        if (call.value > s.gasCap - s.spentGas) return "cap";
        s.spentGas += uint128(call.value);
        return "";
    }

    /// The first permission for the function decides. The zero selector stands for a call without data, and only that.
    function checkPermission(Permission[] memory permissions, Call calldata call) private pure returns (string memory) {
        bytes4 selector = bytes4(call.data);
        if (call.data.length != 0 && (call.data.length < 4 || selector == 0)) return "function";
        for (uint256 i; i < permissions.length; i++) {
            if (permissions[i].target == call.to && permissions[i].selector == selector) {
                return meets(permissions[i].rules, call.data) ? "" : "arg";
            }
        }
        return "function";
    }

    function meets(ArgRule[] memory rules, bytes calldata data) private pure returns (bool) {
        for (uint256 i; i < rules.length; i++) {
            uint256 start = rules[i].offset;
            if (start + 32 > data.length || bytes32(data[start:start + 32]) != rules[i].value) return false;
        }
        return true;
    }
}
