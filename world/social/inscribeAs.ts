/*
 * Writes a post to the inscriptions contract in anybody's name and returns its id and root. The
 * text and media are packed into one blob, a dry run tells the id, and `callAs` then sends the
 * same call. The id is also worked out here, so a contract that names posts differently is noticed
 * at once. `topic` makes refs for records that have no parent post.
 */
import { createHash } from 'node:crypto'

import {
  decodeAbiParameters,
  encodeFunctionData,
  encodeAbiParameters,
  keccak256,
  zeroHash,
  type Address,
  type Hex,
} from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { callAs } from './callAs.ts'
import { INSCRIPTIONS } from './setUp.ts'

export interface Inscribing {
  text: string
  media?: readonly { mime: string; bytes: Buffer }[]
  /** 0 is a post, 1 a reply, 10 a profile. */
  kind?: number
  /** A parent's id, or a topic. */
  ref?: Hex
}

/** Inscribes a post as anybody, in one call. */
export async function inscribeAs(
  engine: Engine,
  author: Address,
  { text, media = [], kind = 0, ref = zeroHash }: Inscribing,
): Promise<{ id: Hex; root: Hex }> {
  const createdAt = Math.floor(Date.now() / 1000)
  // Only type and size are listed. The bytes follow the manifest in the same order, so the sizes
  // tell where each one ends.
  const entries = media.map(({ mime, bytes }) => ({ mime, size: bytes.length }))
  const manifest = Buffer.from(JSON.stringify({ v: 1, text, media: entries, createdAt }))
  const length = Buffer.alloc(4)
  length.writeUInt32BE(manifest.length)
  const blob = Buffer.concat([Buffer.from('ZKP1'), length, manifest, ...media.map(({ bytes }) => bytes)])

  const args = [kind, ref, `0x${blob.toString('hex')}`]
  const call = { to: INSCRIPTIONS, source: 'social/Inscriptions', functionName: 'inscribe', args }
  const data = encodeFunctionData({ abi: contract(call.source).abi, ...call })
  const question = { from: author, to: INSCRIPTIONS, data }
  // A transaction doesn't hand back what the function returns, so the id is asked for with
  // `eth_call`, which changes nothing. It has to come before the real call, while the state is
  // still the same.
  const [id] = decodeAbiParameters(
    [{ type: 'bytes32' }],
    await engine.ask<Hex>('eth_call', [question, 'latest']),
  )
  await callAs(engine, author, call)

  // The root depends on the blob alone. The id mixes in the author, so the same blob from two
  // authors has one root and two ids.
  const root: Hex = `0x${sha256(Buffer.concat([Buffer.of(0), sha256(blob)])).toString('hex')}`
  const expected = keccak256(encodeAbiParameters([{ type: 'address' }, { type: 'bytes32' }], [author, root]))
  if (id !== expected) throw new Error(`The contract names a post ${id} that should be ${expected}.`)
  return { id, root }
}

/** The ref that records of one subject are filed under. */
export function topic(name: string, subject: string): Hex {
  return `0x${sha256(Buffer.from(`zelvar.${name}.v1\n${subject}`)).toString('hex')}`
}

const sha256 = (bytes: Buffer) => createHash('sha256').update(bytes).digest()
