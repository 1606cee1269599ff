import { Account as AptosAccount } from '@aptos-labs/ts-sdk'
import { makeCosmoshubPath } from '@cosmjs/amino'
import { DirectSecp256k1HdWallet } from '@cosmjs/proto-signing'
import { Ed25519Keypair as SuiKeypair } from '@mysten/sui/keypairs/ed25519'
import { KeyPairEd25519 as NearKeyPair } from '@near-js/crypto'
import { schnorr } from '@noble/curves/secp256k1.js'
import { bech32, bech32m } from '@scure/base'
import { HDKey } from '@scure/bip32'
import { mnemonicToSeedSync } from '@scure/bip39'
import { createKeyPairSignerFromPrivateKeyBytes } from '@solana/kit'
import { Keypair as StellarKeypair } from '@stellar/stellar-base'
import { deriveEd25519Path, keyPairFromSeed } from '@ton/crypto'
import { WalletContractV4 } from '@ton/ton'
import { encodeAddress, mnemonicFromSeed, mnemonicToSecretKey } from 'algosdk'
import { type Network, payments } from 'bitcoinjs-lib'
import { createHash } from 'node:crypto'
import { addAddressPadding, ec, hash } from 'starknet'
import { TronWeb } from 'tronweb'
import { mnemonicToAccount } from 'viem/accounts'
import { Wallet as XrpWallet } from 'xrpl'
import { expect, test } from 'vitest'

import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

import { type AccountAddresses, hdAddresses } from './hdAddresses.ts'

const PHRASE = 'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about'
const seed = mnemonicToSeedSync(PHRASE)
const ours = hdAddresses(seed, [0, 1])

const secp = (path: string) => {
  const { publicKey, privateKey } = HDKey.fromMasterSeed(seed).derive(`m/${path}`)
  if (!publicKey || !privateKey) throw new Error('No key')
  return { publicKey, privateKey }
}
/**
 * Takes plain numbers and hardens each, as Ed25519 has no soft levels here: `ed(44, 148, 1)` is
 * 44'/148'/1'. The result is a promise of 32 bytes.
 */
const ed = (...levels: number[]) => deriveEd25519Path(Buffer.from(seed), levels)
/**
 * The type wants a whole network, but an address needs only `bech32` for p2wpkh or `pubKeyHash`
 * for p2pkh. The rest is filler.
 */
const bitcoinLike = (bech32: string, pubKeyHash: number) =>
  ({
    bech32,
    pubKeyHash,
    scriptHash: 0,
    wif: 0,
    messagePrefix: '',
    bip32: { public: 0, private: 0 },
  }) as Network

const evmAddress = (account: number) => mnemonicToAccount(PHRASE, { addressIndex: account }).address

/**
 * The prefix changes how the address is written, not the key: the path is 44'/118'/0'/0/account
 * for each chain asked about here.
 */
async function cosmosAddress(prefix: string, account: number): Promise<string | undefined> {
  const hdPaths = [makeCosmoshubPath(account)]
  const wallet = await DirectSecp256k1HdWallet.fromMnemonic(PHRASE, { prefix, hdPaths })
  return (await wallet.getAccounts())[0]?.address
}

/**
 * A judge may answer at once or with a promise, as the test awaits either. `judges` is keyed by
 * the fields of AccountAddresses, so a new field doesn't compile until it has a judge.
 */
