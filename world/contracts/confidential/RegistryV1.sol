// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Registry} from "./Registry.sol";
import {P} from "./Vault.sol";
import {WrapperV1} from "./WrapperV1.sol";

/// Whose viewing key is whose: a point on Grumpkin.
contract RegistryV1 is Registry {
    struct Key { uint256 x; uint256 y; }

    mapping(address => Key) public keyOf;

    constructor(address wrappedCoin_, address verifier_) Registry(wrappedCoin_, verifier_) {}

    function register(uint256 x, uint256 y) external {
        require(keyOf[msg.sender].y == 0, "registered already");
        require(x < P && y < P && mulmod(y, y, P) == addmod(mulmod(mulmod(x, x, P), x, P), P - 17, P), "not a key");
        keyOf[msg.sender] = Key(x, y);
    }

    function wrapperCode() internal pure override returns (bytes memory) {
        return type(WrapperV1).creationCode;
    }
}
