// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// The public inputs of one balance update, in the order in which a proof is bound to them.
struct UpdateStatement {
    uint256 ownerTag;
    uint256 oldCommit;
    uint256 nonce;
    uint256 context;
    uint256 recipientTag;
    bool sendEnabled;
    uint256 withdrawAmount;
    uint256[8] pendingKind;
    uint256[8] pendingValue;
    bool[8] pendingSkip;
    uint256 newCommit;
    uint256 newSelfCt;
    uint256 noteCommit;
    bytes32 binding;
}

interface IStarkVerifier {
    /// Reverts with the reason unless the proof holds for exactly this statement.
    function verify(UpdateStatement calldata statement, bytes calldata proof) external view;
}
