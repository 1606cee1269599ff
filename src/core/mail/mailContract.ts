import { parseAbi } from 'viem'

import { mail } from '#config/deployment/mail.ts'

/** The mail contract is on Monad, and the mail key signs for no other chain. */
export const MAIL_CHAIN_ID = 143

/** Its buckets also carry pairing envelopes, stealth announcements and the password vault. */
export const MAIL_ABI = parseAbi([
  'function lookup(address owner) view returns (bytes32 bundleHash, uint64 publishedAt, uint32 version, uint64 id, string handle)',
  'function resolve(string handle) view returns (address)',
  'function ownerOf(uint64 id) view returns (address)',
  'function blockCount(bytes32 bucket) view returns (uint256)',
  'function blocksOf(bytes32 bucket, uint256 from, uint256 limit) view returns (uint64[])',
  'function publish(bytes bundle, bytes selfSig)',
  'function claim(string handle)',
  'function release()',
  'function post(bytes32 bucket, bytes payload)',
  'function postMany(bytes32[] buckets, bytes[] payloads)',
  'event Published(address indexed owner, bytes bundle, bytes selfSig, uint32 version)',
  'event Envelope(bytes32 indexed bucket, bytes payload)',
  'event Claimed(address indexed owner, uint64 indexed id, string handle)',
  'error BadBundle()',
  'error BadHandle()',
  'error BadPayload()',
  'error HandleTaken()',
  'error NoHandle()',
  'error NotPublished()',
])

export function isMailContract(address: string | null | undefined): boolean {
  return mail.contract !== '' && address?.toLowerCase() === mail.contract.toLowerCase()
}
