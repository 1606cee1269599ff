// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {KeyRegistry} from "./KeyRegistry.sol";
import {Registry} from "./Registry.sol";
import {WrapperV2} from "./WrapperV2.sol";

contract RegistryV2 is KeyRegistry {
    constructor(address wrappedCoin_, address verifier_) Registry(wrappedCoin_, verifier_) {}

    function tagOf(address who) external view returns (uint256) {
        return keyOf[who].tag;
    }

    function wrapperCode() internal pure override returns (bytes memory) {
        return type(WrapperV2).creationCode;
    }
}
