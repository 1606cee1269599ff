// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "./Token.sol";

interface PairFactory {
    function createPair(address a, address b) external returns (address);
}

interface Pair {
    function mint(address to) external returns (uint256);
}

/// Creates Uniswap v2 pairs and fills them with freshly minted tokens, several in one transaction.
contract PoolSeeder {
    struct Seed {
        Token a;
        Token b;
        uint256 amountA;
        uint256 amountB;
    }

    function seed(PairFactory factory, Seed[] calldata seeds) external {
        for (uint256 i; i < seeds.length; i++) {
            Seed calldata one = seeds[i];
            address pair = factory.createPair(address(one.a), address(one.b));
            one.a.mint(pair, one.amountA);
            one.b.mint(pair, one.amountB);
            Pair(pair).mint(msg.sender);
        }
    }
}
