// A record travels as one to six parts, each the plaintext of one envelope: a two-byte header length, the JSON header, a
// chunk of the body, the signature (first part only), then the envelope's zero padding.

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { groupBy } from '#lib/groupBy.ts'
import { isRecord } from '#lib/isRecord.ts'
import { MAX_POST_ITEMS, SIGNATURE_BYTES } from '#passwords/core/constants.ts'
import {
  digestOf,
  isHex32,
  isId,
  isWhole,
  isZero,
  jsonBytes,
  newId,
  parseJson,
} from '#passwords/core/formats.ts'

import {
  CHUNK_BYTES,
  type RecordFacts,
  type VaultRecord,
  checkRecord,
  factsFault,
  factsOf,
} from './VaultRecord.ts'

interface PartHeader extends RecordFacts {
  readonly v: 1
  /** Random, shared by the parts of one record. */
  readonly rid: string
  readonly part: number
  readonly parts: number
  /** The hash of the whole body. */
  readonly sha: string
  readonly len: number
  readonly sig: number
}

export interface RecordPart {
  readonly header: PartHeader
  readonly chunk: Uint8Array
  readonly signature: Uint8Array | undefined
}

const MAX_HEADER_BYTES = 512
const HEADER_KEYS = 'epoch,folder,id,len,op,part,parts,rev,rid,sha,sig,ts,v,writer'
const AGREED = ['op', 'folder', 'epoch', 'id', 'rev', 'ts', 'writer', 'parts', 'sha'] as const
const NOTHING = new Uint8Array()

export function encodeRecord(record: VaultRecord, rng: RandomBytes): Uint8Array[] {
  checkRecord(record)
  const { body, signature = NOTHING } = record
  const [rid, sha] = [newId(rng), digestOf(body)]
  const first = CHUNK_BYTES - signature.length
  const chunks = [body.subarray(0, first)]
  for (let at = first; at < body.length; at += CHUNK_BYTES) chunks.push(body.subarray(at, at + CHUNK_BYTES))

  return chunks.map((chunk, part) => {
    const tail = part === 0 ? signature : NOTHING
    const place = { rid, part, parts: chunks.length, sha, len: chunk.length, sig: tail.length }
    const header = jsonBytes({ v: 1, ...factsOf(record), ...place } satisfies PartHeader)
    return concatBytes(toBigEndian(header.length, 2), header, chunk, tail)
  })
}

/** Never throws. */
export function decodeRecordPart(plain: Uint8Array): RecordPart | undefined {
  const chunkAt = 2 + Number(fromBigEndian(plain.subarray(0, 2)))
  if (chunkAt > 2 + MAX_HEADER_BYTES || chunkAt > plain.length) return undefined
  const header = parseJson(plain.subarray(2, chunkAt))
  if (!isHeader(header)) return undefined
  const signatureAt = chunkAt + header.len
  const end = signatureAt + header.sig
  if (end > plain.length || !isZero(plain.subarray(end))) return undefined
  return {
    header,
    chunk: plain.slice(chunkAt, signatureAt),
    signature: header.sig > 0 ? plain.slice(signatureAt, end) : undefined,
  }
}

function isHeader(value: unknown): value is PartHeader {
  if (!isRecord(value) || Object.keys(value).toSorted().join() !== HEADER_KEYS) return false
  const { v, rid, sha, part, parts, len, sig } = value
  return (
    v === 1 &&
    factsFault(value) === undefined &&
    isId(rid) &&
    isHex32(sha) &&
    isWhole(parts, 1, MAX_POST_ITEMS) &&
    isWhole(part, 0, parts - 1) &&
    isWhole(len, 0, CHUNK_BYTES) &&
    (sig === 0 || (sig === SIGNATURE_BYTES && part === 0))
  )
}

/** The complete records among the parts, whatever their order. */
export function reassembleRecords(parts: readonly RecordPart[]): VaultRecord[] {
  return [...groupBy(parts, ({ header }) => header.rid).values()].flatMap((group) => joinParts(group) ?? [])
}

function joinParts(group: readonly RecordPart[]): VaultRecord | undefined {
  const parts = [...groupBy(group, ({ header }) => header.part).values()]
    .map(([firstSeen]) => firstSeen)
    .toSorted((a, b) => a.header.part - b.header.part)
  const [first] = parts
  if (first?.header.parts !== parts.length) return undefined
  if (!parts.every(({ header }) => AGREED.every((key) => header[key] === first.header[key]))) return undefined
  const body = concatBytes(...parts.map(({ chunk }) => chunk))
  if (digestOf(body) !== first.header.sha) return undefined
  return { ...factsOf(first.header), body, signature: first.signature }
}
