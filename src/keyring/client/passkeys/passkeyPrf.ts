// Asks a passkey for its PRF output: 32 bytes that only this passkey gives, only for this salt, and only after the
// device checked its user.

import { sha256 } from '@noble/hashes/sha2.js'

import { base64urlToBytes, bytesToBase64url } from '#lib/encoding/base64url.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { RuvelError } from './RuvelError.ts'

export interface VaultCredential {
  /** base64url without padding. */
  credentialId: string
  transports?: readonly string[]
}

export interface PasskeyOwner {
  rp: { id: string; name: string }
  user: { id?: Uint8Array; name: string; displayName: string }
}

/** Used where a caller gives no salt. Checks that were made with it depend on the label. */
export const DEFAULT_PRF_SALT = sha256(utf8ToBytes('ruvel.v1.default.prf.salt'))

/** Makes a passkey that can be found without its id, and reads its output. Without PRF the made passkey stays behind. */
export async function createPasskeyWithPrfOutput(
  options: PasskeyOwner & { timeout?: number; prfSalt?: Uint8Array },
) {
  const credentials = passkeys()
  const prfSalt = checkSalt(options.prfSalt)
  const { rp, user, timeout } = options
  if (user.id && (user.id.length < 1 || user.id.length > 64)) {
    throw new RuvelError('INPUT_INVALID', 'user.id must be 1 to 64 bytes')
  }
  return ceremony('Passkey creation failed', async () => {
    const created = checkCredential(
      await credentials.create({
        publicKey: {
          ...newPasskeyOptions({ rp, user }),
          ...(timeout === undefined ? {} : { timeout }),
          extensions: { prf: { eval: { first: prfSalt } } },
        },
      }),
    )
    if (created.prf?.enabled !== true)
      throw new RuvelError('PRF_UNAVAILABLE', 'Authenticator did not enable PRF')
    const credential: VaultCredential = { credentialId: created.credentialId }
    if (created.transports) credential.transports = created.transports
    const first = created.prf.results?.first
    const prfOutput = first
      ? checkPrfOutput(first)
      : (
          await getPasskeyPrfOutput({
            rpId: rp.id,
            credential,
            prfSalt,
            ...(timeout === undefined ? {} : { timeout }),
          })
        ).prfOutput
    return { ...credential, prfSalt, prfOutput }
  })
}

/** What the wallet asks of every new passkey: to be found without its id, and to answer only after a check of its user. */
export function newPasskeyOptions({ rp, user }: PasskeyOwner, attachment?: AuthenticatorAttachment) {
  return {
    rp,
    user: {
      id: user.id ? new Uint8Array(user.id) : randomBytes(32),
      name: user.name,
      displayName: user.displayName,
    },
    challenge: randomBytes(32),
    pubKeyCredParams: [
      { type: 'public-key', alg: -7 },
      { type: 'public-key', alg: -257 },
    ],
    attestation: 'none',
    authenticatorSelection: {
      residentKey: 'required',
      requireResidentKey: true,
      userVerification: 'required',
      ...(attachment && { authenticatorAttachment: attachment }),
    },
  } satisfies PublicKeyCredentialCreationOptions
}

interface PrfQuestion {
  rpId: string
  credential?: VaultCredential
  prfSalt?: Uint8Array
  timeout?: number
}

/** Without a credential any passkey of the relying party may answer. */
export async function getPasskeyPrfOutput(
  options: PrfQuestion,
): Promise<{ credentialId: string; prfOutput: Uint8Array<ArrayBuffer> }> {
  const { credential, ...question } = options
  const { credentialId, first } = await askPasskey({
    ...question,
    credentials: credential ? [credential] : [],
  })
  if (!first) throw new RuvelError('PRF_UNAVAILABLE', 'Authenticator did not return PRF output')
  return { credentialId, prfOutput: checkPrfOutput(first) }
}

