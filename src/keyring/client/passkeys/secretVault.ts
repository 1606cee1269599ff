// Seals a secret under a passkey. The record holds all that is needed to ask the same passkey again, and nothing that
// opens it without the passkey. It does not hide the secret's length.

import { base64urlToBytes, bytesToBase64url } from '#lib/encoding/base64url.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { isRecord } from '#lib/isRecord.ts'

import {
  createPasskeyWithPrfOutput,
  getPasskeyPrfOutput,
  type PasskeyOwner,
  randomBytes,
  type VaultCredential,
  webCrypto,
} from './passkeyPrf.ts'
import { RuvelError } from './RuvelError.ts'

/** Byte fields are base64url without padding. */
export interface SecretVault {
  /**
   * The parser takes no other number, so a changed format or key derivation needs a new one.
   */
  version: 1
  credential: VaultCredential
  /**
   * 32 bytes. The passkey gives the same output again only for the same salt, so a vault that
   * loses it can't be opened.
   */
  prfSalt: string
  /**
   * 12 bytes, drawn anew for each vault.
   */
  nonce: string
  /** AES-256-GCM, its tag at the end. */
  ciphertext: string
}

/**
 * Makes a passkey, turns its PRF output into an AES key and encrypts the secret with that. Neither
 * the output nor the key goes into the record. If encryption fails after the passkey was made,
 * that passkey stays on the device without a vault.
 */
export async function createSecretVaultWithNewPasskey(
  options: PasskeyOwner & { secret: Uint8Array; timeout?: number },
): Promise<SecretVault> {
  // Taking the secret out here keeps it from being handed on to the passkey call with the other
  // options.
  const { secret: given, ...owner } = options
  if (given.length === 0) throw new RuvelError('INPUT_INVALID', 'secret must not be empty')
  // Works on a copy, since the caller may change or wipe its array while the user is being asked.
  // The `finally` below wipes this copy; the caller's own array remains the caller's to wipe.
  const secret = new Uint8Array(given)
  // Declared outside the `try` so that `finally` can reach it; it is still undefined when no
  // passkey was made.
  let prfOutput: Uint8Array<ArrayBuffer> | undefined
  try {
    const passkey = await createPasskeyWithPrfOutput({ ...owner, prfSalt: randomBytes(32) })
    prfOutput = passkey.prfOutput
    const key = await deriveVaultKey(prfOutput)
    const nonce = randomBytes(12)
    const ciphertext = await webCrypto().subtle.encrypt({ name: 'AES-GCM', iv: nonce }, key, secret)
    return {
      version: 1,
      credential: {
        credentialId: passkey.credentialId,
        ...(passkey.transports ? { transports: passkey.transports } : {}),
      },
      prfSalt: bytesToBase64url(passkey.prfSalt),
      nonce: bytesToBase64url(nonce),
      ciphertext: bytesToBase64url(new Uint8Array(ciphertext)),
    }
  } finally {
    wipe(secret, prfOutput)
  }
}

/** Refuses a record of another form before any passkey is asked. */
export async function decryptSecretVaultWithPasskey(options: {
  rpId: string
  vault: unknown
  timeout?: number
}): Promise<Uint8Array<ArrayBuffer>> {
  // What is left in `ceremony` is `rpId` and `timeout`.
  const { vault: given, ...ceremony } = options
  const vault = parseSecretVault(given)
  const { prfOutput } = await getPasskeyPrfOutput({
    ...ceremony,
    credential: vault.credential,
    prfSalt: base64urlToBytes(vault.prfSalt),
  })
  try {
    const key = await deriveVaultKey(prfOutput)
    const iv = base64urlToBytes(vault.nonce)
    const opened = await webCrypto()
      .subtle.decrypt({ name: 'AES-GCM', iv }, key, base64urlToBytes(vault.ciphertext))
      .catch((error: unknown) => {
        // AES-GCM fails in the same way for a wrong key, a wrong nonce and a changed ciphertext,
        // so this code can't tell which it was.
        throw new RuvelError('DECRYPT_FAILED', 'Unable to decrypt ciphertext', error)
      })
    // The plaintext belongs to the caller, who wipes it after use, as `unlockWithPasskey` does.
    return new Uint8Array(opened)
  } finally {
    wipe(prfOutput)
  }
}

