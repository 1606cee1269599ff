// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {AccountBase, Call} from "./AccountBase.sol";

/// Lets another key make calls for the account: until a time, to listed targets, and within caps for each window.
abstract contract Sessions is AccountBase {
    /// Both versions read the same record; the second added the last four fields.
    struct Session {
        uint64 validUntil;
        uint32 window;
        uint128 nativeCap;
        uint64 windowStart;
        uint128 spentNative;
        address[] targets;
        address[] tokens;
        uint128[] tokenCaps;
        uint128[] spentTokens;
        bool v2;
        uint128 gasCap;
        uint128 spentGas;
        bytes encodedPermissions;
    }

    struct Book {
        address[] signers;
        mapping(address => Session) bySigner;
        /// Outlives a session, so that a new grant doesn't revive old signatures.
        mapping(address => uint256) nonces;
    }

    bytes32 private constant BOOK_SLOT = keccak256("zelvar.passkey-account.sessions");
    bytes32 private constant SESSION_EXECUTE =
        keccak256("SessionExecute(address signer,uint256 nonce,uint256 deadline,bytes32 callsHash)");
    bytes4 private constant TRANSFER = 0xa9059cbb;
    bytes4 private constant APPROVE = 0x095ea7b3;

    event SessionGranted(address indexed signer, uint64 validUntil, uint32 window, uint128 nativeCap);
    event SessionRevoked(address indexed signer);
    event SessionExecuted(address indexed signer, uint256 indexed nonce, uint256 calls);

    error BadPolicy();
    error NoSession();
    error Refused(uint256 index, string reason);

    function revokeSession(address signer) external onlySelf {
        forget(signer);
        book().nonces[signer]++;
        emit SessionRevoked(signer);
    }

    function executeWithSession(Call[] calldata calls, address signer, uint256 deadline, bytes calldata signature)
        external
        payable
        until(deadline)
    {
        uint256 used = book().nonces[signer]++;
        require(isSignedBy(signer, sessionDigest(signer, used, deadline, calls), signature), BadSignature());
        chargeAll(signer, calls);
        run(calls);
        emit SessionExecuted(signer, used, calls.length);
    }

    function sessionDigest(address signer, uint256 nonce_, uint256 deadline, Call[] calldata calls)
        public
        view
        returns (bytes32)
    {
        return typedDigest(keccak256(abi.encode(SESSION_EXECUTE, signer, nonce_, deadline, hashOf(calls))));
    }

    function sessionSigners() external view returns (address[] memory) {
        return book().signers;
    }

    /// Counts the call against its cap. Answers with the rule that it breaks, or "".
    function charge(Session storage s, address signer, Call calldata call) internal virtual returns (string memory);

    /// A fresh record in place of the signer's earlier one.
    function open(address signer, uint64 validUntil, uint32 window, uint128 nativeCap)
        internal
        returns (Session storage s)
    {
        require(signer != address(0) && signer != address(this), BadPolicy());
        require(validUntil >= block.timestamp && window > 0, BadPolicy());
        forget(signer);
        book().signers.push(signer);
        s = book().bySigner[signer];
        s.validUntil = validUntil;
        s.window = window;
        s.nativeCap = nativeCap;
        s.windowStart = uint64(block.timestamp);
        emit SessionGranted(signer, validUntil, window, nativeCap);
    }

    function capTokens(Session storage s, address[] calldata tokens, uint128[] calldata caps) internal {
        require(tokens.length == caps.length, BadPolicy());
        s.tokens = tokens;
        s.tokenCaps = caps;
        s.spentTokens = new uint128[](tokens.length);
    }

    function cappedToken(Session storage s, address to) internal view returns (bool isCapped, uint256 i) {
        i = indexOf(s.tokens, to);
        isCapped = i < s.tokens.length && s.tokenCaps[i] != 0;
    }

    function isTokenCall(Call calldata call) internal pure returns (bool) {
        bytes4 selector = bytes4(call.data);
        return call.value == 0 && call.data.length == 68 && (selector == TRANSFER || selector == APPROVE);
    }

    /// The recipient of a transfer, or the spender of an approval.
    function partyOf(Call calldata call) internal pure returns (address) {
        return address(bytes20(call.data[16:36]));
    }

    function chargeToken(Session storage s, uint256 i, Call calldata call) internal returns (string memory) {
        if (!isTokenCall(call)) return "selector";
        if (!isTarget(s, partyOf(call))) return "target";
        uint256 amount = uint256(bytes32(call.data[36:]));
        if (amount > s.tokenCaps[i] - s.spentTokens[i]) return "cap";
        s.spentTokens[i] += uint128(amount);
        return "";
    }

    function chargeNative(Session storage s, uint256 value) internal returns (string memory) {
        if (value > s.nativeCap - s.spentNative) return "cap";
        s.spentNative += uint128(value);
        return "";
    }

    function isTarget(Session storage s, address to) internal view returns (bool) {
        return indexOf(s.targets, to) < s.targets.length;
    }

    function book() internal pure returns (Book storage own) {
        bytes32 slot = BOOK_SLOT;
        assembly {
            own.slot := slot
        }
    }

    function chargeAll(address signer, Call[] calldata calls) private {
        Session storage s = book().bySigner[signer];
        require(s.validUntil >= block.timestamp, NoSession());
        if (block.timestamp >= uint256(s.windowStart) + s.window) {
            s.windowStart = uint64(block.timestamp);
            s.spentNative = 0;
            s.spentGas = 0;
            s.spentTokens = new uint128[](s.tokens.length);
        }
        for (uint256 i; i < calls.length; i++) {
            string memory reason = charge(s, signer, calls[i]);
            require(bytes(reason).length == 0, Refused(i, reason));
        }
    }

    function forget(address signer) private {
        address[] storage signers = book().signers;
        uint256 i = indexOf(signers, signer);
        if (i == signers.length) return;
        signers[i] = signers[signers.length - 1];
        signers.pop();
        delete book().bySigner[signer];
    }

    /// The list's length when it isn't there.
    function indexOf(address[] storage list, address wanted) private view returns (uint256 i) {
        while (i < list.length && list[i] != wanted) i++;
    }
}
