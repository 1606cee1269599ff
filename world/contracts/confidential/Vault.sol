// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {WrappedCoin} from "../WrappedCoin.sol";

// The order of BN254's scalar field.
uint256 constant P = 21888242871839275222246405745257275088548364400416034343698204186575808495617;
uint256 constant AMOUNT_BOUND = 2 ** 120;
// A queue word has its kind in the top two bits: 0 for a note, 1 for a deposit.
uint256 constant CLEAR = 1 << 254;
uint256 constant VALUE = (1 << 254) - 1;
uint256 constant EMPTY = 2;

/// Holds the public tokens behind the hidden balances of one token, and what everybody may know of each account.
abstract contract Vault {
    struct Account { uint256 commit; uint256 selfCt; uint64 nonce; uint64 head; uint64 tail; }

    address public immutable TOKEN;
    /// The token is the network's wrapped coin, so coins can be paid in and out.
    bool public immutable IS_WMON;
    address internal immutable registry;
    uint256 private immutable feeBps;

    mapping(address => Account) internal accounts;
    uint256 public feesAccrued;

    constructor(address token, address wrappedCoin, address registry_, uint256 feeBps_) {
        (TOKEN, IS_WMON, registry, feeBps) = (token, token == wrappedCoin, registry_, feeBps_);
    }

    /// Coins come in with `depositNative`, and here only out of the wrapped coin.
    receive() external payable {
        require(msg.sender == TOKEN && IS_WMON, "send coins with depositNative");
    }

    function account(address who) external view returns (Account memory) {
        return accounts[who];
    }

    function deposit(address to, uint256 amount) external returns (uint64) {
        require(WrappedCoin(payable(TOKEN)).transferFrom(msg.sender, address(this), amount), "transfer refused");
        return credit(to, amount);
    }

    function depositNative(address to) external payable returns (uint64) {
        require(IS_WMON, "not a coin");
        WrappedCoin(payable(TOKEN)).deposit{value: msg.value}();
        return credit(to, msg.value);
    }

    function sweepFees() external returns (uint256 swept) {
        (swept, feesAccrued) = (feesAccrued, 0);
        require(WrappedCoin(payable(TOKEN)).transfer(registry, swept), "transfer refused");
    }

    function credit(address to, uint256 amount) private returns (uint64) {
        uint256 credited = amount - keepFee(amount);
        require(credited > 0 && credited < AMOUNT_BOUND, "amount out of range");
        require(accepts(to, credited), "deposit refused");
        return push(to, CLEAR | credited);
    }

    function keepFee(uint256 amount) private returns (uint256 fee) {
        fee = (amount * feeBps) / 10_000;
        feesAccrued += fee;
    }

    /// Call it last: the receiver of coins may call back.
    function payOut(address to, uint256 amount, bool asNative) internal {
        if (amount == 0) return;
        require(to != address(0), "no destination");
        uint256 paid = amount - keepFee(amount);
        if (asNative) {
            require(IS_WMON, "not a coin");
            WrappedCoin(payable(TOKEN)).withdraw(paid);
            (bool taken, ) = to.call{value: paid}("");
            require(taken, "payment refused");
        } else require(WrappedCoin(payable(TOKEN)).transfer(to, paid), "transfer refused");
    }

    /// What a proof has changed.
    function settle(address holder, uint256 newCommit, uint256 newSelfCt, uint8 take) internal {
        Account storage a = accounts[holder];
        (a.commit, a.selfCt) = (newCommit, newSelfCt);
        a.nonce += 1;
        a.head += take;
    }

    /// The queued entries that an update folds in, and then empty slots.
    function folded(address holder, uint8 take)
        internal
        view
        returns (uint256[8] memory kinds, uint256[8] memory values)
    {
        Account storage a = accounts[holder];
        require(take <= 8 && a.head + take <= a.tail, "nothing there to fold");
        for (uint64 i; i < 8; ++i) {
            uint256 word = i < take ? wordAt(holder, a.head + i) : EMPTY << 254;
            (kinds[i], values[i]) = (word >> 254, word & VALUE);
        }
    }

    function accepts(address to, uint256 credited) internal view virtual returns (bool);
    function push(address to, uint256 word) internal virtual returns (uint64 index);
    function wordAt(address who, uint64 index) internal view virtual returns (uint256);
}
