// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {PriceBoard} from "./PriceBoard.sol";

/// One market's price in Morpho's scale: loan token base units for 1e36 base units of collateral.
contract MorphoOracle {
    PriceBoard private immutable board;
    address private immutable collateral;
    address private immutable loan;

    constructor(PriceBoard board_, address collateral_, address loan_) {
        board = board_;
        collateral = collateral_;
        loan = loan_;
    }

    function price() external view returns (uint256) {
        return board.getQuote(1e36, collateral, loan);
    }
}
