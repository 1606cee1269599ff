// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {IHonkVerifier} from "./IHonkVerifier.sol";
import {NoteQueue} from "./NoteQueue.sol";
import {P, Vault} from "./Vault.sol";

interface IRegistryV2 {
    function tagOf(address who) external view returns (uint256 tag);
}

contract WrapperV2 is NoteQueue {
    struct Update {
        uint256 newCommit; uint256 newSelfCt; uint8 take;
        address to; uint256 noteCommit; bytes noteCiphertext;
        uint256 withdrawAmount; address withdrawTo; bool asNative;
    }

    IHonkVerifier private immutable verifier;

    constructor(address token, address wrappedCoin, address registry_, IHonkVerifier verifier_)
        Vault(token, wrappedCoin, registry_, 35)
    {
        verifier = verifier_;
    }

    function update(Update calldata u, bytes calldata proof) external {
        require(verifier.verify(proof, publicInputs(u)), "proof refused");
        settle(msg.sender, u.newCommit, u.newSelfCt, u.take);
        if (u.to != address(0)) sendNote(msg.sender, u.to, u.noteCommit, u.noteCiphertext);
        payOut(u.withdrawTo, u.withdrawAmount, u.asNative);
    }

    /// In the order of the circuit's parameters, then what it returns.
    function publicInputs(Update calldata u) private view returns (bytes32[] memory inputs) {
        uint256 tag = tagOf(msg.sender);
        uint256 toTag = u.to == address(0) ? tag : tagOf(u.to);
        (uint256[8] memory kinds, uint256[8] memory values) = folded(msg.sender, u.take);
        bytes memory words = abi.encode(accounts[msg.sender].commit, accounts[msg.sender].nonce, tag, kinds, values);
        uint256 context = uint256(keccak256(abi.encode(block.chainid, address(this), msg.sender))) % P;
        words = bytes.concat(words, abi.encode(toTag, u.to != address(0), u.withdrawAmount, context));
        words = bytes.concat(words, abi.encode(u.newCommit, u.newSelfCt, u.noteCommit));
        inputs = new bytes32[](words.length / 32);
        for (uint256 i; i < inputs.length; ++i) {
            bytes32 word;
            assembly { word := mload(add(add(words, 32), shl(5, i))) }
            inputs[i] = word;
        }
    }

    function tagOf(address who) private view returns (uint256 tag) {
        tag = IRegistryV2(registry).tagOf(who);
        require(tag != 0, "not registered");
    }

    function accepts(address to, uint256) internal view override returns (bool) {
        return IRegistryV2(registry).tagOf(to) != 0;
    }
}
