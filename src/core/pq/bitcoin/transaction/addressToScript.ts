/*
 * Turns an address into its output script and refuses one that belongs elsewhere. The prefix
 * decides the way: witness addresses of the wanted network are decoded as bech32 or bech32m, and
 * everything else is tried as base58check, where the version byte tells key hash from script hash.
 */
import { bech32, bech32m } from '@scure/base'

import { payToKeyHash, payToScriptHash, payToWitness } from '#core/chains/utxo/outputScript.ts'
import type { PqbtcNetwork } from '#core/pq/bitcoin/vaultRecords.ts'
import { base58check } from '#lib/encoding/base58check.ts'

/** What the witness addresses of a network start with. */
export const SEGWIT_PREFIX: Readonly<Record<PqbtcNetwork, string>> = {
  mainnet: 'bc',
  testnet4: 'tb',
  regtest: 'bcrt',
}

const WRONG_NETWORK = 'address is for another network'

/** The script that pays an address. Says why when it is none of this network. */
export function addressToScript(address: string, network: PqbtcNetwork): Uint8Array {
  const prefix = SEGWIT_PREFIX[network]
  // Lower case serves this comparison only; the decoder gets the address as written.
  if (address.toLowerCase().startsWith(`${prefix}1`)) return witnessScript(address, prefix)
  const payload = base58check().decode(address)
  // One version byte and a hash of 20 bytes.
  if (payload.length !== 21) throw new Error('bad address')
  const [version] = payload
  // Testnet4 and regtest share these numbers, so their base58 addresses cannot be told apart.
  const [key, script] = network === 'mainnet' ? [0, 5] : [111, 196]
  if (version === key) return payToKeyHash(payload.subarray(1))
  if (version === script) return payToScriptHash(payload.subarray(1))
  throw new Error(WRONG_NETWORK)
}

function witnessScript(address: string, expectedPrefix: string): Uint8Array {
  // Set only if the bech32 checksum fits, which the version checks below rely on.
  const early = bech32.decodeUnsafe(address)
  const { prefix, words } = early ?? bech32m.decode(address)
  if (prefix !== expectedPrefix) throw new Error(WRONG_NETWORK)
  // The first five-bit word is the version and no part of the program's bytes.
  const [version = 0, ...rest] = words
  const program = bech32.fromWords(rest)
  if (version === 0 && !early) throw new Error('a version 0 address must use bech32')
  if (version > 0 && early) throw new Error('a version 1+ address must use bech32m')
  if (version > 16 || program.length < 2 || program.length > 40) throw new Error('bad witness program')
  if (version === 0 && program.length !== 20 && program.length !== 32)
    throw new Error('bad version 0 program length')
  return payToWitness(version, program)
}
