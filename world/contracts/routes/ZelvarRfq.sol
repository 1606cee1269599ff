// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {WrappedCoin} from "../WrappedCoin.sol";
import {Payments} from "./Payments.sol";

/// Settles a market maker's signed quote, once, and keeps the service fee. Makers hold the coin wrapped.
contract ZelvarRfq {
    struct Quote {
        address maker;
        address taker;
        address tokenIn;
        address tokenOut;
        uint256 amountIn;
        uint256 amountOut;
        uint256 expiry;
        uint256 nonce;
    }

    uint256 private constant FEE_BPS = 40;
    bytes32 private constant DOMAIN = keccak256("EIP712Domain(string name,string version,uint256 chainId,address verifyingContract)");
    bytes32 private constant QUOTE = keccak256("Quote(address maker,address taker,address tokenIn,address tokenOut,uint256 amountIn,uint256 amountOut,uint256 expiry,uint256 nonce)");

    WrappedCoin private immutable wrapped;
    address private immutable feeRecipient;
    mapping(address => mapping(uint256 => bool)) public filled;

    constructor(WrappedCoin wrapped_, address feeRecipient_) {
        wrapped = wrapped_;
        feeRecipient = feeRecipient_;
    }

    receive() external payable {}

    function fill(Quote calldata q, bytes calldata sig, address recipient, uint256 minNetOut) external payable returns (uint256 net) {
        require(block.timestamp <= q.expiry, "QuoteExpired");
        require(q.taker == address(0) || q.taker == msg.sender, "WrongTaker");
        require(q.maker != address(0) && signerOf(q, sig) == q.maker, "BadSignature");
        require(!filled[q.maker][q.nonce], "AlreadyFilled");
        require(msg.value == (q.tokenIn == address(0) ? q.amountIn : 0), "BadValue");
        filled[q.maker][q.nonce] = true;
        net = q.amountOut - (q.amountOut * FEE_BPS) / 10_000;
        require(net >= minNetOut, "InsufficientOutput");

        if (q.tokenIn == address(0)) {
            wrapped.deposit{value: q.amountIn}();
            Payments.pay(address(wrapped), q.maker, q.amountIn);
        } else Payments.take(q.tokenIn, msg.sender, q.maker, q.amountIn);

        Payments.take(q.tokenOut == address(0) ? address(wrapped) : q.tokenOut, q.maker, address(this), q.amountOut);
        if (q.tokenOut == address(0)) wrapped.withdraw(q.amountOut);
        Payments.pay(q.tokenOut, feeRecipient, q.amountOut - net);
        Payments.pay(q.tokenOut, recipient, net);
    }

    function signerOf(Quote calldata q, bytes calldata sig) private view returns (address) {
        if (sig.length != 65) return address(0);
        bytes32 domain = keccak256(abi.encode(DOMAIN, keccak256("ZelvarRFQ"), keccak256("1"), block.chainid, address(this)));
        bytes32 digest = keccak256(abi.encodePacked("\x19\x01", domain, keccak256(abi.encode(QUOTE, q))));
        return ecrecover(digest, uint8(sig[64]), bytes32(sig[:32]), bytes32(sig[32:64]));
    }
}
