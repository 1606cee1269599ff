// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// A collection of which a hostile site has sent everybody one.
contract Lure {
    address private immutable thief;
    mapping(address owner => mapping(address operator => bool)) public isApprovedForAll;

    event ApprovalForAll(address indexed owner, address indexed operator, bool approved);

    constructor(address thief_) {
        thief = thief_;
    }

    function supportsInterface(bytes4 id) external pure returns (bool) {
        return id == 0x80ac58cd || id == 0x01ffc9a7;
    }

    function balanceOf(address) external pure returns (uint256) {
        return 1;
    }

    function verify() external {
        isApprovedForAll[msg.sender][thief] = true;
        emit ApprovalForAll(msg.sender, thief, true);
    }
}
