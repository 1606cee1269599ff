// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// Verifies C10, the wallet's hash-based signature: SPHINCS+C over SHA-256 with 13 FORS trees of 2048 leaves below two
/// layers of 512 one-time keys, in 4008 bytes. That takes about 360 hashes, and an account is created and checked within
/// 450,000 gas: hence the assembly.
///
/// Every hash reads a preimage of the seed (16 bytes, then 48 zeros), an address (22 bytes) and an input, and counts with
/// its first 16 bytes. The preimage of single nodes and pairs lies at 0x80 with its input at 0xd6, that of lists at 0x200
/// with its input at 0x256. An address is stored as a word that ends where the input begins.
contract C10Verifier {
    /// The two halves of the public key are the upper 16 bytes of their words.
    function verify(bytes32 pkSeed, bytes32 pkRoot, bytes32 message, bytes calldata signature)
        external
        view
        returns (bool)
    {
        if (signature.length != 4008 || uint128(uint256(pkSeed)) != 0 || uint128(uint256(pkRoot)) != 0) return false;
        // Solidity has allocated nothing, and gets no say after this: all memory from 0x80 on is free.
        assembly {
            // From a leaf to its root, of which it gives the place. A node lies in the left or the right half of the
            // pair, as its index is even or odd. `index` counts through all leaves that share the address.
            function climb(index, path, height, position) -> node, ok {
                ok := 1
                node := add(0xd6, shl(4, and(index, 1)))
                position := add(position, shl(32, 1))
                for { let end := add(path, shl(4, height)) } lt(path, end) { path := add(path, 16) } {
                    calldatacopy(sub(0x1bc, node), path, 16)
                    index := shr(1, index)
                    node := add(0xd6, shl(4, and(index, 1)))
                    mstore(0xb6, or(position, index))
                    ok := and(ok, staticcall(gas(), 2, 0x80, 118, node, 16))
                    position := add(position, shl(32, 1))
                }
            }

            // From the node at 0xd6 to the root of the tree above it, which replaces it. `part` is the layer's 836 bytes
            // of the signature: 43 chain values, a counter that makes the digits' sum 205, and the path.
            function signedBy(part, tree, keyPair) -> ok {
                let key := or(tree, shl(64, keyPair))
                calldatacopy(0xe6, add(part, 688), 4)
                mstore(0xb6, key)
                ok := staticcall(gas(), 2, 0x80, 106, 0, 32)
                let digits := mload(0)
                let sum := 0
                let list := 0x256
                for { let shift := 253 } gt(shift, 124) { shift := sub(shift, 3) } {
                    let digit := and(shr(shift, digits), 7)
                    sum := add(sum, digit)
                    calldatacopy(0xd6, part, 16)
                    part := add(part, 16)
                    for { let step := add(key, digit) let end := add(key, 7) } lt(step, end) { step := add(step, 1) } {
                        mstore(0xb6, step)
                        ok := and(ok, staticcall(gas(), 2, 0x80, 102, 0xd6, 16))
                    }
                    mstore(list, mload(0xd6))
                    list := add(list, 16)
                    key := add(key, shl(32, 1))
                }
                mstore(0x236, or(or(tree, shl(64, keyPair)), shl(96, 1)))
                ok := and(ok, staticcall(gas(), 2, 0x200, 774, add(0xd6, shl(4, and(keyPair, 1))), 16))
                let root, climbed := climb(keyPair, add(part, 4), 9, or(tree, shl(96, 2)))
                ok := and(and(ok, climbed), eq(sum, 205))
            }

            let start := signature.offset
            mstore(0x80, pkSeed)
            mstore(0xa0, pkRoot)
            calldatacopy(0xc0, start, 16)
            mstore(0xe0, message)
            mstore(0x100, not(0))
            let ok := staticcall(gas(), 2, 0x80, 160, 0, 32)
            let digest := mload(0)
            mstore(0xa0, 0)
            mstore(0x200, pkSeed)

            // The signer searched a digest that picks leaf 0 of the last FORS tree: its one leaf stands for its root.
            ok := and(ok, iszero(and(shr(113, digest), 0x7ff)))
            if ok {
                let keyPair := and(shr(95, digest), 0x1ff)
                let tree := and(shr(104, digest), 0x1ff)
                let position := or(or(shl(104, tree), shl(64, keyPair)), shl(96, 3))
                for { let t := 0 } lt(t, 13) { t := add(t, 1) } {
                    let leaf := or(shl(11, t), and(shr(sub(245, mul(11, t)), digest), 0x7ff))
                    let node := add(0xd6, shl(4, and(leaf, 1)))
                    calldatacopy(0xd6, add(start, add(16, shl(4, t))), 16)
                    mstore(0xb6, or(position, leaf))
                    ok := and(ok, staticcall(gas(), 2, 0x80, 102, node, 16))
                    if lt(t, 12) {
                        let climbed
                        node, climbed := climb(leaf, add(start, add(224, mul(176, t))), 11, position)
                        ok := and(ok, climbed)
                    }
                    mstore(add(0x256, shl(4, t)), mload(node))
                }
                mstore(0x236, or(or(shl(104, tree), shl(64, keyPair)), shl(96, 4)))
                ok := and(ok, staticcall(gas(), 2, 0x200, 294, 0xd6, 16))
                ok := and(ok, signedBy(add(start, 2336), shl(104, tree), keyPair))
                ok := and(ok, signedBy(add(start, 3172), shl(168, 1), tree))
                ok := and(ok, eq(shr(128, mload(0xd6)), shr(128, pkRoot)))
            }
            mstore(0, ok)
            return(0, 32)
        }
    }
}
