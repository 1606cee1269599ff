import { mnemonicToSeed, mnemonicToSeedWebcrypto } from '@scure/bip39'

/**
 * The 64 bytes that all keys of a phrase come from. The platform stretches a phrase many times faster than we can, but
 * only on secure pages.
 */
export function phraseSeed(phrase: string): Promise<Uint8Array> {
  return crypto.subtle ? mnemonicToSeedWebcrypto(phrase) : mnemonicToSeed(phrase)
}
