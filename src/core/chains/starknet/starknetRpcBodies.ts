// Version-3 transactions as nodes take them. Without a signature they are queries: good for an estimate, never for a block.

import { feltToHex } from './starknetAddressText.ts'
import type { StarknetResourceBound, StarknetResourceBounds } from './starknetTransaction.ts'

/** The text SN_MAIN. */
export const STARKNET_CHAIN_ID = '0x534e5f4d41494e'
/**
 * Version 3 plus 2^128, the offset by which Starknet marks a transaction as a query.
 */
const STARKNET_QUERY_VERSION = '0x100000000000000000000000000000003'

export interface StarknetInvoke {
  readonly senderAddress: string
  readonly calldata: readonly string[]
  readonly nonce: bigint
}

export interface StarknetDeploy {
  readonly classHash: string
  readonly salt: string
  readonly constructorCalldata: readonly string[]
}

/**
 * The two belong together: the signature covers a hash that includes these bounds, so changing a
 * bound afterwards makes it invalid.
 */
interface Signed {
  readonly signature: readonly string[]
  readonly bounds: StarknetResourceBounds
}

export function rpcInvoke({ senderAddress, calldata, nonce }: StarknetInvoke, signed?: Signed): object {
  return {
    type: 'INVOKE',
    ...commonFields(nonce, signed),
    sender_address: senderAddress,
    calldata,
    account_deployment_data: [],
  }
}

/**
 * The nonce is fixed at 0 because deployment is an account's first transaction; the hash that gets
 * signed must use 0 too.
 */
export function rpcDeployAccount(
  { classHash, salt, constructorCalldata }: StarknetDeploy,
  signed?: Signed,
): object {
  return {
    type: 'DEPLOY_ACCOUNT',
    ...commonFields(0n, signed),
    contract_address_salt: salt,
    constructor_calldata: constructorCalldata,
    class_hash: classHash,
  }
}

function commonFields(nonce: bigint, signed: Signed | undefined) {
  // Without a signature all three bounds are undefined here, and wireBound writes them as zero.
  const { l1Gas, l1DataGas, l2Gas } = signed?.bounds ?? {}
  // Tip, paymaster data and both availability modes are constants that repeat what hashedHead
  // hashes; changing one here alone would break the signature.
  return {
    version: signed ? '0x3' : STARKNET_QUERY_VERSION,
    signature: signed?.signature ?? [],
    nonce: feltToHex(nonce),
    resource_bounds: {
      l1_gas: wireBound(l1Gas),
      l1_data_gas: wireBound(l1DataGas),
      l2_gas: wireBound(l2Gas),
    },
    tip: '0x0',
    paymaster_data: [],
    nonce_data_availability_mode: 'L1',
    fee_data_availability_mode: 'L1',
  }
}

function wireBound(bound: StarknetResourceBound | undefined) {
  return {
    max_amount: feltToHex(bound?.maxAmount ?? 0n),
    max_price_per_unit: feltToHex(bound?.maxPricePerUnit ?? 0n),
  }
}
