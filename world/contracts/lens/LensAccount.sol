// SPDX-License-Identifier: MIT
pragma solidity ^0.8.24;

/// An account on Lens: whoever manages it acts through it.
contract LensAccount {
    address public immutable owner;
    mapping(address => bool) public managers;

    constructor(address owner_) {
        owner = owner_;
    }

    function addManager(address manager) external {
        require(msg.sender == owner, "not the owner");
        managers[manager] = true;
    }

    function executeTransaction(address target, uint256 value, bytes calldata data) external returns (bytes memory) {
        require(msg.sender == owner || managers[msg.sender], "not a manager");
        (bool done, bytes memory answer) = target.call{value: value}(data);
        require(done, "the call failed");
        return answer;
    }
}
