// A wallet can come from a passkey alone: the passkey gives back the same 32 bytes each time, and from them come the
// phrase and the password. Some passkeys compute the bytes (PRF), some keep them (large blob).

import { sha256 } from '@noble/hashes/sha2.js'
import { entropyToMnemonic, mnemonicToSeedSync } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { base64urlToBytes, bytesToBase64url } from '#lib/encoding/base64url.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { UserError } from '#lib/UserError.ts'

import { copyOfBytes, newPasskeyOptions, randomBytes } from './passkeyPrf.ts'

export interface PasskeySecret {
  /** base64url without padding. */
  credentialId: string
  /** 32 bytes. */
  secret: Uint8Array<ArrayBuffer>
  source: 'prf' | 'largeBlob'
}

export class PrfUnavailableError extends UserError {
  override readonly name = 'PrfUnavailableError'
  override readonly code = 'PRF_UNAVAILABLE'

  constructor() {
    super("This passkey can't hold a wallet secret (no PRF or largeBlob).")
  }
}

/** True also for the errors with which other passkey code says the same. */
export function isPrfUnavailable(error: unknown): boolean {
  if (error instanceof PrfUnavailableError) return true
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown }
  if (typeof code === 'string' && /PRF/i.test(code)) return true
  return typeof message === 'string' && /did not enable PRF|PRF_UNAVAILABLE/i.test(message)
}

export interface NewPasskey {
  rpId: string
  /** 32 bytes. */
  salt: Uint8Array
  displayName?: string
  /** Only a passkey of this very device. */
  platformOnly?: boolean
}

/** Makes a passkey and gives its secret. One that can't hold a secret is reported to the passkey manager as useless. */
export async function createPasskeySecret(options: NewPasskey): Promise<PasskeySecret> {
  const { rpId, displayName = 'ZELVAR Wallet', platformOnly = false } = options
  const salt = new Uint8Array(options.salt)
  const abilities = await clientCapabilities()
  const useLargeBlob = abilities?.['extension:prf'] === false && abilities['extension:largeBlob'] === true
  const userId = randomBytes(16)
  const owner = { rp: { id: rpId, name: 'ZELVAR' }, user: { id: userId, name: 'zelvar', displayName } }

  const created = publicKey(
    await navigator.credentials.create({
      publicKey: {
        ...newPasskeyOptions(owner, platformOnly ? 'platform' : undefined),
        extensions: {
          prf: { eval: { first: salt } },
          ...(useLargeBlob ? { largeBlob: { support: 'preferred' } } : {}),
        },
      },
    }),
    'No passkey was created.',
  )
  const credentialId = bytesToBase64url(new Uint8Array(created.rawId))
  const results = created.getClientExtensionResults()

  if (results.prf?.enabled) {
    const secret = prfSecret(results) ?? secretOf((await assertPasskey({ rpId, credentialId, salt })).results)
    if (secret) return { credentialId, ...secret }
  }
  if (results.largeBlob?.supported) {
    const secret = randomBytes(32)
    const write = concatBytes(BLOB_TAG, secret)
    const { results: written } = await assertPasskey({ rpId, credentialId, write })
    wipe(write)
    if (written.largeBlob?.written) return { credentialId, secret, source: 'largeBlob' }
  }
  await reportUseless(rpId, userId)
  throw new PrfUnavailableError()
}

/** Asks a passkey for its secret. Without a credential id the user picks one. */
export async function readPasskeySecret(options: {
  rpId: string
  salt: Uint8Array
  credentialId?: string
}): Promise<PasskeySecret> {
  const { credentialId, results } = await assertPasskey(options)
  const secret = secretOf(results)
  if (!secret) throw new PrfUnavailableError()
  return { credentialId, ...secret }
}

