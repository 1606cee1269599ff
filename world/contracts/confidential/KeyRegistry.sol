// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Registry} from "./Registry.sol";
import {P} from "./Vault.sol";

/// Whose tag and encryption key are whose. A key stays: a balance can't be read with another one.
abstract contract KeyRegistry is Registry {
    struct Key { uint256 tag; bytes kemKey; }

    mapping(address => Key) public keyOf;

    function register(uint256 tag, bytes calldata kemKey) external {
        enter(msg.sender, tag, kemKey);
    }

    function enter(address who, uint256 tag, bytes calldata kemKey) internal {
        require(keyOf[who].tag == 0, "registered already");
        require(tag > 0 && tag < P && kemKey.length == 1601 && kemKey[0] == 0x01, "not a key");
        keyOf[who] = Key(tag, kemKey);
    }
}
