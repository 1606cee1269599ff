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
  const entropy = mnemonicToEntropy(phraseOf(typed, [PHRASE_WORDS]), wordlist)
  const key = deriveKey(entropy, 'recovery/phrase')
  wipe(entropy)
  return key
}

/** The same key that the key ring gives for the wallet of this phrase. */
export async function seedKeyFromWalletPhrase(typed: string, vault: number): Promise<Uint8Array> {
  const seed = await mnemonicToSeed(phraseOf(typed, [12, 24]))
  try {
    return recoverySeedKeyFromWallet(seed, vault)
  } finally {
    wipe(seed)
  }
}

function phraseOf(typed: string, wordCounts: readonly number[]): string {
  const phrase = readRecoveryPhrase(typed)
  if (!wordCounts.includes(phrase.split(' ').length)) throw new Error('wrong number of words')
  return phrase
}
