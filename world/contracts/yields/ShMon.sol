// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {StakingVault} from "./StakingVault.sol";

/// Leaves at once through a pool whose fee rises as it empties, or for nothing after a day.
contract ShMon is StakingVault {
    uint256 private constant POOL = 100_000 ether;
    uint256 private used = 20_000 ether;

    struct Request {
        uint128 amountMon;
        uint64 readyAt;
    }
    mapping(address => Request) private requests;

    constructor() StakingVault("ShMonad", "shMON", 900) {}

    function getAtomicPoolUtilization() public view returns (uint256, uint256, uint256, uint256) {
        return (used, POOL, POOL - used, (used * 1e18) / POOL);
    }

    /// From 0.005% with a full pool to 1.005% with an empty one.
    function getCurrentUnstakeFeeRateRay() public view returns (uint256) {
        return 5e22 + (used * 1e25) / POOL;
    }

    function previewRedeemDetailed(uint256 shares) public view returns (uint256 gross, uint256 fee, uint256 net) {
        gross = convertToAssets(shares);
        fee = (gross * getCurrentUnstakeFeeRateRay()) / 1e27;
        net = gross - fee;
    }

    function redeem(uint256 shares, address receiver, address owner) external returns (uint256 net) {
        (, , net) = previewRedeemDetailed(shares);
        used += retire(shares, owner);
        require(used <= POOL, "the pool is too small");
        pay(receiver, net);
    }

    function previewUnstake(uint256 shares) external view returns (uint256) {
        return convertToAssets(shares);
    }

    /// A second request joins the first, and both wait anew.
    function requestUnstake(uint256 shares) external returns (uint64) {
        Request storage request = requests[msg.sender];
        request.amountMon += uint128(retire(shares, msg.sender));
        request.readyAt = uint64(block.timestamp + 24 hours);
        return epochAt(request.readyAt);
    }

    function getUnstakeRequest(address account) external view returns (uint128, uint64) {
        return (requests[account].amountMon, epochAt(requests[account].readyAt));
    }

    function completeUnstake() external {
        Request memory request = requests[msg.sender];
        require(request.amountMon > 0 && block.timestamp >= request.readyAt, "not ready");
        delete requests[msg.sender];
        pay(msg.sender, request.amountMon);
    }
}
