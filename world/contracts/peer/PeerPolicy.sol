// SPDX-License-Identifier: MIT
pragma solidity ^0.8.24;

import "./PeerEscrow.sol";

/// Notes which orders are restricted. Anybody can pause it, to see a cash-out stop halfway.
contract PeerPolicy {
    mapping(uint256 => bool) public restricted;
    mapping(PeerEscrow => mapping(uint256 => mapping(bytes32 => bool))) public enabled;
    bool private paused;

    function pause(bool paused_) external {
        paused = paused_;
    }

    function configureDeposit(PeerEscrow escrow, uint256 id, bytes32 method, bool on, bytes32[] calldata, address[] calldata)
        external
    {
        require(!paused, "paused");
        require(escrow.depositorOf(id) == msg.sender, "not the depositor");
        restricted[id] = on;
        enabled[escrow][id][method] = on;
    }
}
