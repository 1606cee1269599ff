// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

struct WebAuthnAuth {
    bytes authenticatorData;
    string clientDataJSON;
    uint256 challengeIndex;
    uint256 typeIndex;
    bytes32 r;
    bytes32 s;
}

/// Verifies an assertion (WebAuthn Level 2, 7.2) with the P-256 precompile (EIP-7951). Origin and relying party are not
/// checked: the authenticator already binds a key to one of them.
library WebAuthn {
    address private constant P256_VERIFY = address(0x100);
    uint256 private constant HALF_ORDER = 0x7fffffff800000007fffffffffffffffde737d56d38bcf4279dce5617e3192a8;
    bytes1 private constant PRESENT_AND_VERIFIED = 0x05;

    function verify(WebAuthnAuth calldata auth, bytes32 challenge, bytes32 x, bytes32 y) internal view returns (bool) {
        if (!isAssertionOf(auth, challenge) || uint256(auth.s) > HALF_ORDER) return false;
        bytes32 message = sha256(abi.encodePacked(auth.authenticatorData, sha256(bytes(auth.clientDataJSON))));
        (bool ok, bytes memory answer) = P256_VERIFY.staticcall(abi.encode(message, auth.r, auth.s, x, y));
        return ok && answer.length == 32 && uint256(bytes32(answer)) == 1;
    }

    function isAssertionOf(WebAuthnAuth calldata auth, bytes32 challenge) private pure returns (bool) {
        if (auth.authenticatorData.length < 37) return false;
        if (auth.authenticatorData[32] & PRESENT_AND_VERIFIED != PRESENT_AND_VERIFIED) return false;
        bytes calldata json = bytes(auth.clientDataJSON);
        return hasAt(json, auth.typeIndex, '"type":"webauthn.get"')
            && hasAt(json, auth.challengeIndex, abi.encodePacked('"challenge":"', base64Url(challenge), '"'));
    }

    function hasAt(bytes calldata text, uint256 start, bytes memory part) private pure returns (bool) {
        return start + part.length <= text.length && keccak256(text[start:start + part.length]) == keccak256(part);
    }

    function base64Url(bytes32 word) private pure returns (bytes memory text) {
        bytes memory alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
        text = new bytes(43);
        for (uint256 i; i < 43; i++) text[i] = alphabet[uint256(word << (6 * i)) >> 250];
    }
}
