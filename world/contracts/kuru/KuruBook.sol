// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {KuruAccountCore} from "./KuruAccountCore.sol";

/// One market of Kuru's current protocol, against USDC. It matches by price, then time; an order that reaches one of
/// its own account's cancels it; a remainder under the minimum is dropped. There is no passive liquidity.
contract KuruBook {
    struct Input {
        uint8 side;
        uint96 quantity;
        uint32 price;
        uint8 tif;
        uint8 executionInstruction;
        uint32 minSizeAfterBlock;
    }

    struct Order {
        uint40 maker;
        uint8 slot;
        bool isBuy;
        uint32 price;
        uint96 size;
        uint64 id;
        /// Quote atoms of a buy, its fee included; base atoms of a sell.
        uint256 locked;
    }

    uint8 private constant SLOTS = 62;
    uint96 private constant MIN_QUOTE = 10e6;
    uint24 private constant TAKER_PPS = 2000;
    uint24 private constant MAKER_PPS = 1000;
    uint8 private constant FILLED = 1;
    uint8 private constant RESTED = 2;
    uint8 private constant COMPLETED_NO_REST = 3;
    uint8 private constant POST_ONLY_NOT_PLACED = 6;
    uint8 private constant CANCELLED = 7;
    uint8 private constant CANCELLED_BY_PROTOCOL = 8;
    uint8 public constant quoteTokenDecimals = 6;

    KuruAccountCore private immutable core;
    address public immutable baseToken;
    address public immutable quoteToken;
    uint96 public immutable baseSizeMultiplier;
    uint32 private immutable pricePrecision;
    uint96 private immutable sizePrecision;
    uint32 private immutable tickSize;

    uint8 public marketState;
    uint64 private lastOrderId;
    uint64 private lastTradeId;
    /// By `isBuy`; the order that fills next stands last.
    mapping(bool => Order[]) private resting;
    mapping(uint40 => mapping(uint8 => uint64)) public getOrderId;

    event BookUpdatesPacked(uint40 indexed accountId, address indexed executor, bytes32 clientOrderId, bytes packedUpdates);
    event TradesPacked(
        uint40 indexed accountId,
        address indexed executor,
        bytes32 clientOrderId,
        uint24 effectiveTakerFeePps,
        address builder,
        uint24 builderFeePps,
        bytes packedTrades
    );

    error MarketStateError();
    error OrderSlotOccupied();
    error PriceError();
    error SizeError();
    error TickSizeError();
    error Unauthorized();

    constructor(KuruAccountCore core_, address base, address quote, uint96 multiplier, uint32 price, uint96 size, uint32 tick) {
        core = core_;
        (baseToken, quoteToken, baseSizeMultiplier) = (base, quote, multiplier);
        (pricePrecision, sizePrecision, tickSize) = (price, size, tick);
    }

    modifier onlyOwnerOf(uint40 id) {
        require(id != 0 && core.rootAccountIdOf(msg.sender) == id, Unauthorized());
        _;
    }

    /// Anyone may halt the market: this is play money.
    function setMarketState(uint8 state) external {
        marketState = state;
    }

    function getMarketParams() external view returns (uint32, uint96, uint32, uint96, uint96, uint256, uint256) {
        return (pricePrecision, sizePrecision, tickSize, MIN_QUOTE, 0, TAKER_PPS, MAKER_PPS);
    }

    function bestBidAsk() external view returns (uint32 bid, uint32 ask) {
        if (resting[true].length > 0) bid = best(true).price;
        ask = resting[false].length > 0 ? best(false).price : type(uint32).max;
    }

    function getL2Book(uint256 levels)
        external
        view
        returns (uint32[] memory bidPrices, uint96[] memory bidSizes, uint32[] memory askPrices, uint96[] memory askSizes)
    {
        (bidPrices, bidSizes) = levelsOf(resting[true], levels);
        (askPrices, askSizes) = levelsOf(resting[false], levels);
    }

    function makerLockedReserves(uint40 id) external view returns (uint256 base, uint256 quote) {
        return (lockedIn(resting[false], id), lockedIn(resting[true], id));
    }

    function batch(uint40 id, Input[] calldata orders, uint8[] calldata cancelSlots) external onlyOwnerOf(id) {
        for (uint256 i; i < cancelSlots.length; i++) cancelSlot(id, cancelSlots[i]);
        for (uint256 i; i < orders.length; i++) submit(id, orders[i]);
    }

    function cancelAllOrders(uint40 id) external onlyOwnerOf(id) {
        for (uint8 slot; slot < SLOTS; slot++) cancelSlot(id, slot);
    }

    function submit(uint40 id, Input calldata input) private {
        require(marketState == 0, MarketStateError());
        require(input.price > 0, PriceError());
        require(input.price % tickSize == 0, TickSizeError());
        require(quoteOf(input.price, input.quantity) >= MIN_QUOTE, SizeError());
        Order memory order = Order(id, 0, input.side == 0, input.price, input.quantity, 0, 0);
        if (input.executionInstruction == 1 && crosses(order)) return announceOutcome(id, POST_ONLY_NOT_PLACED);

        bytes memory trades;
        while (order.size > 0 && crosses(order)) {
            if (best(!order.isBuy).maker == id) remove(!order.isBuy, resting[!order.isBuy].length - 1, CANCELLED_BY_PROTOCOL);
            else trades = bytes.concat(trades, fill(order));
        }
        if (trades.length > 0) emit TradesPacked(id, msg.sender, 0, TAKER_PPS, address(0), 0, trades);
        if (quoteOf(order.price, order.size) >= MIN_QUOTE) rest(order);
        else if (order.size > 0) announceOutcome(id, COMPLETED_NO_REST);
    }

    function fill(Order memory taker) private returns (bytes memory) {
        Order storage maker = best(!taker.isBuy);
        Order memory traded = maker;
        if (taker.size < maker.size) traded.size = taker.size;
        uint256 unlocked = (maker.locked * traded.size) / maker.size;
        core.release(maker.maker, lockedToken(maker.isBuy), unlocked);
        maker.locked -= unlocked;
        maker.size -= traded.size;
        taker.size -= traded.size;
        settle(taker.maker, traded, unlocked);

        uint8 flags = maker.isBuy ? 1 : 0;
        uint256 second = (uint256(maker.size) << 160) | ++lastTradeId;
        if (maker.size == 0) {
            delete getOrderId[maker.maker][maker.slot];
            resting[maker.isBuy].pop();
        }
        if (taker.size == 0) flags |= 4 | (FILLED << 3);
        else if (!crosses(taker)) flags |= 4;
        return abi.encodePacked(wordOf(traded, flags), second);
    }

    /// A resting buy pays with what it had locked for this part.
    function settle(uint40 taker, Order memory traded, uint256 unlocked) private {
        uint256 quote = quoteOf(traded.price, traded.size);
        uint256 base = uint256(traded.size) * baseSizeMultiplier;
        (uint40 buyer, uint40 seller) = traded.isBuy ? (traded.maker, taker) : (taker, traded.maker);
        core.debit(buyer, quoteToken, traded.isBuy ? unlocked : quote + feeOf(quote, TAKER_PPS));
        core.credit(seller, quoteToken, quote - feeOf(quote, traded.isBuy ? TAKER_PPS : MAKER_PPS));
        core.debit(seller, baseToken, base);
        core.credit(buyer, baseToken, base);
    }

    function rest(Order memory order) private {
        while (getOrderId[order.maker][order.slot] != 0) require(++order.slot < SLOTS, OrderSlotOccupied());
        order.id = getOrderId[order.maker][order.slot] = ++lastOrderId;
        uint256 quote = quoteOf(order.price, order.size);
        order.locked = order.isBuy ? quote + feeOf(quote, MAKER_PPS) : uint256(order.size) * baseSizeMultiplier;
        core.reserve(order.maker, lockedToken(order.isBuy), order.locked);

        Order[] storage side = resting[order.isBuy];
        uint256 at = side.length;
        side.push();
        while (at > 0 && (order.isBuy ? side[at - 1].price >= order.price : side[at - 1].price <= order.price)) {
            side[at] = side[at - 1];
            at--;
        }
        side[at] = order;
        announce(order.maker, wordOf(order, 0x80 | (RESTED << 1) | (order.isBuy ? 1 : 0)));
    }

    function cancelSlot(uint40 id, uint8 slot) private {
        uint64 orderId = getOrderId[id][slot];
        if (orderId == 0) return;
        for (uint256 side; side < 2; side++) {
            Order[] storage orders = resting[side == 0];
            for (uint256 i; i < orders.length; i++) if (orders[i].id == orderId) return remove(side == 0, i, CANCELLED);
        }
    }

    function remove(bool isBuy, uint256 at, uint8 outcome) private {
        Order[] storage side = resting[isBuy];
        Order memory order = side[at];
        for (; at + 1 < side.length; at++) side[at] = side[at + 1];
        side.pop();
        delete getOrderId[order.maker][order.slot];
        core.release(order.maker, lockedToken(isBuy), order.locked);
        announce(order.maker, wordOf(order, (outcome << 1) | (isBuy ? 1 : 0)));
    }

    function announceOutcome(uint40 id, uint8 outcome) private {
        announce(id, uint256(outcome << 1) << 200);
    }

    function announce(uint40 id, uint256 word) private {
        emit BookUpdatesPacked(id, msg.sender, 0, abi.encodePacked(word, uint56(0)));
    }

    function wordOf(Order memory order, uint8 flags) private pure returns (uint256) {
        return uint256(bytes32(abi.encodePacked(order.maker, order.slot, flags, order.price, order.size, order.id, uint8(0))));
    }

    function best(bool isBuy) private view returns (Order storage) {
        return resting[isBuy][resting[isBuy].length - 1];
    }

    function crosses(Order memory order) private view returns (bool) {
        if (resting[!order.isBuy].length == 0) return false;
        return order.isBuy ? order.price >= best(false).price : order.price <= best(true).price;
    }

    function levelsOf(Order[] storage side, uint256 levels) private view returns (uint32[] memory prices, uint96[] memory sizes) {
        (prices, sizes) = (new uint32[](levels), new uint96[](levels));
        uint256 level;
        for (uint256 i = side.length; i > 0; i--) {
            if (prices[level] != 0 && prices[level] != side[i - 1].price && ++level == levels) break;
            prices[level] = side[i - 1].price;
            sizes[level] += side[i - 1].size;
        }
    }

    function lockedIn(Order[] storage side, uint40 id) private view returns (uint256 sum) {
        for (uint256 i; i < side.length; i++) if (side[i].maker == id) sum += side[i].locked;
    }

    function lockedToken(bool isBuy) private view returns (address) {
        return isBuy ? quoteToken : baseToken;
    }

    function quoteOf(uint32 price, uint96 size) private view returns (uint256) {
        uint256 unit = uint256(pricePrecision) * sizePrecision;
        return (uint256(price) * size * 1e6 + unit - 1) / unit;
    }

    function feeOf(uint256 amount, uint256 pps) private pure returns (uint256) {
        return (amount * pps + 1e7 - 1) / 1e7;
    }
}
