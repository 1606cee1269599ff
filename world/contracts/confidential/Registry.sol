// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// Makes one wrapper for each token, at an address that follows from the registry's and the token's alone.
abstract contract Registry {
    address internal immutable wrappedCoin;
    address internal immutable verifier;

    mapping(address token => address) public wrappers;

    constructor(address wrappedCoin_, address verifier_) {
        (wrappedCoin, verifier) = (wrappedCoin_, verifier_);
    }

    function wrapperOf(address token) external view returns (address) {
        return wrappers[token];
    }

    /// A wrapper's own code may change without moving it: CREATE2 places sixteen fixed bytes that CREATE what they are
    /// called with, and the first contract that they make has an address of their own making.
    function create(address token) external returns (address wrapper) {
        require(token.code.length > 0 && wrappers[token] == address(0), "no token, or it has one");
        bytes memory maker = hex"67363d3d37363d34f03d5260086018f3";
        bytes32 salt = bytes32(uint256(uint160(token)));
        address made;
        assembly { made := create2(0, add(maker, 32), mload(maker), salt) }
        (bool done, ) = made.call(codeFor(token));
        wrapper = address(uint160(uint256(keccak256(abi.encodePacked(hex"d694", made, hex"01")))));
        require(done && wrapper.code.length > 0, "not created");
        wrappers[token] = wrapper;
    }

    /// Creation code with its arguments: token, wrapped coin, registry, verifier.
    function codeFor(address token) private view returns (bytes memory) {
        return bytes.concat(wrapperCode(), abi.encode(token, wrappedCoin, address(this), verifier));
    }

    function wrapperCode() internal pure virtual returns (bytes memory);
}
