// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {GrowingVault} from "./GrowingVault.sol";

/// Takes MON. The rewards come out of a balance that the world gives it.
abstract contract StakingVault is GrowingVault {
    address public constant asset = 0xEeeeeEeeeEeEeeEeEeEeeEEEeeeeEeeeeeeeEEeE;
    bool public paused;

    constructor(bytes32 name_, bytes32 symbol_, uint256 yearlyBps_) GrowingVault(name_, symbol_, 18, yearlyBps_) {}

    function setPaused(bool paused_) external {
        paused = paused_;
    }

    function maxDeposit(address) external view returns (uint256) {
        return paused ? 0 : type(uint256).max;
    }

    function deposit(uint256 assets, address receiver) external payable returns (uint256) {
        require(!paused && msg.value == assets, "deposit refused");
        return issue(assets, receiver);
    }

    function epochAt(uint256 time) internal pure returns (uint64) {
        return uint64(time / 5.5 hours);
    }

    function pay(address receiver, uint256 assets) internal {
        require(!paused, "paused");
        (bool paid, ) = receiver.call{value: assets}("");
        require(paid, "payment refused");
    }
}
