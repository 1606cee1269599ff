// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {Copies} from "./Copies.sol";
import {Inscriptions} from "./Inscriptions.sol";
import {PostLists} from "./PostLists.sol";

interface PostMarket {
    function isIgnited(bytes32 id) external view returns (bool);
}

/// Sells a fixed number of copies of a post at a fixed price. Only its author opens an edition, once, and its terms stay.
contract Editions is Copies, PostLists {
    uint32 private constant MAX_SUPPLY = 1_000_000;
    uint16 private constant MAX_ROYALTY_BPS = 1000;

    struct Edition {
        address author;
        uint32 supply;
        uint32 minted;
        uint16 royaltyBps;
        bool closed;
        uint64 closesAt;
        uint64 openedAt;
        uint128 price;
    }

    Inscriptions public immutable INSCRIBE;
    PostMarket private immutable market;
    mapping(address author => uint256) public owed;
    mapping(bytes32 id => Edition) private editions;

    event Opened(
        bytes32 indexed id, address indexed author, uint32 supply, uint128 price, uint64 closesAt, uint16 royaltyBps
    );
    event Minted(bytes32 indexed id, address indexed payer, address indexed to, uint32 amount, uint256 paid);
    event Closed(bytes32 indexed id, address indexed author);
    event Withdrawn(address indexed author, uint256 amount);

    error AlreadyOpen();
    error BadDeadline();
    error BadRoyalty();
    error BadSupply();
    error NotAuthor();
    error NotOpen();
    error NothingOwed();
    error OnMarket();
    error PostRetracted();
    error SaleEnded();
    error SoldOut();
    error WrongPayment();

    constructor(Inscriptions inscriptions, PostMarket market_) {
        INSCRIBE = inscriptions;
        market = market_;
    }

    function open(bytes32 root, uint32 supply, uint128 price, uint64 closesAt, uint16 royaltyBps)
        external
        returns (bytes32 id)
    {
        id = INSCRIBE.idOf(msg.sender, root);
        Inscriptions.Record memory post = INSCRIBE.recordOf(id);
        require(post.author == msg.sender, NotAuthor());
        require(!post.retracted, PostRetracted());
        require(editions[id].author == address(0), AlreadyOpen());
        require(!market.isIgnited(id), OnMarket());
        require(supply != 0 && supply <= MAX_SUPPLY, BadSupply());
        require(royaltyBps <= MAX_ROYALTY_BPS, BadRoyalty());
        require(closesAt == 0 || closesAt > block.timestamp, BadDeadline());
        editions[id] = Edition(msg.sender, supply, 0, royaltyBps, false, closesAt, uint64(block.timestamp), price);
        list(id);
        emit Opened(id, msg.sender, supply, price, closesAt, royaltyBps);
    }

    function mint(bytes32 id, uint32 amount, address to) external payable once {
        Edition storage edition = editions[id];
        require(edition.author != address(0), NotOpen());
        require(amount != 0, BadSupply());
        require(!INSCRIBE.recordOf(id).retracted, PostRetracted());
        require(!hasEnded(edition), SaleEnded());
        require(amount <= edition.supply - edition.minted, SoldOut());
        require(msg.value == uint256(edition.price) * amount, WrongPayment());
        edition.minted += amount;
        owed[edition.author] += msg.value;
        emit Minted(id, msg.sender, to, amount, msg.value);
        mintCopies(to, uint256(id), amount);
    }

    function close(bytes32 id) external {
        Edition storage edition = editions[id];
        require(edition.author != address(0), NotOpen());
        require(edition.author == msg.sender, NotAuthor());
        require(!edition.closed, SaleEnded());
        edition.closed = true;
        emit Closed(id, msg.sender);
    }

    function withdraw() external once returns (uint256 amount) {
        amount = owed[msg.sender];
        require(amount != 0, NothingOwed());
        owed[msg.sender] = 0;
        emit Withdrawn(msg.sender, amount);
        pay(msg.sender, amount);
    }

    function editionOf(bytes32 id) external view returns (Edition memory) {
        return editions[id];
    }

    function mintable(bytes32 id) external view returns (bool) {
        Edition storage edition = editions[id];
        return edition.minted < edition.supply && !hasEnded(edition) && !INSCRIBE.recordOf(id).retracted;
    }

    function page(uint256 from, uint256 limit) external view returns (bytes32[] memory, Edition[] memory) {
        return filled(slice(all, from, limit));
    }

    function pageOf(address author, uint256 from, uint256 limit)
        external
        view
        returns (bytes32[] memory, Edition[] memory)
    {
        return filled(slice(byAuthor[author], from, limit));
    }

    /// Clients put the id in place of its name.
    function uri(uint256) external pure returns (string memory) {
        return "data:application/json,{\"name\":\"ZELVAR edition\",\"description\":\"A copy of the post 0x{id}\"}";
    }

    function royaltyInfo(uint256 id, uint256 salePrice) external view returns (address, uint256) {
        Edition storage edition = editions[bytes32(id)];
        return (edition.author, (salePrice * edition.royaltyBps) / 10_000);
    }

    function supportsInterface(bytes4 id) public pure override returns (bool) {
        return id == 0x2a55205a || super.supportsInterface(id);
    }

    function hasEnded(Edition storage edition) private view returns (bool) {
        return edition.closed || (edition.closesAt != 0 && block.timestamp > edition.closesAt);
    }

    function filled(bytes32[] memory ids) private view returns (bytes32[] memory, Edition[] memory found) {
        found = new Edition[](ids.length);
        for (uint256 i; i < ids.length; ++i) found[i] = editions[ids[i]];
        return (ids, found);
    }
}
