// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

import {KeyRegistry} from "./KeyRegistry.sol";
import {Registry} from "./Registry.sol";
import {AMOUNT_BOUND} from "./Vault.sol";
import {WrapperV3} from "./WrapperV3.sol";

/// Also knows bearer accounts: nobody's address, but an address that follows from a key, a token and a least deposit.
contract RegistryV3 is KeyRegistry {
    struct Bearer { address token; uint256 floor; }

    mapping(address => Bearer) private bearers;

    constructor(address wrappedCoin_, address verifier_) Registry(wrappedCoin_, verifier_) {}

    function registerBearer(uint256 tag, bytes calldata kemKey, address token, uint256 floor)
        external
        returns (address made)
    {
        require(token != address(0) && floor < AMOUNT_BOUND, "token or floor");
        made = bearerAddress(tag, keccak256(kemKey), token, floor);
        enter(made, tag, kemKey);
        bearers[made] = Bearer(token, floor);
    }

    function bearerAddress(uint256 tag, bytes32 kemKeyHash, address token, uint256 floor) public view returns (address) {
        bytes32 label = "ZELVAR-TAVRISK-V3";
        bytes memory named = abi.encode(label, block.chainid, address(this), tag, kemKeyHash, token, floor);
        return address(uint160(uint256(keccak256(named))));
    }

    function accountOf(address who) external view returns (uint256 tag, address bearerToken, uint256 bearerFloor) {
        return (keyOf[who].tag, bearers[who].token, bearers[who].floor);
    }

    function wrapperCode() internal pure override returns (bytes memory) {
        return type(WrapperV3).creationCode;
    }
}