/** The same secret always gives the same 24 words and the same password. */
export function walletFromPasskeySecret(secret: Uint8Array): { mnemonic: string; password: string } {
  if (secret.length < 32) throw new Error('Passkey PRF output too short — refusing to derive a wallet.')
  const entropy = sha256(concatBytes(secret, utf8ToBytes('zelvar-seed-v1')))
  const passwordBytes = sha256(concatBytes(secret, utf8ToBytes('zelvar-pass-v1')))
  try {
    return { mnemonic: entropyToMnemonic(entropy, wordlist), password: bytesToBase64(passwordBytes) }
  } finally {
    wipe(entropy, passwordBytes)
  }
}

/** BIP-39: 64 bytes. */
export function mnemonicToSeed(phrase: string, passphrase = ''): Uint8Array {
  return mnemonicToSeedSync(phrase.trim().toLowerCase().split(/\s+/).join(' '), passphrase)
}

const BLOB_TAG = utf8ToBytes('ZELVARs1')

type Results = AuthenticationExtensionsClientOutputs

/** One user check. With `write` it stores that large blob and asks for nothing else. */
async function assertPasskey(options: {
  rpId: string
  credentialId?: string
  salt?: Uint8Array
  write?: Uint8Array
}): Promise<{ credentialId: string; results: Results }> {
  const { rpId, credentialId, salt, write } = options
  const extensions: AuthenticationExtensionsClientInputs = write
    ? { largeBlob: { write: new Uint8Array(write) } }
    : { ...(salt ? { prf: { eval: { first: new Uint8Array(salt) } } } : {}), largeBlob: { read: true } }
  const answer = publicKey(
    await navigator.credentials.get({
      publicKey: {
        rpId,
        challenge: randomBytes(32),
        userVerification: 'required',
        ...(credentialId
          ? { allowCredentials: [{ type: 'public-key', id: base64urlToBytes(credentialId) }] }
          : {}),
        extensions,
      },
    }),
    'No passkey was returned.',
  )
  return {
    credentialId: bytesToBase64url(new Uint8Array(answer.rawId)),
    results: answer.getClientExtensionResults(),
  }
}

/** A kept secret wins: the wallet was made from it, whatever else the passkey can compute. */
function secretOf(results: Results): Omit<PasskeySecret, 'credentialId'> | undefined {
  const blob = copyOfBytes(results.largeBlob?.blob)
  if (blob?.length === 40 && equalBytes(blob.subarray(0, 8), BLOB_TAG)) {
    return { secret: blob.slice(8), source: 'largeBlob' }
  }
  return prfSecret(results)
}

function prfSecret(results: Results): Omit<PasskeySecret, 'credentialId'> | undefined {
  const output = copyOfBytes(results.prf?.results?.first)
  return output && output.length >= 32 ? { secret: output.slice(0, 32), source: 'prf' } : undefined
}

/** The native shell's passkeys are plain objects, so the shape counts, not the class. */
function publicKey(credential: Credential | null, missing: string): PublicKeyCredential {
  if (credential?.type !== 'public-key') throw new Error(missing)
  return credential as PublicKeyCredential
}

interface NewerPasskeys {
  getClientCapabilities?: () => Promise<Record<string, boolean>>
  signalAllAcceptedCredentials?: (accepted: {
    rpId: string
    userId: string
    allAcceptedCredentialIds: string[]
  }) => Promise<void>
}

async function clientCapabilities(): Promise<Record<string, boolean> | undefined> {
  try {
    return await (PublicKeyCredential as NewerPasskeys).getClientCapabilities?.()
  } catch {
    return undefined
  }
}

async function reportUseless(rpId: string, userId: Uint8Array): Promise<void> {
  try {
    await (PublicKeyCredential as NewerPasskeys).signalAllAcceptedCredentials?.({
      rpId,
      userId: bytesToBase64url(userId),
      allAcceptedCredentialIds: [],
    })
  } catch {
    // Where the platform doesn't take the hint, the passkey stays listed until the user removes it.
  }
}