/** The same question to any of several passkeys. `first` is absent where the passkey has no PRF; its user was checked all the same. */
export async function askPasskey(
  options: Omit<PrfQuestion, 'credential'> & { credentials: readonly VaultCredential[] },
): Promise<{ credentialId: string; first: BufferSource | undefined }> {
  const credentials = passkeys()
  const { rpId, timeout } = options
  const prfSalt = checkSalt(options.prfSalt)
  const allowed = options.credentials.map(({ credentialId, transports }) => ({
    type: 'public-key' as const,
    id: credentialIdBytes(credentialId),
    ...(transports ? { transports: [...transports] as AuthenticatorTransport[] } : {}),
  }))
  return ceremony('Passkey assertion failed', async () => {
    const { credentialId, prf } = checkCredential(
      await credentials.get({
        publicKey: {
          rpId,
          challenge: randomBytes(32),
          userVerification: 'required',
          ...(timeout === undefined ? {} : { timeout }),
          ...(allowed.length > 0 ? { allowCredentials: allowed } : {}),
          extensions: { prf: { eval: { first: prfSalt } } },
        },
      }),
    )
    return { credentialId, first: prf?.results?.first }
  })
}

/** Takes a view, a raw buffer or a list of byte values, as the platforms give them, and answers with a copy. */
export function checkPrfOutput(value: unknown): Uint8Array<ArrayBuffer> {
  const output = copyOfBytes(value)
  if (output?.length !== 32) throw new RuvelError('PRF_UNAVAILABLE', 'PRF output must be 32 bytes')
  return output
}

/** Nothing for what holds no bytes. */
export function copyOfBytes(value: unknown): Uint8Array<ArrayBuffer> | undefined {
  if (ArrayBuffer.isView(value))
    return new Uint8Array(value.buffer, value.byteOffset, value.byteLength).slice()
  if (value instanceof ArrayBuffer) return new Uint8Array(value).slice()
  if (!Array.isArray(value)) return undefined
  if (!value.every((one) => Number.isInteger(one) && one >= 0 && one <= 255)) {
    throw new RuvelError('PRF_UNAVAILABLE', 'PRF output must contain only byte values (integers 0-255)')
  }
  return Uint8Array.from(value as number[])
}

export function randomBytes(length: number): Uint8Array<ArrayBuffer> {
  return webCrypto().getRandomValues(new Uint8Array(length))
}

export function webCrypto(): Crypto {
  const platform = (globalThis as { crypto?: Partial<Crypto> }).crypto
  if (!platform?.subtle || !platform.getRandomValues) {
    throw new RuvelError('CRYPTO_UNAVAILABLE', 'Web Crypto is unavailable')
  }
  return platform as Crypto
}

function passkeys(): CredentialsContainer {
  const page = globalThis as {
    PublicKeyCredential?: unknown
    navigator?: { credentials?: CredentialsContainer }
  }
  if (!page.PublicKeyCredential || !page.navigator?.credentials) {
    throw new RuvelError('PASSKEY_OPERATION_FAILED', 'WebAuthn is unavailable')
  }
  return page.navigator.credentials
}

function checkSalt(salt: Uint8Array = DEFAULT_PRF_SALT): Uint8Array<ArrayBuffer> {
  if (salt.length !== 32) throw new RuvelError('INPUT_INVALID', 'PRF salt must be 32 bytes')
  return new Uint8Array(salt)
}

function credentialIdBytes(text: string): Uint8Array<ArrayBuffer> {
  let bytes: Uint8Array<ArrayBuffer>
  try {
    bytes = base64urlToBytes(text)
  } catch (error) {
    throw new RuvelError('INPUT_INVALID', 'credential.credentialId must be base64url', error)
  }
  if (bytes.length < 1)
    throw new RuvelError('INPUT_INVALID', 'credential.credentialId must be at least 1 bytes')
  return bytes
}

/** The native shell's passkeys are plain objects, so the shape counts, not the class. */
function checkCredential(credential: Credential | null) {
  const found = credential as PublicKeyCredential | null
  if (found?.type !== 'public-key' || !found.rawId) {
    throw new RuvelError('PASSKEY_OPERATION_FAILED', 'WebAuthn returned no public key credential')
  }
  const results = found.getClientExtensionResults?.()
  if (!results) throw new RuvelError('PASSKEY_OPERATION_FAILED', 'WebAuthn extension results are unavailable')
  const response = found.response as Partial<AuthenticatorAttestationResponse> | undefined
  return {
    credentialId: bytesToBase64url(new Uint8Array(found.rawId)),
    transports: response?.getTransports?.(),
    prf: results.prf,
  }
}

async function ceremony<T>(message: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (error) {
    throw error instanceof RuvelError ? error : new RuvelError('PASSKEY_OPERATION_FAILED', message, error)
  }
}
