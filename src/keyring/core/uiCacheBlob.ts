import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { NONCE_LENGTH, openBytes, sealBytes } from '#lib/crypto/sealBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

// A small record that the page keeps and only this wallet opens: 0x01, a nonce, the sealed bytes. The label says what
// the record is for, and one sealed for another purpose does not open.

const FORMAT = 1
const TAG_LENGTH = 16

export function sealUiCache(key: Uint8Array, label: string, plaintext: Uint8Array) {
  return concatBytes(Uint8Array.of(FORMAT), sealBytes(key, plaintext, boundTo(label)))
}

/** The caller wipes the result. */
export function openUiCache(key: Uint8Array, label: string, blob: Uint8Array): Uint8Array {
  if (blob.length < 1 + NONCE_LENGTH + TAG_LENGTH) throw new Error('cache blob too short')
  if (blob[0] !== FORMAT) throw new Error(`unknown cache blob version ${blob[0]}`)
  return openBytes(key, blob.subarray(1), boundTo(label))
}

function boundTo(label: string): Uint8Array {
  if (!/^[a-z][a-z0-9-]{0,31}$/.test(label)) throw new Error('Bad cache label')
  return utf8ToBytes(`zelvar-ui-cache/v1/${label}`)
}
