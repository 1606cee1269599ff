// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {IdentityRegistry} from "./IdentityRegistry.sol";

/// The reputation half of ERC-8004: what an agent's clients say of it, for good. An agent's owner has no say.
contract ReputationRegistry {
    struct Feedback {
        int128 value;
        uint8 valueDecimals;
        string tag1;
        string tag2;
    }

    uint8 private constant SUMMARY_DECIMALS = 2;

    IdentityRegistry private immutable identities;
    mapping(uint256 agentId => address[]) private clients;
    mapping(uint256 agentId => mapping(address client => Feedback[])) private given;

    event NewFeedback(
        uint256 indexed agentId,
        address indexed clientAddress,
        uint64 feedbackIndex,
        int128 value,
        uint8 valueDecimals,
        string indexed indexedTag1,
        string tag1,
        string tag2,
        string endpoint,
        string feedbackURI,
        bytes32 feedbackHash
    );

    error OwnFeedback();
    error TooManyDecimals();
    error NoClients();

    constructor(IdentityRegistry registry) {
        identities = registry;
    }

    function giveFeedback(
        uint256 agentId,
        int128 value,
        uint8 valueDecimals,
        string memory tag1,
        string memory tag2,
        string memory endpoint,
        string memory feedbackURI,
        bytes32 feedbackHash
    ) external {
        require(valueDecimals <= 18, TooManyDecimals());
        require(identities.ownerOf(agentId) != msg.sender, OwnFeedback());
        uint64 index = keep(agentId, Feedback(value, valueDecimals, tag1, tag2));
        emit NewFeedback(
            agentId,
            msg.sender,
            index,
            value,
            valueDecimals,
            tag1,
            tag1,
            tag2,
            endpoint,
            feedbackURI,
            feedbackHash
        );
    }

    function getClients(uint256 agentId) external view returns (address[] memory) {
        return clients[agentId];
    }

    /// The average of what these clients said under the tags; an empty tag stands for any.
    function getSummary(uint256 agentId, address[] calldata from, string calldata tag1, string calldata tag2)
        external
        view
        returns (uint64 count, int128 value, uint8 decimals)
    {
        require(from.length != 0, NoClients());
        int256 sum;
        for (uint256 i = 0; i < from.length; i++) {
            Feedback[] storage all = given[agentId][from[i]];
            for (uint256 k = 0; k < all.length; k++) {
                Feedback storage one = all[k];
                if (!fits(one.tag1, tag1) || !fits(one.tag2, tag2)) continue;
                count++;
                sum += int256(one.value) * int256(10 ** SUMMARY_DECIMALS) / int256(10 ** uint256(one.valueDecimals));
            }
        }
        return (count, count == 0 ? int128(0) : int128(sum / int256(uint256(count))), SUMMARY_DECIMALS);
    }

    /// Indexes count from 1 for each agent and client.
    function keep(uint256 agentId, Feedback memory feedback) private returns (uint64) {
        Feedback[] storage own = given[agentId][msg.sender];
        if (own.length == 0) clients[agentId].push(msg.sender);
        own.push(feedback);
        return uint64(own.length);
    }

    function fits(string storage tag, string calldata wanted) private view returns (bool) {
        return bytes(wanted).length == 0 || keccak256(bytes(tag)) == keccak256(bytes(wanted));
    }
}