type Judge = (account: number) => unknown
/** How each chain's own library, or failing that its published wallets, names the account. */
const judges: Record<keyof AccountAddresses, Judge> = {
  evmAddress,
  solanaAddress: async (account) =>
    (await createKeyPairSignerFromPrivateKeyBytes(new Uint8Array(await ed(44, 501, account, 0)))).address,
  // What hardware wallets show for this phrase.
  zcashAddress: (account) =>
    ['t1XVXWCvpMgBvUaed4XDqWtgQgJSu1Ghz7F', 't1aQ2b1XszNVo15BguYLbQGqETBL9QZA8Jq'][account],
  // The answers of Monero's own code, through monero-ts, for the two spend keys.
  moneroAddress: (account) =>
    [
      '4ABS77Pdzd635A2DYgvyugKXThL2X3oHN1hfHR969TcSYADZ7kk8TzrSoj7wwvVqTUf4X9bsUpbV5XERcc8WykeFS45pz5W',
      '44PBDepQtgQQqyiGFXrUy8LYKdND2BqnPAKpn7PH8HT8fGptfKZ73pkXAT6apE4BtV2HQ31F3wg7CCK9Y7sWBPCNBa85Rwi',
    ][account],
  bitcoinAddress: (account) => payments.p2wpkh({ pubkey: secp(`84'/0'/0'/0/${account}`).publicKey }).address,
  dogecoinAddress: (account) =>
    payments.p2pkh({ pubkey: secp(`44'/3'/0'/0/${account}`).publicKey, network: bitcoinLike('', 30) })
      .address,
  litecoinAddress: (account) =>
    payments.p2wpkh({ pubkey: secp(`84'/2'/0'/0/${account}`).publicKey, network: bitcoinLike('ltc', 48) })
      .address,
  bitcoinCashAddress: (account) =>
    [
      'bitcoincash:qqyx49mu0kkn9ftfj6hje6g2wfer34yfnq5tahq3q6',
      'bitcoincash:qp8sfdhgjlq68hlzka9lcsxtcnvuvnd0xqxugfzzc5',
    ][account],
  suiAddress: (account) => SuiKeypair.deriveKeypair(PHRASE, `m/44'/784'/${account}'/0'/0'`).toSuiAddress(),
  aptosAddress: (account) =>
    AptosAccount.fromDerivationPath({
      path: `m/44'/637'/${account}'/0'/0'`,
      mnemonic: PHRASE,
    }).accountAddress.toString(),
  cosmosAddresses: async (account) => ({
    cosmoshub: await cosmosAddress('cosmos', account),
    osmosis: await cosmosAddress('osmo', account),
    celestia: await cosmosAddress('celestia', account),
    dydx: await cosmosAddress('dydx', account),
    // Its accounts are EVM accounts in other letters.
    injective: bech32.encode('inj', bech32.toWords(hexToBytes(evmAddress(account)))),
  }),
  xrpAddress: (account) =>
    XrpWallet.fromMnemonic(PHRASE, {
      mnemonicEncoding: 'bip39',
      derivationPath: `m/44'/144'/0'/0/${account}`,
    }).address,
  stellarAddress: async (account) =>
    StellarKeypair.fromRawEd25519Seed(await ed(44, 148, account)).publicKey(),
  tronAddress: (account) => TronWeb.fromMnemonic(PHRASE, `m/44'/195'/0'/0/${account}`).address,
  tonAddress: async (account) => {
    const { publicKey } = keyPairFromSeed(await ed(44, 607, account))
    return WalletContractV4.create({ workchain: 0, publicKey }).address.toString({ bounceable: false })
  },
  // A Schnorr public key is the x coordinate alone, 32 bytes. That is what hdAddresses gets by
  // cutting the first byte off a compressed key.
  midnightAddress: (account) => {
    const publicKey = schnorr.getPublicKey(secp(`44'/2400'/0'/0/${account}`).privateKey)
    return bech32m.encode('mn_addr', bech32m.toWords(createHash('sha256').update(publicKey).digest()))
  },
  // Account 0 has a shorter path than the others. The key pair wants 64 bytes but works out the
  // public key from the first 32, so the second copy only fills the length.
  nearAddress: async (account) => {
    const key = await (account === 0 ? ed(44, 397, 0) : ed(44, 397, 0, 0, account))
    return bytesToHex(new NearKeyPair(bytesToBase58(Buffer.concat([key, key]))).getPublicKey().data)
  },
  // Two trees stacked: the private key of the first EVM account, whichever account is asked for,
  // is the master seed of the second, and the account's number comes in only at its last level.
  // grindKey then brings the child key into the range of the Stark curve.
  starknetAddress: (account) => {
    const owner = HDKey.fromMasterSeed(secp("44'/60'/0'/0/0").privateKey)
    const child = owner.derive(`m/44'/9004'/0'/0/${account}`).privateKey ?? new Uint8Array()
    const publicKey = ec.starkCurve.getStarkKey(ec.starkCurve.grindKey(child))
    const classHash = '0x036078334509b514626504edc9fb252328d1a240e4e948bef8d0c08dff45927f'
    // Padded to 64 digits, as a hash that begins with zeros would otherwise be written shorter and
    // not compare equal.
    return addAddressPadding(
      hash.calculateContractAddressFromHash(publicKey, classHash, [0, publicKey, 1], 0),
    )
  },
  // The public keys are the answers of the Algorand Foundation's own derivation, xhd-wallet-api.
  algorandAddress: (account) =>
    [
      '009234d99f3598a4962ecbf5595b217f4ab9498c616ebeb1ebcc22f81411a295',
      '8f1f842f3ccdfc08f740ca58f836ed77df4da91bd54de6dd1e8d323dd94258a5',
    ].map((publicKey) => encodeAddress(hexToBytes(publicKey)))[account],
  algorandClassicAddress: async (account) =>
    mnemonicToSecretKey(mnemonicFromSeed(await ed(44, 283, account, 0, 0))).addr.toString(),
}

// One test per field, so that a failure names the chain. toEqual is needed for cosmosAddresses,
// which is an object.
test.each(Object.entries(judges))('%s is what the chain itself derives', async (field, judge) => {
  for (const account of [0, 1])
    expect(ours.get(account)?.[field as keyof AccountAddresses]).toEqual(await judge(account))
})
