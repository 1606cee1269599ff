// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {KuruAccountCore} from "./KuruAccountCore.sol";
import {KuruBook} from "./KuruBook.sol";

/// Somebody else on the current books, with a deep account. Give it coins first.
contract KuruTrader {
    KuruAccountCore private immutable core;

    constructor(KuruAccountCore core_) {
        core = core_;
    }

    /// Replaces all its orders on the book with these.
    function quote(KuruBook book, KuruBook.Input[] calldata orders) external {
        topUp(book.baseToken());
        topUp(book.quoteToken());
        uint40 id = core.rootAccountIdOf(address(this));
        book.cancelAllOrders(id);
        book.batch(id, orders, new uint8[](0));
    }

    function topUp(address token) private {
        uint256 amount = token == address(0) ? 1e26 : 1e8 * 10 ** Token(token).decimals();
        uint40 id = core.rootAccountIdOf(address(this));
        if (id != 0 && core.getBalance(id, token) > amount / 2) return;
        if (token != address(0)) {
            Token(token).mint(address(this), amount);
            Token(token).approve(address(core), amount);
        }
        core.deposit{value: token == address(0) ? amount : 0}(address(this), token, amount);
    }
}
