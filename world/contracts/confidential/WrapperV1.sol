// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {IHonkVerifier} from "./IHonkVerifier.sol";
import {CLEAR, P, Vault} from "./Vault.sol";

interface IRegistryV1 {
    function keyOf(address who) external view returns (uint256 x, uint256 y);
}

/// Notes travel in the queue itself, sealed with a point that the circuit makes.
contract WrapperV1 is Vault {
    struct Pending { uint256 kindAndValue; uint256 ephX; uint256 ct0; uint256 ct1; }
    struct Update {
        uint256 newCommit; uint256 newSelfCt; uint8 take;
        address to; uint256 noteCommit; uint256 ephX; uint256 ct0; uint256 ct1;
        uint256 withdrawAmount; address withdrawTo; bool asNative;
    }

    IHonkVerifier private immutable verifier;
    mapping(address => mapping(uint64 => Pending)) private queue;

    constructor(address token, address wrappedCoin, address registry_, IHonkVerifier verifier_)
        Vault(token, wrappedCoin, registry_, 10)
    {
        verifier = verifier_;
    }

    function pending(address who, uint64 from, uint64 limit) external view returns (Pending[] memory page) {
        uint64 tail = accounts[who].tail;
        page = new Pending[](from >= tail ? 0 : tail - from < limit ? tail - from : limit);
        for (uint64 i; i < page.length; ++i) page[i] = queue[who][from + i];
    }

    function update(Update calldata u, bytes calldata proof) external {
        require(verifier.verify(proof, publicInputs(u)), "proof refused");
        settle(msg.sender, u.newCommit, u.newSelfCt, u.take);
        if (u.to != address(0)) queue[u.to][push(u.to, u.noteCommit)] = Pending(u.noteCommit, u.ephX, u.ct0, u.ct1);
        payOut(u.withdrawTo, u.withdrawAmount, u.asNative);
    }

    /// In the order of the circuit's parameters, then what it returns.
    function publicInputs(Update calldata u) private view returns (bytes32[] memory inputs) {
        (uint256 x, uint256 y) = keyOf(msg.sender);
        (uint256 toX, uint256 toY) = u.to == address(0) ? (x, y) : keyOf(u.to);
        (uint256[8] memory kinds, uint256[8] memory values) = folded(msg.sender, u.take);
        bytes memory words = abi.encode(accounts[msg.sender].commit, accounts[msg.sender].nonce, x, y, kinds, values);
        uint256 context = uint256(keccak256(abi.encode(block.chainid, address(this)))) % P;
        words = bytes.concat(words, abi.encode(toX, toY, u.to != address(0), u.withdrawAmount, context));
        words = bytes.concat(words, abi.encode(u.newCommit, u.newSelfCt, u.noteCommit, u.ephX, u.ct0, u.ct1));
        inputs = new bytes32[](words.length / 32);
        for (uint256 i; i < inputs.length; ++i) {
            bytes32 word;
            assembly { word := mload(add(add(words, 32), shl(5, i))) }
            inputs[i] = word;
        }
    }

    function keyOf(address who) private view returns (uint256 x, uint256 y) {
        (x, y) = IRegistryV1(registry).keyOf(who);
        require(y != 0, "not registered");
    }

    function accepts(address to, uint256) internal view override returns (bool) {
        (, uint256 y) = IRegistryV1(registry).keyOf(to);
        return y != 0;
    }

    function push(address to, uint256 word) internal override returns (uint64 index) {
        index = accounts[to].tail++;
        queue[to][index].kindAndValue = word;
    }

    function wordAt(address who, uint64 index) internal view override returns (uint256) {
        return queue[who][index].kindAndValue;
    }
}
