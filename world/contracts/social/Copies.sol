// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

interface CopiesReceiver {
    function onERC1155Received(address, address, uint256, uint256, bytes calldata) external returns (bytes4);
    function onERC1155BatchReceived(address, address, uint256[] calldata, uint256[] calldata, bytes calldata)
        external
        returns (bytes4);
}

/// Copies of posts as ERC-1155 tokens. A token's id is its post's id as a number.
abstract contract Copies {
    mapping(address owner => mapping(uint256 id => uint256)) public balanceOf;
    mapping(address owner => mapping(address operator => bool)) public isApprovedForAll;
    bool private entered;

    event TransferSingle(
        address indexed operator, address indexed from, address indexed to, uint256 id, uint256 value
    );
    event TransferBatch(
        address indexed operator, address indexed from, address indexed to, uint256[] ids, uint256[] values
    );
    event ApprovalForAll(address indexed owner, address indexed operator, bool approved);

    error BadRecipient();
    error InsufficientBalance();
    error NotAllowed();
    error PaymentFailed();
    error TransferToNonERC1155ReceiverImplementer();

    /// Whoever receives copies or coins may run code of their own.
    modifier once() {
        require(!entered, NotAllowed());
        entered = true;
        _;
        entered = false;
    }

    function supportsInterface(bytes4 id) public pure virtual returns (bool) {
        return id == 0x01ffc9a7 || id == 0xd9b67a26 || id == 0x0e89341c;
    }

    function balanceOfBatch(address[] calldata owners, uint256[] calldata ids)
        external
        view
        returns (uint256[] memory balances)
    {
        require(owners.length == ids.length, NotAllowed());
        balances = new uint256[](owners.length);
        for (uint256 i; i < owners.length; ++i) balances[i] = balanceOf[owners[i]][ids[i]];
    }

    function setApprovalForAll(address operator, bool approved) external {
        isApprovedForAll[msg.sender][operator] = approved;
        emit ApprovalForAll(msg.sender, operator, approved);
    }

    function safeTransferFrom(address from, address to, uint256 id, uint256 value, bytes calldata data) external {
        move(from, to, id, value);
        emit TransferSingle(msg.sender, from, to, id, value);
        if (to.code.length > 0)
            accept(to, abi.encodeCall(CopiesReceiver.onERC1155Received, (msg.sender, from, id, value, data)));
    }

    function safeBatchTransferFrom(
        address from,
        address to,
        uint256[] calldata ids,
        uint256[] calldata values,
        bytes calldata data
    ) external {
        require(ids.length == values.length, NotAllowed());
        for (uint256 i; i < ids.length; ++i) move(from, to, ids[i], values[i]);
        emit TransferBatch(msg.sender, from, to, ids, values);
        if (to.code.length > 0)
            accept(to, abi.encodeCall(CopiesReceiver.onERC1155BatchReceived, (msg.sender, from, ids, values, data)));
    }

    function mintCopies(address to, uint256 id, uint256 value) internal {
        require(to != address(0), BadRecipient());
        balanceOf[to][id] += value;
        emit TransferSingle(msg.sender, address(0), to, id, value);
        if (to.code.length > 0)
            accept(to, abi.encodeCall(CopiesReceiver.onERC1155Received, (msg.sender, address(0), id, value, "")));
    }

    function burnCopies(address from, uint256 id, uint256 value) internal {
        require(balanceOf[from][id] >= value, InsufficientBalance());
        balanceOf[from][id] -= value;
        emit TransferSingle(msg.sender, from, address(0), id, value);
    }

    function pay(address to, uint256 value) internal {
        (bool paid,) = to.call{value: value}("");
        require(paid, PaymentFailed());
    }

    function move(address from, address to, uint256 id, uint256 value) private {
        require(from == msg.sender || isApprovedForAll[from][msg.sender], NotAllowed());
        require(to != address(0), BadRecipient());
        require(balanceOf[from][id] >= value, InsufficientBalance());
        balanceOf[from][id] -= value;
        balanceOf[to][id] += value;
    }

    /// A receiver answers with the selector of the function that it was asked with.
    function accept(address to, bytes memory question) private {
        (bool answered, bytes memory answer) = to.call(question);
        require(
            answered && answer.length >= 32 && abi.decode(answer, (bytes32)) == bytes32(bytes4(question)),
            TransferToNonERC1155ReceiverImplementer()
        );
    }
}
