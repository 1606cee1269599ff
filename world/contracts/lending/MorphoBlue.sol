// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Morpho} from "@morpho-org/morpho-blue/src/Morpho.sol";

/// The published code, unchanged.
contract MorphoBlue is Morpho {
    constructor(address owner_) Morpho(owner_) {}
}
