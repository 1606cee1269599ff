// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {IStarkVerifier, UpdateStatement} from "../stark/IStarkVerifier.sol";
import {NoteQueue} from "./NoteQueue.sol";
import {P, Vault} from "./Vault.sol";

interface IRegistryV3 {
    function accountOf(address who) external view returns (uint256 tag, address bearerToken, uint256 bearerFloor);
}

/// Whoever can prove an update may send it, so whoever has a bearer account's key can empty it from any address.
contract WrapperV3 is NoteQueue {
    struct Update {
        uint256 newCommit; uint256 newSelfCt; uint8 take; uint8 skipMask;
        address to; uint256 noteCommit; bytes noteCiphertext;
        uint256 withdrawAmount; address withdrawTo; bool asNative; uint64 deadline;
    }

    IStarkVerifier private immutable verifier;
    mapping(address => uint256) private ownMinimum;

    constructor(address token, address wrappedCoin, address registry_, IStarkVerifier verifier_)
        Vault(token, wrappedCoin, registry_, 35)
    {
        verifier = verifier_;
    }

    function update(address holder, Update calldata u, bytes calldata proof) external {
        require(block.timestamp <= u.deadline, "too late");
        verifier.verify(statementOf(holder, u), proof);
        settle(holder, u.newCommit, u.newSelfCt, u.take);
        if (u.to != address(0)) sendNote(holder, u.to, u.noteCommit, u.noteCiphertext);
        payOut(u.withdrawTo, u.withdrawAmount, u.asNative);
    }

    /// Ties a proof to what its other public inputs leave open.
    function bindingOf(Update calldata u) public pure returns (bytes32) {
        return keccak256(abi.encode(u.to, u.withdrawTo, u.asNative, keccak256(u.noteCiphertext), u.deadline));
    }

    function minDeposit(address who) public view returns (uint256) {
        (, address bearerToken, uint256 bearerFloor) = IRegistryV3(registry).accountOf(who);
        return bearerToken == address(0) ? ownMinimum[who] : bearerFloor;
    }

    function setMinDeposit(uint256 amount) external {
        ownMinimum[msg.sender] = amount;
    }

    function statementOf(address holder, Update calldata u) private view returns (UpdateStatement memory s) {
        s.ownerTag = tagOf(holder);
        s.oldCommit = accounts[holder].commit;
        s.nonce = accounts[holder].nonce;
        s.context = uint256(keccak256(abi.encode(block.chainid, address(this), holder))) % P;
        s.sendEnabled = u.to != address(0);
        s.recipientTag = s.sendEnabled ? tagOf(u.to) : s.ownerTag;
        s.withdrawAmount = u.withdrawAmount;
        (s.pendingKind, s.pendingValue) = folded(holder, u.take);
        for (uint256 i; i < 8; ++i) s.pendingSkip[i] = (u.skipMask >> i) & 1 == 1;
        (s.newCommit, s.newSelfCt, s.noteCommit) = (u.newCommit, u.newSelfCt, u.noteCommit);
        s.binding = bindingOf(u);
    }

    function tagOf(address who) private view returns (uint256) {
        (uint256 tag, address bearerToken, ) = IRegistryV3(registry).accountOf(who);
        require(tag != 0 && (bearerToken == address(0) || bearerToken == TOKEN), "no account for this token");
        return tag;
    }

    function accepts(address to, uint256 credited) internal view override returns (bool) {
        tagOf(to);
        return credited >= minDeposit(to);
    }
}
