// The two passkey prompts of an account: making a key, and signing with one.

import { getAddress } from 'viem'

import { randomBytes } from '#keyring/client/passkeys/passkeyPrf.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { UserError } from '#lib/UserError.ts'

import { passkeyKeyId } from './core/accountAbi.ts'
import { hexToBase64Url, type PasskeyAssertion, parseP256PublicKey } from './core/webAuthn.ts'
import { type PasskeyAuthority, saveAuthority } from './passkeyAuthorities.ts'
import { smartAccountT as t } from './texts.ts'

const PASSKEY_RP_NAME = 'ZELVAR'
/**
 * The COSE identifier of ECDSA with P-256 and SHA-256. It is the one algorithm offered at
 * creation, so `createAccountPasskey` can compare the answer with it.
 */
const ES256 = -7
const TIMEOUT_MS = 120_000

export const webauthnAvailable = (): boolean =>
  'PublicKeyCredential' in globalThis && typeof navigator.credentials?.create === 'function'

/** Recorded before it is returned, so before anything about it is sent. */
export async function createAccountPasskey(
  address: string,
  label = PASSKEY_RP_NAME,
): Promise<PasskeyAuthority> {
  if (!webauthnAvailable()) throw new UserError(t('err.noSupport'))
  // `create` may resolve to null, which the cast keeps visible for the check below. `rp.id` is the
  // hostname here as in `assertAccountPasskey`; a passkey made under one hostname would not be
  // offered under an `rpId` that differs.
  const credential = (await navigator.credentials.create({
    publicKey: {
      rp: { id: location.hostname, name: PASSKEY_RP_NAME },
      user: {
        id: randomBytes(16),
        name: `${label} · ${shortAddress(address)}`,
        displayName: `${label} Monad passkey`,
      },
      challenge: randomBytes(32),
      pubKeyCredParams: [{ type: 'public-key', alg: ES256 }],
      authenticatorSelection: { residentKey: 'preferred', userVerification: 'required' },
      timeout: TIMEOUT_MS,
    },
  })) as PublicKeyCredential | null
  if (!credential) throw new UserError(t('err.notCreated'))
  // `Partial`, because a browser may lack these getters. A missing `getPublicKey` then ends in
  // `err.noPublicKey` instead of a TypeError.
  const response = credential.response as Partial<AuthenticatorAttestationResponse>
  const publicKey = response.getPublicKey?.()
  if (!publicKey) throw new UserError(t('err.noPublicKey'))
  // Without the getter the key counts as ES256, since nothing else was asked for.
  if ((response.getPublicKeyAlgorithm?.() ?? ES256) !== ES256) throw new UserError(t('err.notP256'))

  // The browser returns the key as SubjectPublicKeyInfo, while `p256CandidatesOf` passes a bare
  // point to the same parser, so the parser has to take both.
  const key = parseP256PublicKey(new Uint8Array(publicKey))
  // `credentialId` is standard base64 because `assertAccountPasskey` decodes its `allowed` list
  // from that form.
  const authority = {
    ...key,
    credentialId: bytesToBase64(new Uint8Array(credential.rawId)),
    keyId: passkeyKeyId(key),
    account: getAddress(address),
    createdAt: Date.now(),
  }
  // If this rejects, the caller gets no authority, although the authenticator already holds the
  // passkey.
  await saveAuthority(authority)
  return authority
}

/** `allowed` has credential ids in standard base64; when it is empty, any passkey of this site may answer. */
export async function assertAccountPasskey(
  digest: Hex,
  allowed: readonly string[],
): Promise<PasskeyAssertion> {
  if (!webauthnAvailable()) throw new UserError(t('err.noSupport'))
  // The digest itself is the challenge, so the signature covers the batch or enrolment it was
  // computed from.
  const credential = (await navigator.credentials.get({
    publicKey: {
      rpId: location.hostname,
      challenge: hexToBytes(digest),
      allowCredentials: allowed.map((id) => ({ type: 'public-key', id: base64ToBytes(id) })),
      userVerification: 'required',
      timeout: TIMEOUT_MS,
    },
  })) as PublicKeyCredential | null
  if (!credential) throw new UserError(t('err.noAnswer'))
  const response = credential.response as AuthenticatorAssertionResponse
  const clientDataJSON = new TextDecoder().decode(response.clientDataJSON)
  // The browser writes the challenge as unpadded base64url without spaces around the colon, 43
  // characters for 32 bytes, so a text search finds it.
  if (!clientDataJSON.includes(`"challenge":"${hexToBase64Url(digest)}"`))
    throw new UserError(t('err.otherChallenge'))
  // `clientDataJSON` stays the exact text received. `p256CandidatesOf` hashes its bytes, and
  // parsing and writing it again could change them.
  return {
    authenticatorData: new Uint8Array(response.authenticatorData),
    clientDataJSON,
    signature: new Uint8Array(response.signature),
  }
}
