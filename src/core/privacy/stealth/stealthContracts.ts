/*
 * Holds the announcer's address and the parsed ABIs with which contract calls are encoded and logs
 * decoded.
 */
import { parseAbi } from 'viem'

/** The ERC-5564 singleton. */
export const STEALTH_ANNOUNCER_ADDRESS = '0x55649E01B5Df198D18D95b5cc5051630cfD45564'

/**
 * The key and the metadata are not indexed and so arrive whole; an indexed `bytes` would leave
 * only its hash in the log.
 */
export const STEALTH_ANNOUNCER_ABI = parseAbi([
  'function announce(uint256 schemeId, address stealthAddress, bytes ephemeralPubKey, bytes metadata)',
  'event Announcement(uint256 indexed schemeId, address indexed stealthAddress, address indexed caller, bytes ephemeralPubKey, bytes metadata)',
])

/** ERC-6538, at `STEALTH_REGISTRY_ADDRESS`. */
export const STEALTH_REGISTRY_ABI = parseAbi([
  'function registerKeys(uint256 schemeId, bytes stealthMetaAddress)',
  'function stealthMetaAddressOf(address registrant, uint256 schemeId) view returns (bytes)',
  'event StealthMetaAddressSet(address indexed registrant, uint256 indexed schemeId, bytes stealthMetaAddress)',
])
