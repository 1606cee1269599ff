// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// The identity half of ERC-8004: each agent is a token of its owner, with a registration document and facts about it.
/// Only what readers and the reputation registry ask of it; tokens don't move here.
contract IdentityRegistry {
    mapping(uint256 agentId => address) private owners;
    mapping(uint256 agentId => string) private uris;
    mapping(uint256 agentId => mapping(string key => bytes)) private facts;
    uint256 private lastId;

    event Registered(uint256 indexed agentId, string agentURI, address indexed owner);
    event MetadataSet(
        uint256 indexed agentId, string indexed indexedMetadataKey, string metadataKey, bytes metadataValue
    );

    error NotTheOwner();
    error ERC721NonexistentToken(uint256 tokenId);

    /// Ids count from the one given, so that an agent of the outside world can keep its own.
    constructor(uint256 firstId) {
        lastId = firstId - 1;
    }

    function register(string calldata agentURI) external returns (uint256 agentId) {
        agentId = ++lastId;
        owners[agentId] = msg.sender;
        uris[agentId] = agentURI;
        emit Registered(agentId, agentURI, msg.sender);
    }

    function setMetadata(uint256 agentId, string calldata key, bytes calldata value) external {
        require(ownerOf(agentId) == msg.sender, NotTheOwner());
        facts[agentId][key] = value;
        emit MetadataSet(agentId, key, key, value);
    }

    function ownerOf(uint256 agentId) public view returns (address owner) {
        owner = owners[agentId];
        require(owner != address(0), ERC721NonexistentToken(agentId));
    }

    function tokenURI(uint256 agentId) external view returns (string memory) {
        ownerOf(agentId);
        return uris[agentId];
    }

    function getMetadata(uint256 agentId, string calldata key) external view returns (bytes memory) {
        return facts[agentId][key];
    }
}
