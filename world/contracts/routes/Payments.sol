// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// Moves tokens, also those that return nothing, and the coin, which is the zero address.
library Payments {
    function take(address token, address from, address to, uint256 amount) internal {
        run(token, abi.encodeWithSignature("transferFrom(address,address,uint256)", from, to, amount));
    }

    function pay(address token, address to, uint256 amount) internal {
        if (amount == 0) return;
        if (token != address(0)) return run(token, abi.encodeWithSignature("transfer(address,uint256)", to, amount));
        (bool paid, ) = to.call{value: amount}("");
        require(paid, "payment refused");
    }

    function approve(address token, address spender, uint256 amount) internal {
        run(token, abi.encodeWithSignature("approve(address,uint256)", spender, amount));
    }

    function run(address token, bytes memory call) private {
        (bool ok, bytes memory answer) = token.call(call);
        require(ok && token.code.length > 0 && (answer.length == 0 || abi.decode(answer, (bool))), "TRANSFER_FAILED");
    }
}
