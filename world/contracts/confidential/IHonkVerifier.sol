// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

/// What the proving backend's generated verifiers offer. They revert on a bad proof.
interface IHonkVerifier {
    function verify(bytes calldata proof, bytes32[] calldata publicInputs) external view returns (bool);
}
