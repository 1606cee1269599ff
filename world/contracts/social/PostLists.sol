// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// The ids of posts in the order in which they came: all of them, and each author's.
abstract contract PostLists {
    bytes32[] internal all;
    mapping(address author => bytes32[]) internal byAuthor;

    function total() external view returns (uint256) {
        return all.length;
    }

    function countOf(address author) external view returns (uint256) {
        return byAuthor[author].length;
    }

    function list(bytes32 id) internal {
        all.push(id);
        byAuthor[msg.sender].push(id);
    }

    function slice(bytes32[] storage listed, uint256 from, uint256 limit) internal view returns (bytes32[] memory ids) {
        ids = new bytes32[](within(listed.length, from, limit));
        for (uint256 i; i < ids.length; ++i) ids[i] = listed[from + i];
    }

    function within(uint256 length, uint256 from, uint256 limit) internal pure returns (uint256) {
        uint256 left = from < length ? length - from : 0;
        return limit < left ? limit : left;
    }
}
