// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Vault} from "./Vault.sol";

/// The queue of versions 2 and 3: a note's sealed bytes are in the logs of its block.
abstract contract NoteQueue is Vault {
    struct Pending { uint256 kindAndValue; uint64 blockNumber; }

    event Noted(address indexed from, address indexed to, uint64 indexed index, bytes ciphertext);

    mapping(address => mapping(uint64 => Pending)) private queue;

    function pending(address who, uint64 from, uint64 limit) external view returns (Pending[] memory page) {
        uint64 tail = accounts[who].tail;
        page = new Pending[](from >= tail ? 0 : tail - from < limit ? tail - from : limit);
        for (uint64 i; i < page.length; ++i) page[i] = queue[who][from + i];
    }

    function sendNote(address from, address to, uint256 noteCommit, bytes calldata ciphertext) internal {
        require(ciphertext.length == 1681, "not a note");
        emit Noted(from, to, push(to, noteCommit), ciphertext);
    }

    function push(address to, uint256 word) internal override returns (uint64 index) {
        index = accounts[to].tail++;
        queue[to][index] = Pending(word, uint64(block.number));
    }

    function wordAt(address who, uint64 index) internal view override returns (uint256) {
        return queue[who][index].kindAndValue;
    }
}
