// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {P} from "../stark/Field.sol";
import {IStarkVerifier, UpdateStatement} from "../stark/IStarkVerifier.sol";

interface IERC721 {
    function transferFrom(address from, address to, uint256 tokenId) external;
}

interface IERC1155 {
    function safeTransferFrom(address from, address to, uint256 id, uint256 value, bytes calldata data) external;
}

/// Holds tokens for tags instead of addresses. Whoever proves to know a tag's secret passes its relic to another tag, or
/// releases the token. The proof is that of a balance update in which every amount is zero.
contract Cindreval {
    struct Relic {
        address collection;
        uint256 id;
        /// 0 for a token that can't be divided.
        uint256 amount;
        uint256 tag;
    }

    struct Move {
        uint256 relicId;
        uint256 newTag;
        address withdrawTo;
        uint64 deadline;
        uint256 newCommit;
        uint256 newSelfCt;
        uint256 noteCommit;
    }

    bytes32 public constant DOMAIN = "ZELVAR-CINDREVAL-V1";
    uint256 public constant FEE = 1 ether;
    IStarkVerifier public immutable VERIFIER;
    address payable private immutable treasury;

    /// The relic sealed under a tag, and the one passed to it.
    mapping(uint256 tag => uint256) public sealedOf;
    mapping(uint256 tag => uint256) public passedOf;
    /// Tags from which a relic has moved. None receives another, so no old proof ever holds again.
    mapping(uint256 tag => bool) public spent;
    mapping(uint256 relicId => Relic) private relics;
    uint256 private lastId;

    constructor(IStarkVerifier verifier, address payable treasury_) {
        VERIFIER = verifier;
        treasury = treasury_;
    }

    function relic(uint256 relicId) external view returns (Relic memory) {
        return relics[relicId];
    }

    /// Seals a token under the tag that came with its transfer.
    function onERC721Received(address, address, uint256 id, bytes calldata tag) external returns (bytes4) {
        seal(id, 0, tag);
        return this.onERC721Received.selector;
    }

    function onERC1155Received(address, address, uint256 id, uint256 amount, bytes calldata tag)
        external
        returns (bytes4)
    {
        require(amount > 0, "nothing to seal");
        seal(id, amount, tag);
        return this.onERC1155Received.selector;
    }

    function move(Move calldata m, bytes calldata proof) external payable {
        Relic storage moved = relics[m.relicId];
        (address collection, uint256 id, uint256 amount, uint256 tag) =
            (moved.collection, moved.id, moved.amount, moved.tag);
        require(msg.value == FEE, "wrong fee");
        require(block.timestamp <= m.deadline, "too late");
        require(tag != 0, "no such relic");
        require((m.newTag == 0) != (m.withdrawTo == address(0)), "pass or release");
        VERIFIER.verify(statementOf(m, tag), proof);

        spent[tag] = true;
        moved.tag = m.newTag;
        if (m.newTag != 0) {
            require(m.newTag < P && passedOf[m.newTag] == 0 && !spent[m.newTag], "tag in use");
            passedOf[m.newTag] = m.relicId;
        } else if (amount == 0) {
            IERC721(collection).transferFrom(address(this), m.withdrawTo, id);
        } else {
            IERC1155(collection).safeTransferFrom(address(this), m.withdrawTo, id, amount, "");
        }
        (bool paid,) = treasury.call{value: msg.value}("");
        require(paid, "fee refused");
    }

    function seal(uint256 id, uint256 amount, bytes calldata data) private {
        uint256 tag = abi.decode(data, (uint256));
        require(data.length == 32 && tag != 0 && tag < P, "no tag");
        require(sealedOf[tag] == 0 && !spent[tag], "tag in use");
        sealedOf[tag] = ++lastId;
        relics[lastId] = Relic(msg.sender, id, amount, tag);
    }

    function statementOf(Move calldata m, uint256 tag) private view returns (UpdateStatement memory s) {
        (s.ownerTag, s.recipientTag) = (tag, tag);
        s.context = uint256(keccak256(abi.encode(DOMAIN, block.chainid, address(this), m.relicId))) % P;
        for (uint256 i; i < 8; ++i) s.pendingKind[i] = 2;
        (s.newCommit, s.newSelfCt, s.noteCommit) = (m.newCommit, m.newSelfCt, m.noteCommit);
        s.binding = keccak256(abi.encode(DOMAIN, m.relicId, m.newTag, m.withdrawTo, m.deadline));
    }
}
