// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {StakingVault} from "./StakingVault.sol";

/// Any number of requests, each claimable after 15 hours.
contract AprMon is StakingVault {
    uint256 private constant WAIT = 15 hours;

    struct Request {
        uint256 id;
        bool claimed;
        bool claimable;
        uint256 shares;
        uint256 assets;
        uint256 timestamp;
        uint64 unlockEpoch;
    }
    uint256 private lastId;
    mapping(uint256 => Request) private requests;
    mapping(uint256 => address) private controllerOf;
    mapping(address => uint256[]) private idsOf;

    constructor() StakingVault("aPriori Monad LST", "aprMON", 800) {}

    function requestRedeem(uint256 shares, address controller, address owner) external returns (uint256) {
        return enqueue(controller, shares, retire(shares, owner));
    }

    /// A long history of claimed requests, for tests.
    function addClaimed(address controller, uint256 count) external {
        for (uint256 i; i < count; i++) requests[enqueue(controller, 0, 0)].claimed = true;
    }

    function redeem(uint256[] calldata ids, address receiver) external {
        uint256 assets;
        for (uint256 i; i < ids.length; i++) {
            Request storage request = requests[ids[i]];
            require(controllerOf[ids[i]] == msg.sender && isClaimable(request), "not claimable");
            request.claimed = true;
            assets += request.assets;
        }
        pay(receiver, assets);
    }

    function getUserRequestDataCount(address user) external view returns (uint256) {
        return idsOf[user].length;
    }

    function getUserRequestData(address user, uint256 start, uint256 size) external view returns (Request[] memory page) {
        uint256 left = idsOf[user].length - start;
        page = new Request[](size < left ? size : left);
        for (uint256 i; i < page.length; i++) {
            page[i] = requests[idsOf[user][start + i]];
            page[i].claimable = isClaimable(page[i]);
        }
    }

    function enqueue(address controller, uint256 shares, uint256 assets) private returns (uint256 id) {
        id = ++lastId;
        requests[id] = Request(id, false, false, shares, assets, block.timestamp, epochAt(block.timestamp + WAIT));
        controllerOf[id] = controller;
        idsOf[controller].push(id);
    }

    function isClaimable(Request memory request) private view returns (bool) {
        return !request.claimed && block.timestamp >= request.timestamp + WAIT;
    }
}
