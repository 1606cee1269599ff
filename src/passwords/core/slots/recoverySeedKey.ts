// The second part of a recovery, from a typed BIP-39 phrase. The caller wipes the key.

import { mnemonicToEntropy, mnemonicToSeed } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'

import { readRecoveryPhrase } from '#keyring/core/recoveryPhrase.ts'
import { recoverySeedKeyFromWallet } from '#keyring/core/recoverySeedKeyFromWallet.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { deriveKey } from '#passwords/core/formats.ts'

export const PHRASE_WORDS = 24

/** From a phrase that was made for the vault alone. */
export function seedKeyFromPhrase(typed: string): Uint8Array {
  const phrase = readRecoveryPhrase(typed)
  if (phrase.split(' ').length !== PHRASE_WORDS) throw new Error('wrong number of words')
  const entropy = mnemonicToEntropy(phrase, wordlist)
  const key = deriveKey(entropy, 'recovery/phrase')
  wipe(entropy)
  return key
}

/** The same key that the key ring gives for the wallet of this phrase. One that was made elsewhere may have 15, 18 or 21 words. */
export async function seedKeyFromWalletPhrase(typed: string, vault: number): Promise<Uint8Array> {
  const seed = await mnemonicToSeed(readRecoveryPhrase(typed))
  try {
    return recoverySeedKeyFromWallet(seed, vault)
  } finally {
    wipe(seed)
  }
}
