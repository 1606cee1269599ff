// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// A directory of mail keys and handles, and buckets into which anyone may post. Bundles and payloads live in logs; the
/// contract only remembers in which blocks, so that readers never scan the chain. It has no owner.
contract ZelvarMail {
    uint256 private constant MAX_PAYLOAD = 16640;

    struct Record {
        bytes32 bundleHash;
        uint64 publishedAt;
        uint32 version;
        uint64 id;
        string handle;
    }

    mapping(address owner => Record) public lookup;
    mapping(string handle => address) public resolve;
    mapping(uint64 id => address) public ownerOf;
    mapping(bytes32 bucket => uint64[]) private blocks;
    uint64 private lastId;

    event Published(address indexed owner, bytes bundle, bytes selfSig, uint32 version);
    event Claimed(address indexed owner, uint64 indexed id, string handle);
    event Envelope(bytes32 indexed bucket, bytes payload);

    error BadBundle();
    error BadHandle();
    error BadPayload();
    error HandleTaken();
    error NoHandle();
    error NotPublished();

    /// The bundle must name the sender, so nobody publishes another's keys as their own. Readers check the
    /// self-signature: a post-quantum one costs too much to verify here.
    function publish(bytes calldata bundle, bytes calldata selfSig) external {
        require(bundle.length >= 91 && address(bytes20(bundle[3:23])) == msg.sender, BadBundle());
        Record storage record = lookup[msg.sender];
        record.bundleHash = sha256(bytes.concat("zelvar-mail/v1/bundle", bundle));
        record.publishedAt = uint64(block.number);
        emit Published(msg.sender, bundle, selfSig, ++record.version);
    }

    /// Frees the sender's earlier handle. The first claim also gives a numbered id, which is theirs for good.
    function claim(string calldata handle) external {
        Record storage record = lookup[msg.sender];
        require(record.publishedAt != 0, NotPublished());
        require(isHandle(bytes(handle)), BadHandle());
        delete resolve[record.handle];
        require(resolve[handle] == address(0), HandleTaken());
        resolve[handle] = msg.sender;
        record.handle = handle;
        if (record.id == 0) {
            record.id = ++lastId;
            ownerOf[record.id] = msg.sender;
        }
        emit Claimed(msg.sender, record.id, handle);
    }

    function release() external {
        Record storage record = lookup[msg.sender];
        require(bytes(record.handle).length != 0, NoHandle());
        delete resolve[record.handle];
        delete record.handle;
    }

    function post(bytes32 bucket, bytes calldata payload) public {
        require(payload.length != 0 && payload.length <= MAX_PAYLOAD, BadPayload());
        uint64[] storage listed = blocks[bucket];
        if (listed.length == 0 || listed[listed.length - 1] != block.number) listed.push(uint64(block.number));
        emit Envelope(bucket, payload);
    }

    function postMany(bytes32[] calldata buckets, bytes[] calldata payloads) external {
        require(buckets.length != 0 && buckets.length == payloads.length, BadPayload());
        for (uint256 i; i < buckets.length; ++i) post(buckets[i], payloads[i]);
    }

    function blockCount(bytes32 bucket) external view returns (uint256) {
        return blocks[bucket].length;
    }

    /// Each block once, oldest first. The slice is shorter at the end of the list.
    function blocksOf(bytes32 bucket, uint256 from, uint256 limit) external view returns (uint64[] memory slice) {
        uint64[] storage listed = blocks[bucket];
        uint256 left = from < listed.length ? listed.length - from : 0;
        slice = new uint64[](limit < left ? limit : left);
        for (uint256 i; i < slice.length; ++i) slice[i] = listed[from + i];
    }

    /// 3 to 24 lower-case letters, digits and underscores.
    function isHandle(bytes calldata text) private pure returns (bool) {
        if (text.length < 3 || text.length > 24) return false;
        for (uint256 i; i < text.length; ++i) {
            bytes1 c = text[i];
            if (!((c >= "a" && c <= "z") || (c >= "0" && c <= "9") || c == "_")) return false;
        }
        return true;
    }
}