/**
 * Both sealing and opening come through here, and the same output has to give the same key.
 * Another hash, `info` text or key length would leave existing vaults unopenable.
 */
export async function deriveVaultKey(prfOutput: Uint8Array<ArrayBuffer>): Promise<CryptoKey> {
  if (prfOutput.length !== 32) throw new RuvelError('INPUT_INVALID', 'PRF output must be 32 bytes')
  const { subtle } = webCrypto()
  // WebCrypto takes HKDF material only as not extractable, and it can't encrypt by itself: it
  // serves to derive the AES key.
  const material = await subtle.importKey('raw', prfOutput, 'HKDF', false, ['deriveKey'])
  return subtle.deriveKey(
    { name: 'HKDF', hash: 'SHA-256', salt: new Uint8Array(), info: utf8ToBytes('ruvel.v1.encrypt.secret') },
    material,
    { name: 'AES-GCM', length: 256 },
    false,
    ['encrypt', 'decrypt'],
  )
}

/** Takes the record or its JSON text. */
export function parseSecretVault(value: unknown): SecretVault {
  const vault = record(typeof value === 'string' ? parseJson(value) : value, 'Vault must be an object')
  if (vault['version'] !== 1) throw malformed('Vault version must be 1')
  const credential = record(vault['credential'], 'Vault credential must be an object')
  const { transports } = credential
  if (
    transports !== undefined &&
    !(Array.isArray(transports) && transports.every((one) => typeof one === 'string'))
  ) {
    throw malformed('credential.transports must be an array of strings or omitted')
  }
  // Builds a new object from the checked fields, so unknown properties of the input are dropped
  // and `transports` is a copy. The 16 bytes asked of the ciphertext are the length of the GCM
  // tag.
  return {
    version: 1,
    credential: {
      credentialId: byteField('credential.credentialId', credential['credentialId'], { atLeast: 1 }),
      ...(transports === undefined ? {} : { transports: [...(transports as string[])] }),
    },
    prfSalt: byteField('prfSalt', vault['prfSalt'], { exactly: 32 }),
    nonce: byteField('nonce', vault['nonce'], { exactly: 12 }),
    ciphertext: byteField('ciphertext', vault['ciphertext'], { atLeast: 16 }),
  }
}

/**
 * Decodes the text just to measure it and returns it unchanged, so whoever needs the bytes decodes
 * again. A nonce of 16 characters gives 12 bytes and passes; one of 15 gives 11 and is refused.
 */
function byteField(name: string, value: unknown, length: { exactly: number } | { atLeast: number }): string {
  if (typeof value !== 'string') throw malformed(`${name} must be base64url`)
  let size: number
  try {
    size = base64urlToBytes(value).length
  } catch (error) {
    throw malformed(`${name} must be base64url`, error)
  }
  if ('exactly' in length) {
    if (size !== length.exactly) throw malformed(`${name} must be ${length.exactly} bytes`)
  } else if (size < length.atLeast) throw malformed(`${name} must be at least ${length.atLeast} bytes`)
  return value
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch (error) {
    throw malformed('Vault JSON is invalid', error)
  }
}

/**
 * Narrows the type for the caller, or fails with the caller's own message.
 */
function record(value: unknown, message: string): Record<string, unknown> {
  if (!isRecord(value)) throw malformed(message)
  return value
}

function malformed(message: string, cause?: unknown): RuvelError {
  return new RuvelError('VAULT_FORMAT_INVALID', message, cause)
}
