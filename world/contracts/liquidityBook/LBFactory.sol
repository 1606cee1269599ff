// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {LBPair} from "./LBPair.sol";

contract LBFactory {
    LBPair[] public getLBPairAtIndex;
    mapping(Token => mapping(Token => mapping(uint256 => LBPair))) public pairOf;

    function getNumberOfLBPairs() external view returns (uint256) {
        return getLBPairAtIndex.length;
    }

    function open(Token x, Token y, uint16 binStep, uint24 activeId, address router) external {
        LBPair pair = new LBPair(x, y, binStep, activeId, router);
        getLBPairAtIndex.push(pair);
        pairOf[x][y][binStep] = pairOf[y][x][binStep] = pair;
    }
}
