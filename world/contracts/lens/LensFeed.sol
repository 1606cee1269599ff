// SPDX-License-Identifier: MIT
pragma solidity ^0.8.24;

import "./LensTypes.sol";

/// Where posts begin. It keeps nothing: the API reads the event and the file that it names.
contract LensFeed {
    uint256 public count;

    event PostCreated(uint256 indexed id, address indexed author, string contentURI, uint256 repliedId);

    function createPost(
        Post calldata post,
        KeyValue[] calldata,
        RuleParams[] calldata,
        RuleParams[] calldata,
        RuleParams[] calldata
    ) external returns (uint256 id) {
        require(msg.sender == post.author, "not the author");
        id = ++count;
        emit PostCreated(id, post.author, post.contentURI, post.repliedId);
    }
}
