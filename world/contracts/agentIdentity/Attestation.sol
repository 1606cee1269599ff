// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// Reports of somebody who compares an agent's published manual with the pinned one. Only the reporter writes.
contract Attestation {
    struct Report {
        uint256 agentId;
        uint64 feedbackCount;
        int128 summaryValue;
        uint8 summaryDecimals;
        bytes32 manualHashOnChain;
        bytes32 manualHashPublished;
        bool manualMatches;
        uint64 attestedAt;
        bytes32 workflowId;
    }

    address private immutable reporter;
    mapping(uint256 agentId => Report) private reports;
    mapping(uint256 agentId => uint64) public reportCount;

    error NotTheReporter();

    constructor(address by) {
        reporter = by;
    }

    function report(Report calldata made) external {
        require(msg.sender == reporter, NotTheReporter());
        reports[made.agentId] = made;
        reportCount[made.agentId]++;
    }

    function latest(uint256 agentId) external view returns (Report memory) {
        return reports[agentId];
    }
}
