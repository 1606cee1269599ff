// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {PostLists} from "./PostLists.sol";

/// Keeps posts for good. Their bytes lie in transaction inputs; the contract keeps each chunk's digest and block, so that
/// readers find and check them. A post is named by its author and the Merkle root over its chunks. There is no owner.
contract Inscriptions is PostLists {
    uint32 private constant MAX_CHUNKS = 1024;

    struct Record {
        address author;
        uint64 blockNumber;
        uint32 chunks;
        uint64 size;
        uint64 timestamp;
        uint8 kind;
        bool retracted;
        bytes32 root;
        bytes32 ref;
    }

    struct StoredChunk {
        bytes32 digest;
        uint64 blockNumber;
        uint32 size;
    }

    uint256 public totalBytes;
    mapping(bytes32 id => Record) private records;
    mapping(bytes32 id => mapping(uint32 index => StoredChunk)) private chunks;
    mapping(bytes32 ref => bytes32[]) private byRef;

    event Chunk(bytes32 indexed id, uint32 indexed index, bytes32 digest, uint32 size);
    event Inscribed(
        bytes32 indexed id,
        address indexed author,
        bytes32 indexed ref,
        bytes32 root,
        uint32 chunks,
        uint64 size,
        uint8 kind
    );
    event Retracted(bytes32 indexed id, address indexed author);

    error AlreadyPublished();
    error AlreadyStored();
    error BadChunk();
    error Incomplete();
    error NotPublished();
    error RootMismatch();

    function put(bytes32 root, uint32 index, bytes32 expected, bytes calldata data) external {
        bytes32 id = idOf(msg.sender, root);
        require(chunks[id][index].size == 0, AlreadyStored());
        require(index < MAX_CHUNKS && sha256(data) == expected, BadChunk());
        store(id, index, expected, data.length);
    }

    function publish(bytes32 root, uint32 count, uint8 kind, bytes32 ref) external returns (bytes32 id) {
        id = idOf(msg.sender, root);
        require(count != 0 && count <= MAX_CHUNKS, Incomplete());
        bytes32[] memory level = new bytes32[](count);
        uint64 size;
        for (uint32 i; i < count; ++i) {
            StoredChunk storage chunk = chunks[id][i];
            require(chunk.size != 0, Incomplete());
            level[i] = leaf(chunk.digest);
            size += chunk.size;
        }
        require(fold(level) == root, RootMismatch());
        record(id, root, count, size, kind, ref);
    }

    function inscribe(uint8 kind, bytes32 ref, bytes calldata data) external returns (bytes32 id) {
        bytes32 digest = sha256(data);
        bytes32 root = leaf(digest);
        id = idOf(msg.sender, root);
        store(id, 0, digest, data.length);
        record(id, root, 1, uint64(data.length), kind, ref);
    }

    function retract(bytes32 root) external {
        bytes32 id = idOf(msg.sender, root);
        require(records[id].author != address(0), NotPublished());
        records[id].retracted = true;
        emit Retracted(id, msg.sender);
    }

    function idOf(address author, bytes32 root) public pure returns (bytes32) {
        return keccak256(abi.encode(author, root));
    }

    function recordOf(bytes32 id) external view returns (Record memory) {
        return records[id];
    }

    function chunksOf(bytes32 id, uint32 from, uint32 limit)
        external
        view
        returns (bytes32[] memory digests, uint64[] memory blocks, uint32[] memory sizes)
    {
        uint256 count = within(records[id].chunks, from, limit);
        digests = new bytes32[](count);
        blocks = new uint64[](count);
        sizes = new uint32[](count);
        for (uint32 i; i < count; ++i) {
            StoredChunk storage chunk = chunks[id][from + i];
            (digests[i], blocks[i], sizes[i]) = (chunk.digest, chunk.blockNumber, chunk.size);
        }
    }

    /// Also of a post that isn't published yet, so that its author can go on.
    function storedMask(address author, bytes32 root, uint32 count) external view returns (bool[] memory stored) {
        bytes32 id = idOf(author, root);
        stored = new bool[](count);
        for (uint32 i; i < count; ++i) stored[i] = chunks[id][i].size != 0;
    }

    function countOfRef(bytes32 ref) external view returns (uint256) {
        return byRef[ref].length;
    }

    function page(uint256 from, uint256 limit) external view returns (bytes32[] memory, Record[] memory) {
        return filled(slice(all, from, limit));
    }

    function pageOf(address author, uint256 from, uint256 limit)
        external
        view
        returns (bytes32[] memory, Record[] memory)
    {
        return filled(slice(byAuthor[author], from, limit));
    }

    function pageOfRef(bytes32 ref, uint256 from, uint256 limit)
        external
        view
        returns (bytes32[] memory, Record[] memory)
    {
        return filled(slice(byRef[ref], from, limit));
    }

    /// Whether the digest is the post's chunk at that index. The proof holds the sibling of each level that has one.
    function verify(bytes32 root, uint32 index, bytes32 digest, bytes32[] calldata proof, uint32 leaves)
        external
        pure
        returns (bool)
    {
        if (index >= leaves) return false;
        bytes32 hash = leaf(digest);
        uint256 used;
        for (; leaves > 1; leaves = (leaves + 1) / 2) {
            bool isLeft = index % 2 == 0;
            if (!isLeft || index + 1 < leaves) {
                if (used == proof.length) return false;
                bytes32 sibling = proof[used++];
                hash = isLeft ? node(hash, sibling) : node(sibling, hash);
            }
            index /= 2;
        }
        return used == proof.length && hash == root;
    }

    function store(bytes32 id, uint32 index, bytes32 digest, uint256 size) private {
        require(size != 0 && size <= type(uint32).max, BadChunk());
        chunks[id][index] = StoredChunk(digest, uint64(block.number), uint32(size));
        totalBytes += size;
        emit Chunk(id, index, digest, uint32(size));
    }

    function record(bytes32 id, bytes32 root, uint32 count, uint64 size, uint8 kind, bytes32 ref) private {
        require(records[id].author == address(0), AlreadyPublished());
        records[id] = Record({
            author: msg.sender,
            blockNumber: uint64(block.number),
            chunks: count,
            size: size,
            timestamp: uint64(block.timestamp),
            kind: kind,
            retracted: false,
            root: root,
            ref: ref
        });
        list(id);
        byRef[ref].push(id);
        emit Inscribed(id, msg.sender, ref, root, count, size, kind);
    }

    function filled(bytes32[] memory ids) private view returns (bytes32[] memory, Record[] memory found) {
        found = new Record[](ids.length);
        for (uint256 i; i < ids.length; ++i) found[i] = records[ids[i]];
        return (ids, found);
    }

    /// The tree of RFC 6962: an odd last node goes up as it is.
    function fold(bytes32[] memory level) private pure returns (bytes32) {
        for (uint256 count = level.length; count > 1; count = (count + 1) / 2) {
            for (uint256 i; i < count; i += 2) {
                level[i / 2] = i + 1 < count ? node(level[i], level[i + 1]) : level[i];
            }
        }
        return level[0];
    }

    function leaf(bytes32 digest) private pure returns (bytes32) {
        return sha256(abi.encodePacked(bytes1(0), digest));
    }

    function node(bytes32 left, bytes32 right) private pure returns (bytes32) {
        return sha256(abi.encodePacked(bytes1(uint8(1)), left, right));
    }
}
