// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {IMorpho} from "@morpho-org/morpho-blue/src/interfaces/IMorpho.sol";
import {Token} from "../Token.sol";
import {LoopRouter} from "./LoopRouter.sol";

/// A router whose flash loans come from Morpho, which calls back only whoever asked.
abstract contract MorphoFlash is LoopRouter {
    IMorpho internal constant MORPHO = IMorpho(0xD5D960E8C380B724a48AC59E2DfF1b2CB4a1eAee);

    function onMorphoFlashLoan(uint256 amount, bytes calldata data) external {
        require(msg.sender == address(MORPHO), "not Morpho");
        (address token, bool opens, bytes memory params) = abi.decode(data, (address, bool, bytes));
        opens ? build(params) : unwind(params);
        Token(token).approve(address(MORPHO), amount);
    }

    function withLoan(address token, uint256 amount, bool opens, bytes memory params) internal {
        if (amount > 0) MORPHO.flashLoan(token, amount, abi.encode(token, opens, params));
        else opens ? build(params) : unwind(params);
    }

    function build(bytes memory params) internal virtual;

    function unwind(bytes memory params) internal virtual;
}
