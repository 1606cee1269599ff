// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {WrappedCoin} from "../WrappedCoin.sol";
import {StakingVault} from "./StakingVault.sol";

/// One request for each account, claimable after 10 hours as MON or WMON, less a fee.
contract GMon is StakingVault {
    uint256 public constant withdrawalFee = 10;
    uint256 public constant BASE_BPS = 10_000;
    WrappedCoin private immutable wmon;

    struct Request {
        uint256 shares;
        uint256 assets;
        uint256 requestedAt;
    }
    uint256 private lastId;
    mapping(address => uint256) public ownerRequestId;
    mapping(uint256 => mapping(address => Request)) private requests;

    constructor(WrappedCoin wmon_) StakingVault("gMON", "gMON", 700) {
        wmon = wmon_;
    }

    /// The getter of a request is known only by its selector.
    fallback(bytes calldata input) external returns (bytes memory) {
        require(msg.sig == 0xb82f91ab);
        (uint256 id, address owner) = abi.decode(input[4:], (uint256, address));
        return abi.encode(requests[id][owner]);
    }

    function requestRedeem(uint256 shares, address controller, address owner) external returns (uint256 id) {
        require(ownerRequestId[owner] == 0, "a request is open");
        id = ownerRequestId[owner] = ++lastId;
        requests[id][controller] = Request(shares, retire(shares, owner), block.timestamp);
    }

    function pendingRedeemRequest(uint256 id, address controller) external view returns (uint256) {
        return requests[id][controller].shares - claimableRedeemRequest(id, controller);
    }

    function claimableRedeemRequest(uint256 id, address controller) public view returns (uint256) {
        Request memory request = requests[id][controller];
        return block.timestamp >= request.requestedAt + 10 hours ? request.shares : 0;
    }

    function redeemMON(uint256 shares, address receiver, address controller) external returns (uint256 assets) {
        assets = settle(shares, controller);
        pay(receiver, assets);
    }

    function redeem(uint256 shares, address receiver, address controller) external returns (uint256 assets) {
        assets = settle(shares, controller);
        wmon.deposit{value: assets}();
        wmon.transfer(receiver, assets);
    }

    function settle(uint256 shares, address controller) private returns (uint256) {
        uint256 id = ownerRequestId[msg.sender];
        require(controller == msg.sender && shares > 0 && shares == claimableRedeemRequest(id, controller), "not claimable");
        uint256 gross = requests[id][controller].assets;
        delete requests[id][controller];
        delete ownerRequestId[controller];
        return gross - (gross * withdrawalFee) / BASE_BPS;
    }
}
