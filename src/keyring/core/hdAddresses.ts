import { ed25519 } from '@noble/curves/ed25519.js'
import { secp256k1 } from '@noble/curves/secp256k1.js'

import { evmAccountId, evmAddress } from '#chains/core/evm/evmAddress.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'

import { type EdChain, SECP_BRANCHES, type SecpBranch, SecpKeys, edKey } from './chainKeys.ts'
import type { WalletAccount } from './walletAccount.ts'

export type AccountAddresses = Omit<
  WalletAccount,
  'index' | 'id' | 'walletId' | 'walletName' | 'kind' | 'name' | 'quantusAddress'
>

export const NO_ADDRESSES: AccountAddresses = {
  evmAddress: '',
  solanaAddress: '',
  zcashAddress: '',
  moneroAddress: '',
  bitcoinAddress: '',
  dogecoinAddress: '',
  litecoinAddress: '',
  bitcoinCashAddress: '',
  suiAddress: '',
  aptosAddress: '',
  cosmosAddresses: {},
  xrpAddress: '',
  stellarAddress: '',
  tronAddress: '',
  tonAddress: '',
  midnightAddress: '',
  nearAddress: '',
  starknetAddress: '',
  algorandAddress: '',
  algorandClassicAddress: '',
}

/** Every address of some accounts of one wallet, by derivation number. */
export function hdAddresses(seed: Uint8Array, derivations: readonly number[]): Map<number, AccountAddresses> {
  const keys = new SecpKeys(seed)
  try {
    return new Map(derivations.map((derivation) => [derivation, addressesAt(seed, keys, derivation)]))
  } finally {
    keys.wipe()
  }
}

function addressesAt(seed: Uint8Array, keys: SecpKeys, derivation: number): AccountAddresses {
  const secp = (branch: SecpBranch) =>
    publicOf(keys.at(branch, derivation), (key) => secp256k1.getPublicKey(key, true))
  const ed = (chain: EdChain) => publicOf(edKey(seed, chain, derivation), ed25519.getPublicKey)
  return {
    ...NO_ADDRESSES,
    evmAddress: evmAddress(evmAccountId(secp(SECP_BRANCHES.evm))),
    solanaAddress: bytesToBase58(ed('solana')),
  }
}

function publicOf(key: Uint8Array, toPublic: (key: Uint8Array) => Uint8Array): Uint8Array {
  try {
    return toPublic(key)
  } finally {
    wipe(key)
  }
}
