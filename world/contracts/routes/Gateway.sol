// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Payments} from "./Payments.sol";

/// Holds the approvals of a router that takes none itself, as Symbiosis has it.
contract Gateway {
    address private immutable router;

    constructor(address router_) {
        router = router_;
    }

    function claimTokens(address token, address from, uint256 amount) external {
        require(msg.sender == router, "Gateway: caller is not the router");
        Payments.take(token, from, router, amount);
    }
}
