// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// Holds the money of pay links. A link's secret is a private key, and its address is the claim key. A claim is signed
/// for one recipient, so whoever relays it or sees it in the mempool can't redirect it. Nobody administers this contract.
contract PayLinkEscrow {
    enum Status { None, Open, Claimed, Cancelled }

    struct Link {
        address token;
        address sender;
        uint256 amount;
        uint64 expiresAt;
        Status status;
    }

    address private constant NATIVE = 0xEeeeeEeeeEeEeeEeEeEeeEEEeeeeEeeeeeeeEEeE;
    bytes32 private constant CLAIM = keccak256("ZelvarPayLink.claim(address claimKey,address to)");

    mapping(address claimKey => Link) public link;
    bool private transient entered;

    event Created(address indexed claimKey, address indexed sender, address token, uint256 amount, uint64 expiresAt, string memo);
    event Claimed(address indexed claimKey, address indexed to);
    event Cancelled(address indexed claimKey);

    modifier nonReentrant() {
        require(!entered, "reentered");
        entered = true;
        _;
        entered = false;
    }

    function create(address claimKey, address token, uint256 amount, uint64 expiresAt, string calldata memo)
        external
        payable
        nonReentrant
    {
        require(claimKey != address(0) && link[claimKey].status == Status.None, "key in use");
        require(amount > 0, "no amount");
        require(expiresAt > block.timestamp, "already expired");
        require(msg.value == (token == NATIVE ? amount : 0), "wrong value");
        link[claimKey] = Link(token, msg.sender, amount, expiresAt, Status.Open);
        if (token != NATIVE) {
            // A token that delivers less would be paid out of other people's links.
            uint256 held = balanceOf(token);
            callToken(token, abi.encodeWithSignature("transferFrom(address,address,uint256)", msg.sender, address(this), amount));
            require(balanceOf(token) == held + amount, "token delivered less");
        }
        emit Created(claimKey, msg.sender, token, amount, expiresAt, memo);
    }

    function claim(address claimKey, address to, bytes calldata signature) external nonReentrant {
        Link storage parked = link[claimKey];
        require(parked.status == Status.Open, "not open");
        require(block.timestamp < parked.expiresAt, "expired");
        require(to != address(0) && to != address(this), "no recipient");
        require(signature.length == 65, "not a signature");
        bytes32 digest = keccak256(abi.encode(CLAIM, block.chainid, address(this), claimKey, to));
        address signer = ecrecover(digest, uint8(signature[64]), bytes32(signature[:32]), bytes32(signature[32:64]));
        require(signer == claimKey, "not signed by the link");
        parked.status = Status.Claimed;
        payOut(parked, to);
        emit Claimed(claimKey, to);
    }

    /// Also after the expiry: that is how an unclaimed link's money comes back.
    function cancel(address claimKey) external nonReentrant {
        Link storage parked = link[claimKey];
        require(parked.status == Status.Open, "not open");
        require(msg.sender == parked.sender, "not the sender");
        parked.status = Status.Cancelled;
        payOut(parked, msg.sender);
        emit Cancelled(claimKey);
    }

    function payOut(Link storage parked, address to) private {
        if (parked.token == NATIVE) {
            (bool taken,) = to.call{value: parked.amount}("");
            require(taken, "recipient refused");
        } else {
            callToken(parked.token, abi.encodeWithSignature("transfer(address,uint256)", to, parked.amount));
        }
    }

    function callToken(address token, bytes memory data) private {
        (bool ran, bytes memory answer) = token.call(data);
        require(ran && (answer.length == 0 || abi.decode(answer, (bool))), "token refused");
    }

    function balanceOf(address token) private view returns (uint256) {
        (bool ran, bytes memory answer) = token.staticcall(abi.encodeWithSignature("balanceOf(address)", address(this)));
        require(ran && answer.length == 32, "not a token");
        return abi.decode(answer, (uint256));
    }
}
