// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {IrmMock} from "@morpho-org/morpho-blue/src/mocks/IrmMock.sol";

/// The package's simple rate model: a year's interest equals the share of the money that is lent out.
contract MorphoRates is IrmMock {}
