// SPDX-License-Identifier: MIT
pragma solidity ^0.8.24;

import "./PeerEscrow.sol";

contract PeerOrchestrator {
    PeerEscrow private immutable escrow;

    constructor(PeerEscrow escrow_) {
        escrow = escrow_;
    }

    function releaseFundsToPayer(bytes32 intentHash) external {
        escrow.settle(intentHash, msg.sender);
    }
}
