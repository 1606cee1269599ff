// Every key of a conversation, from the hello on. All of it is HKDF-SHA256 (RFC 5869), and all of it is wire format.

import { sha256 } from '@noble/hashes/sha2.js'

import type { MailBundle } from '#core/mail/mailBundle.ts'
import { VIEW_TAG_BYTES, labelled } from '#core/mail/mailFormat.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'

export type HelloKeys = Record<
  'aeadKey' | 'viewTag' | 'rootSecret' | 'sessionIdInput' | 'signatureKey' | 'signatureTag',
  Uint8Array
>

/** `chainAB` carries messages from the sender of the hello, `chainBA` those to them. */
export type SessionKeys = Record<'sessionId' | 'root' | 'chainAB' | 'chainBA', Uint8Array>

/** One direction of a session: its chain key, and the number of its next message. */
export interface Chain {
  readonly ck: Uint8Array
  readonly n: number
}

/** The public keys that a ratchet step is made against. */
export type RatchetPublicKeys = Pick<MailBundle, 'x25519Pub' | 'kemPub'>

/** Wipes the two shared secrets. */
export function helloKeys(
  xShared: Uint8Array,
  kemShared: Uint8Array,
  oneTimePub: Uint8Array,
  cipherText: Uint8Array,
  recipient: MailBundle,
): HelloKeys {
  const material = concatBytes(xShared, kemShared)
  const salt = sha256(
    labelled(`hello/${recipient.kemId}`, oneTimePub, cipherText, recipient.x25519Pub, recipient.kemPub),
  )
  const keys = {
    ...deriveKeys(material, salt, 'hello-keys', {
      aeadKey: 32,
      viewTag: VIEW_TAG_BYTES,
      rootSecret: 32,
      sessionIdInput: 32,
    }),
    ...deriveKeys(material, salt, 'hello-sig-keys', { signatureKey: 32, signatureTag: VIEW_TAG_BYTES }),
  }
  wipe(material, xShared, kemShared)
  return keys
}

/** The id is the input itself, so that a ratchet step, which passes the id again, keeps it. */
export function sessionSchedule(rootSecret: Uint8Array, sessionIdInput: Uint8Array): SessionKeys {
  return {
    sessionId: Uint8Array.from(sessionIdInput),
    ...deriveKeys(rootSecret, sessionIdInput, 'session-keys', { root: 32, chainAB: 32, chainBA: 32 }),
  }
}

/** One way only: a chain key says nothing about the messages before it. */
export function chainStep({ ck, n }: Chain): { messageKey: Uint8Array; next: Chain } {
  const keys = deriveKeys(ck, undefined, 'chain', { messageKey: 32, ck: 32 })
  return { messageKey: keys.messageKey, next: { ck: keys.ck, n: n + 1 } }
}

/** From the message key, so that a stored skipped key is enough to recognise its message. */
export function viewTagOf(messageKey: Uint8Array): Uint8Array {
  return sha256(labelled('view-tag', messageKey)).slice(0, VIEW_TAG_BYTES)
}

/**
 * The keys after a ratchet step. `head` is the ratchet message up to its view tag, with the sender's new keys and the KEM
 * ciphertext; `against` are the receiver's keys. Wipes the two shared secrets.
 */
export function ratchetSchedule(
  { root, sessionId }: Pick<SessionKeys, 'root' | 'sessionId'>,
  xShared: Uint8Array,
  kemShared: Uint8Array,
  head: Uint8Array,
  against: RatchetPublicKeys,
): SessionKeys {
  const material = concatBytes(root, xShared, kemShared)
  const salt = sha256(labelled('ratchet', head, against.x25519Pub, against.kemPub))
  const { rootSecret } = deriveKeys(material, salt, 'ratchet-root', { rootSecret: 32 })
  const keys = sessionSchedule(rootSecret, sessionId)
  wipe(material, rootSecret, xShared, kemShared)
  return keys
}

/** Cuts one HKDF output into the named lengths, in their order. */
function deriveKeys<Name extends string>(
  material: Uint8Array,
  salt: Uint8Array | undefined,
  purpose: string,
  lengths: Record<Name, number>,
): Record<Name, Uint8Array> {
  const fields = Object.entries<number>(lengths)
  const length = fields.reduce((sum, [, bytes]) => sum + bytes, 0)
  const output = hkdfSha256(material, { ...(salt && { salt }), info: labelled(purpose), length })
  const reader = new ByteReader(output, 'big')
  const keys = Object.fromEntries<Uint8Array>(fields.map(([name, bytes]) => [name, reader.bytes(bytes)]))
  wipe(output)
  return keys as Record<Name, Uint8Array>
}
