// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Token} from "../Token.sol";
import {Copies} from "./Copies.sol";
import {Editions} from "./Editions.sol";
import {Inscriptions} from "./Inscriptions.sol";
import {PostLists} from "./PostLists.sol";

interface PoolRouter {
    function WETH() external view returns (address);
    function getAmountsIn(uint256 amountOut, address[] calldata path) external view returns (uint256[] memory);
    function getAmountsOut(uint256 amountIn, address[] calldata path) external view returns (uint256[] memory);
    function swapETHForExactTokens(uint256 amountOut, address[] calldata path, address to, uint256 deadline)
        external
        payable
        returns (uint256[] memory);
    function swapExactETHForTokens(uint256 least, address[] calldata path, address to, uint256 deadline)
        external
        payable
        returns (uint256[] memory);
    function swapExactTokensForETH(
        uint256 amountIn,
        uint256 least,
        address[] calldata path,
        address to,
        uint256 deadline
    ) external returns (uint256[] memory);
}

/// Copies of a post on a bonding curve in ZELVAR, which the market holds until they are sold back. People pay and receive
/// MON through a ZELVAR pool. Of each trade 5 % go to the author, to the founder of the post's Brethel, and up in flames.
contract GliskMarket is Copies, PostLists {
    uint256 private constant IGNITE_FEE = 1 ether;
    uint32 private constant MIN_CAP = 10;
    uint32 private constant MAX_CAP = 10_000;
    uint32 private constant MAX_TRADE = 250;
    uint256 private constant FEE_BPS = 500;
    address private constant NOBODY = 0x000000000000000000000000000000000000dEaD;

    struct Glisk {
        address author;
        uint32 cap;
        uint32 supply;
        uint8 preset;
        uint48 ignitedAt;
        address founder;
        bytes32 brethel;
        uint256 volume;
    }

    Inscriptions private immutable inscriptions;
    Editions private immutable editions;
    Token private immutable zelvarToken;
    PoolRouter private immutable pool;

    uint256 public totalReserve;
    uint256 public totalOwed;
    uint256 public totalBurned;
    mapping(address who => uint256) public owed;
    mapping(uint256 week => mapping(bytes32 brethel => uint256)) public heat;
    mapping(bytes32 id => Glisk) private glisks;

    error AlreadyIgnited();
    error BadBrethel();
    error BadCap();
    error BadPreset();
    error CapReached();
    error CurveMoved();
    error HasEdition();
    error NotAuthor();
    error NotEnoughMon();
    error NotIgnited();
    error NothingOwed();
    error PoolShort();
    error PostRetracted();
    error TooLittle();
    error TradeTooLarge();
    error ZeroAmount();

    constructor(Inscriptions inscriptions_, Editions editions_, Token zelvar, PoolRouter pool_) {
        (inscriptions, editions, zelvarToken, pool) = (inscriptions_, editions_, zelvar, pool_);
        zelvar.approve(address(pool_), type(uint256).max);
    }

    // What ignites, buys and sells

    function ignite(bytes32 root, uint32 cap, uint8 preset, bytes32 brethel, uint32 firstBuy)
        external
        payable
        once
        returns (bytes32 id)
    {
        id = inscriptions.idOf(msg.sender, root);
        Inscriptions.Record memory post = inscriptions.recordOf(id);
        require(post.author == msg.sender, NotAuthor());
        require(!post.retracted, PostRetracted());
        require(!isIgnited(id), AlreadyIgnited());
        require(editions.editionOf(id).author == address(0), HasEdition());
        require(cap >= MIN_CAP && cap <= MAX_CAP, BadCap());
        require(msg.value >= IGNITE_FEE, NotEnoughMon());
        stepOf(preset);
        address founder = brethel == 0 ? address(0) : founderOf(brethel, post);
        glisks[id] = Glisk(msg.sender, cap, 0, preset, uint48(block.timestamp), founder, brethel, 0);
        list(id);

        uint256 burned = pool.swapExactETHForTokens{value: IGNITE_FEE}(1, buyPath(), NOBODY, block.timestamp)[1];
        totalBurned += burned;
        if (firstBuy != 0) take(id, firstBuy, type(uint256).max, msg.value - IGNITE_FEE);
        else if (msg.value > IGNITE_FEE) pay(msg.sender, msg.value - IGNITE_FEE);
    }

    function buy(bytes32 id, uint32 amount, uint256 maxZelvar) external payable once {
        take(id, amount, maxZelvar, msg.value);
    }

    function sell(bytes32 id, uint32 amount, uint256 minZelvar, uint256 minProceeds) external once {
        uint256 zelvar = giveBack(id, amount, minZelvar);
        uint256 mon = monFrom(zelvar);
        require(mon != 0, PoolShort());
        require(mon >= minProceeds, TooLittle());
        pool.swapExactTokensForETH(zelvar, mon, sellPath(), msg.sender, block.timestamp);
    }

    function sellForZelvar(bytes32 id, uint32 amount, uint256 minZelvar, address to) external once {
        require(to != address(0), BadRecipient());
        zelvarToken.transfer(to, giveBack(id, amount, minZelvar));
    }

    function claim(address to) external once returns (uint256 amount) {
        require(to != address(0), BadRecipient());
        amount = owed[msg.sender];
        require(amount != 0, NothingOwed());
        owed[msg.sender] = 0;
        totalOwed -= amount;
        zelvarToken.transfer(to, amount);
    }

    // What the app asks

    function isIgnited(bytes32 id) public view returns (bool) {
        return glisks[id].author != address(0);
    }

    function gliskOf(bytes32 id) external view returns (Glisk memory) {
        return glisks[id];
    }

    function quoteBuy(bytes32 id, uint32 amount) public view returns (uint256 zelvar, uint256 mon) {
        Glisk storage glisk = lit(id, amount);
        require(amount <= glisk.cap - glisk.supply, CapReached());
        zelvar = held(glisk, glisk.supply + amount) - held(glisk, glisk.supply);
        try pool.getAmountsIn(zelvar + feeOf(zelvar), buyPath()) returns (uint256[] memory amounts) {
            mon = amounts[0];
        } catch {
            revert PoolShort();
        }
    }

    /// `mon` is 0 while the pool can't pay.
    function quoteSell(bytes32 id, uint32 amount) public view returns (uint256 zelvar, uint256 mon) {
        Glisk storage glisk = lit(id, amount);
        require(amount <= glisk.supply, InsufficientBalance());
        zelvar = held(glisk, glisk.supply) - held(glisk, glisk.supply - amount);
        zelvar -= feeOf(zelvar);
        mon = monFrom(zelvar);
    }

    /// What the curve of a preset rises by with each copy.
    function stepOf(uint8 preset) public pure returns (uint256) {
        require(preset < 3, BadPreset());
        return preset == 0 ? 5 ether : preset == 1 ? 25 ether : 125 ether;
    }

    /// What the market holds while `s` copies are out.
    function reserveFor(uint256 step, uint256 s) public pure returns (uint256) {
        return step * (9 * s + (s * (s + 1)) / 2);
    }

    function weekOf(uint256 timestamp) public pure returns (uint256) {
        return timestamp / 1 weeks;
    }

    function page(uint256 from, uint256 limit) external view returns (bytes32[] memory, Glisk[] memory) {
        return filled(slice(all, from, limit));
    }

    function pageOf(address author, uint256 from, uint256 limit)
        external
        view
        returns (bytes32[] memory, Glisk[] memory)
    {
        return filled(slice(byAuthor[author], from, limit));
    }

    /// Clients put the id in place of its name.
    function uri(uint256) external pure returns (string memory) {
        return "data:application/json,{\"name\":\"ZELVAR Glisk\",\"description\":\"A copy of the post 0x{id}\"}";
    }

    // How

    function take(bytes32 id, uint32 amount, uint256 maxZelvar, uint256 offered) private {
        (uint256 zelvar, uint256 price) = quoteBuy(id, amount);
        require(amount <= MAX_TRADE, TradeTooLarge());
        require(!inscriptions.recordOf(id).retracted, PostRetracted());
        require(zelvar <= maxZelvar, CurveMoved());
        require(price <= offered, NotEnoughMon());
        glisks[id].supply += amount;
        totalReserve += zelvar;
        pool.swapETHForExactTokens{value: price}(zelvar + feeOf(zelvar), buyPath(), address(this), block.timestamp);
        share(glisks[id], zelvar);
        mintCopies(msg.sender, uint256(id), amount);
        if (offered > price) pay(msg.sender, offered - price);
    }

    function giveBack(bytes32 id, uint32 amount, uint256 minZelvar) private returns (uint256 zelvar) {
        Glisk storage glisk = lit(id, amount);
        require(amount <= MAX_TRADE, TradeTooLarge());
        burnCopies(msg.sender, uint256(id), amount);
        uint256 freed = held(glisk, glisk.supply) - held(glisk, glisk.supply - amount);
        zelvar = freed - feeOf(freed);
        require(zelvar >= minZelvar, CurveMoved());
        glisk.supply -= amount;
        totalReserve -= freed;
        share(glisk, freed);
    }

    /// Splits the fee on a trade of that much ZELVAR.
    function share(Glisk storage glisk, uint256 zelvar) private {
        glisk.volume += zelvar;
        if (glisk.brethel != 0) heat[weekOf(block.timestamp)][glisk.brethel] += zelvar;
        uint256 fee = feeOf(zelvar);
        uint256 part = fee / 5;
        owe(glisk.author, fee - 2 * part);
        owe(glisk.founder == address(0) ? glisk.author : glisk.founder, part);
        totalBurned += part;
        zelvarToken.transfer(NOBODY, part);
    }

    function owe(address who, uint256 amount) private {
        owed[who] += amount;
        totalOwed += amount;
    }

    function lit(bytes32 id, uint32 amount) private view returns (Glisk storage glisk) {
        glisk = glisks[id];
        require(glisk.author != address(0), NotIgnited());
        require(amount != 0, ZeroAmount());
    }

    function held(Glisk storage glisk, uint256 copies) private view returns (uint256) {
        return reserveFor(stepOf(glisk.preset), copies);
    }

    function feeOf(uint256 zelvar) private pure returns (uint256) {
        return (zelvar * FEE_BPS) / 10_000;
    }

    function monFrom(uint256 zelvar) private view returns (uint256) {
        try pool.getAmountsOut(zelvar, sellPath()) returns (uint256[] memory amounts) {
            return amounts[1];
        } catch {
            return 0;
        }
    }

    /// The founder of the Brethel in whose feed the post stands.
    function founderOf(bytes32 brethel, Inscriptions.Record memory post) private view returns (address) {
        Inscriptions.Record memory charter = inscriptions.recordOf(brethel);
        bool isFeedPost = post.kind == 14 || post.kind == 16;
        require(charter.kind == 11 && !charter.retracted && isFeedPost, BadBrethel());
        require(post.ref == sha256(bytes.concat("zelvar.brethel.feed.v1\n0x", hexOf(brethel))), BadBrethel());
        return charter.author;
    }

    function hexOf(bytes32 value) private pure returns (bytes memory text) {
        bytes16 digits = "0123456789abcdef";
        text = new bytes(64);
        for (uint256 i; i < 64; ++i) text[i] = digits[uint8(value[i / 2] >> (i % 2 == 0 ? 4 : 0)) & 15];
    }

    function buyPath() private view returns (address[] memory path) {
        path = new address[](2);
        (path[0], path[1]) = (pool.WETH(), address(zelvarToken));
    }

    function sellPath() private view returns (address[] memory path) {
        path = new address[](2);
        (path[0], path[1]) = (address(zelvarToken), pool.WETH());
    }

    function filled(bytes32[] memory ids) private view returns (bytes32[] memory, Glisk[] memory found) {
        found = new Glisk[](ids.length);
        for (uint256 i; i < ids.length; ++i) found[i] = glisks[ids[i]];
        return (ids, found);
    }
}
