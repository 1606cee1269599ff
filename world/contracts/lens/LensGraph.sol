// SPDX-License-Identifier: MIT
pragma solidity ^0.8.24;

import "./LensTypes.sol";

/// Who follows whom.
contract LensGraph {
    mapping(address => mapping(address => bool)) public follows;

    function follow(
        address follower,
        address followed,
        KeyValue[] calldata,
        RuleParams[] calldata,
        RuleParams[] calldata,
        KeyValue[] calldata
    ) external {
        require(msg.sender == follower && !follows[follower][followed], "cannot follow");
        follows[follower][followed] = true;
    }

    function unfollow(address follower, address followed, KeyValue[] calldata, RuleParams[] calldata) external {
        require(msg.sender == follower && follows[follower][followed], "cannot unfollow");
        follows[follower][followed] = false;
    }
}
