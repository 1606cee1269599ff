/*
 * Turns a wallet's seed into the addresses of chosen accounts on many chains. One SecpKeys and one
 * StarknetKeys serve a whole call, so that what accounts share isn't derived again for each. For
 * every number the private keys are made, turned into public keys and wiped, and only public keys
 * reach the address encoders. The seed is read but not wiped; that stays with the caller.
 */
import { ed25519 } from '@noble/curves/ed25519.js'
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { algorandAddressFromPublicKey } from '#core/chains/algorand/algorandAddress.ts'
import { aptosAddress } from '#core/chains/aptos/aptosAddress.ts'
import { cosmosAddress } from '#core/chains/cosmos/cosmosAddress.ts'
import { COSMOS_CHAINS } from '#core/chains/cosmos/cosmosChains.ts'
import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { starknetAddress } from '#core/chains/starknet/starknetAddress.ts'
import { stellarAddress } from '#core/chains/stellar/stellarAddress.ts'
import { suiAddress } from '#core/chains/sui/suiAddress.ts'
import { tonAddress } from '#core/chains/ton/tonAddress.ts'
import { tonWalletAccountId } from '#core/chains/ton/walletAccountId.ts'
import { tronAddress } from '#core/chains/tron/tronAddress.ts'
import { cashAddr } from '#core/chains/utxo/cashAddr.ts'
import { xrpAddress } from '#core/chains/xrp/xrpAddress.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { base58check } from '#lib/encoding/base58check.ts'
import { toBech32, toSegwitAddress } from '#lib/encoding/bech32.ts'
import { hash160 } from '#lib/encoding/hash160.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import { algorandKey } from './algorandKeys.ts'
import { type EdChain, SECP_BRANCHES, type SecpBranch, SecpKeys, cosmosBranch, edKey } from './chainKeys.ts'
import { moneroKeys } from './moneroKeys.ts'
import { StarknetKeys } from './starknetKeys.ts'
import type { WalletAccount } from './walletAccount.ts'

const check = base58check()

/**
 * Taken from WalletAccount by leaving fields out, so a required address added there fails to
 * compile in NO_ADDRESSES and addressesAt until both fill it.
 */
export type AccountAddresses = Omit<
  WalletAccount,
  'index' | 'id' | 'walletId' | 'walletName' | 'kind' | 'name' | 'quantusAddress'
>

/**
 * One object shared by all who import it. Copy it before changing a field; a spread still shares
 * `cosmosAddresses`.
 */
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
  const secpKeys = new SecpKeys(seed)
  const starknetKeys = new StarknetKeys(secpKeys)
  try {
    // `map` runs to its end before the `finally` below, so no derivation meets wiped keys. A
    // number given twice is derived twice and kept once, and one that fails fails the whole call.
    return new Map(
      derivations.map((derivation) => [
        derivation,
        addressesAt({ seed, secpKeys, starknetKeys }, derivation),
      ]),
    )
  } finally {
    starknetKeys.wipe()
    secpKeys.wipe()
  }
}

interface WalletKeys {
  seed: Uint8Array
  secpKeys: SecpKeys
  starknetKeys: StarknetKeys
}

function addressesAt({ seed, secpKeys, starknetKeys }: WalletKeys, derivation: number): AccountAddresses {
  // Each call derives the private key anew, and publicOf wipes it. Compressed keys have 33 bytes;
  // the 65 of an uncompressed one are for chains that hash both coordinates.
  const secp = (branch: SecpBranch, isCompressed = true) =>
    publicOf(secpKeys.at(branch, derivation), (key) => secp256k1.getPublicKey(key, isCompressed))
  const ed = (chain: EdChain) => publicOf(edKey(seed, chain, derivation), ed25519.getPublicKey)
  const monero = moneroKeys(seed, derivation)
  const algorand = algorandKey(seed, 'pera', derivation)
  const starknet = starknetKeys.at(derivation)
  // These three come with private parts beside the public ones. Only `address` and `publicKey` are
  // read below, so the secrets can go before any encoding starts.
  wipe(monero.privateSpendKey, monero.privateViewKey, algorand.extendedSecret, starknet.privateKey)

  // Accounts of the EVM kind are hashes of the whole key, and unpacking a compressed one takes a while.
  const evmKey = secp(SECP_BRANCHES.evm, false)
  // The name would show only in an error; the key depends on the path, 44'/118'/0'/0.
  const cosmosKey = secp(cosmosBranch({ name: 'Cosmos', coinType: 118 }))
  return {
    evmAddress: evmAddress(evmAccountId(evmKey)),
    solanaAddress: bytesToBase58(ed('solana')),
    zcashAddress: check.encode(concatBytes(Uint8Array.of(0x1c, 0xb8), hash160(secp(SECP_BRANCHES.zcash)))),
    moneroAddress: monero.address,
    bitcoinAddress: toSegwitAddress('bc', 0, hash160(secp(SECP_BRANCHES.bitcoin))),
    dogecoinAddress: check.encode(concatBytes(Uint8Array.of(30), hash160(secp(SECP_BRANCHES.dogecoin)))),
    litecoinAddress: toSegwitAddress('ltc', 0, hash160(secp(SECP_BRANCHES.litecoin))),
    bitcoinCashAddress: cashAddr({ kind: 0, hash: hash160(secp(SECP_BRANCHES.bitcoincash)) }),
    suiAddress: suiAddress(ed('sui')),
    aptosAddress: aptosAddress(ed('aptos')),
    cosmosAddresses: Object.fromEntries(
      // Those that don't share the Cosmos key have the EVM one.
      COSMOS_CHAINS.map((chain) => [
        chain.id,
        cosmosAddress(chain, chain.coinType === 60 ? evmKey : cosmosKey),
      ]),
    ),
    xrpAddress: xrpAddress(hash160(secp(SECP_BRANCHES.xrp))),
    stellarAddress: stellarAddress(ed('stellar')),
    tronAddress: tronAddress(evmAccountId(secp(SECP_BRANCHES.tron, false))),
    tonAddress: tonAddress(tonWalletAccountId(ed('ton'))),
    // The key's x coordinate alone is hashed.
    midnightAddress: toBech32('mn_addr', sha256(secp(SECP_BRANCHES.midnight).subarray(1)), 'bech32m'),
    nearAddress: bytesToHex(ed('near')),
    starknetAddress: starknetAddress(starknet.publicKey),
    algorandAddress: algorand.address,
    algorandClassicAddress: algorandAddressFromPublicKey(ed('algorandClassic')),
  }
}

/**
 * Takes over the key it is given and wipes it even if `toPublic` throws. Pass an array that nobody
 * else still needs.
 */
function publicOf(key: Uint8Array, toPublic: (key: Uint8Array) => Uint8Array): Uint8Array {
  try {
    return toPublic(key)
  } finally {
    wipe(key)
  }
}
