import { keccak_256 } from '@noble/hashes/sha3.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { borrowEvmKey } from '#keyring/worker/borrowEvmKey.ts'
import type { Signer } from '#keyring/worker/context.ts'
import { UserError } from '#lib/UserError.ts'

import { joinSignature, signDigest } from './signDigest.ts'

export const signPersonalMessage: Signer<'signPersonalMessage'> = (context, accountId, message) =>
  borrowEvmKey(context, accountId, (privateKey) => signMessageWith(messageBytes(message), privateKey))

/** As EIP-191 has it. */
export function signMessageWith(body: Uint8Array, privateKey: Uint8Array): Hex {
  const digest = keccak_256(concatBytes(utf8ToBytes(`\x19Ethereum Signed Message:\n${body.length}`), body))
  return joinSignature(signDigest(digest, privateKey))
}

/** `message` comes from a website, so it may be anything. */
function messageBytes(message: unknown): Uint8Array {
  if (typeof message !== 'string')
    throw new UserError('Refusing to sign: a personal_sign message must be text or 0x-hex.')
  if (!/^0x[0-9a-fA-F]*$/.test(message)) return utf8ToBytes(message)
  if (message.length % 2 === 1)
    throw new UserError('Refusing to sign: odd-length hex is not a valid message.')
  return hexToBytes(message)
}
