import { keccak_256 } from '@noble/hashes/sha3.js'
import { getAddress } from 'viem'

import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import { hashWords } from '#core/privacy/hashWords.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { bytesToHex, type Hex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { registryAddress } from '#privacy/confidential/contracts/registrations.ts'

/** Where the registry puts a bearer account: nobody can register another key, token or floor at that address. */
export function bearerAccountAddress(tag: bigint, kemKey: Uint8Array, token: string, floor: bigint): Hex {
  const keyHash = fromBigEndian(keccak_256(kemKey))
  const hash = hashWords(LABEL, MONAD_CHAIN_ID, registryAddress(3), tag, keyHash, token, floor)
  return getAddress(`0x${bytesToHex(hash.subarray(12))}`)
}

/** As a word of text, which is filled up with zeros at its end. */
const LABEL = fromBigEndian(utf8ToBytes('ZELVAR-TAVRISK-V3'.padEnd(32, '\0')))
