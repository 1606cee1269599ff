// A link's secret is a secp256k1 key and its address is the claim key. Whoever knows the secret can take the money;
// whoever only sees a claim can't, because it is signed for one recipient.

import { secp256k1 } from '@noble/curves/secp256k1.js'
import {
  concatHex,
  encodeAbiParameters,
  keccak256,
  parseAbi,
  parseAbiItem,
  parseAbiParameters,
  toHex,
} from 'viem'
import { getCode, readContract } from 'viem/actions'
import { publicKeyToAddress } from 'viem/utils'

import { evmClient } from '#chains/evm/evmClient.ts'
import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import { PAYLINK_ESCROW } from '#config/deployment/payLinks.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { linkT as t } from './texts.ts'

export const ESCROW_ABI = parseAbi([
  'function create(address claimKey, address token, uint256 amount, uint64 expiresAt, string memo) payable',
  'function claim(address claimKey, address to, bytes signature)',
  'function cancel(address claimKey)',
  'function link(address claimKey) view returns (address token, address sender, uint256 amount, uint64 expiresAt, uint8 status)',
])
export const CLAIMED_EVENT = parseAbiItem('event Claimed(address indexed claimKey, address indexed to)')

const STATUSES = ['none', 'open', 'claimed', 'cancelled'] as const
export type PayLinkStatus = (typeof STATUSES)[number]

export interface ParkedLink {
  readonly token: Hex
  readonly sender: Hex
  readonly amount: bigint
  /** In seconds. */
  readonly expiresAt: number
  readonly status: PayLinkStatus
}

export function escrowAddress(): Hex {
  if (!PAYLINK_ESCROW) throw new UserError(t('pay.claim.notLive'))
  return PAYLINK_ESCROW
}

/** Throws when Monad doesn't say. */
export async function payLinkEscrowLive(): Promise<boolean> {
  return (
    PAYLINK_ESCROW !== '' && (await getCode(monadPublicClient(), { address: PAYLINK_ESCROW })) !== undefined
  )
}

export async function readPayLink(claimKey: Hex, chain = monad()): Promise<ParkedLink> {
  const [token, sender, amount, expiresAt, status] = await readContract(evmClient(chain), {
    address: escrowAddress(),
    abi: ESCROW_ABI,
    functionName: 'link',
    args: [claimKey],
  })
  return { token, sender, amount, expiresAt: Number(expiresAt), status: STATUSES[status] ?? 'none' }
}

export function isClaimable({ status, expiresAt }: Pick<ParkedLink, 'status' | 'expiresAt'>): boolean {
  return status === 'open' && Date.now() < expiresAt * 1000
}

export function newClaimKey(): { secret: Hex; claimKey: Hex } {
  const secret = toHex(secp256k1.utils.randomSecretKey())
  return { secret, claimKey: claimKeyOf(secret) }
}

export function claimKeyOf(secret: Hex): Hex {
  return publicKeyToAddress(toHex(secp256k1.getPublicKey(hexToBytes(secret), false)))
}

export function signClaim(secret: Hex, to: Hex): Hex {
  const claim = encodeAbiParameters(parseAbiParameters('bytes32, uint256, address, address, address'), [
    keccak256(toHex('ZelvarPayLink.claim(address claimKey,address to)')),
    BigInt(monad().chainId ?? 0),
    escrowAddress(),
    claimKeyOf(secret),
    to,
  ])
  const signed = secp256k1.sign(keccak256(claim, 'bytes'), hexToBytes(secret), {
    prehash: false,
    format: 'recovered',
  })
  return concatHex([toHex(signed.subarray(1)), toHex(27 + (signed[0] ?? 0))])
}
