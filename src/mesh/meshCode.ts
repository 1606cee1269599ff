/*
 * Carries a packet as text, either behind a prefix or in the `mesh` parameter of a link. Reading
 * goes from text to code to bytes to packet, and sharing takes the same steps backwards.
 */
import { appOrigin, profile } from '#config/deployment/profile.ts'
import { bytesToBase64url } from '#lib/encoding/base64url.ts'

import { MeshError } from './core/MeshError.ts'
import { type MeshPacket, decodeMeshPacket, encodeMeshPacket } from './core/meshPacket.ts'

export const MESH_CODE_PREFIX = 'ZELVARMESH1:'
const CODE = /^[\w-]+$/
/**
 * The parameter may stand anywhere in the query: `?a=1&mesh=AB` gives AB.
 */
const LINK = /^https:\/\/[^\s?#]+\?(?:[^\s#]*&)?mesh=([\w-]+)(?:[&#]|$)/

export const encodeMeshCode = (bytes: Uint8Array): string => bytesToBase64url(bytes)

/** Unlike `base64urlToBytes` it ignores leftover bits. */
export function decodeMeshCode(code: string): Uint8Array {
  // One letter left over after groups of four holds 6 bits, too few for a byte.
  if (/[^\w-]/.test(code) || code.length % 4 === 1) throw notACode()
  // atob() wants the standard alphabet, but does without the padding.
  const binary = atob(code.replaceAll('-', '+').replaceAll('_', '/'))
  return Uint8Array.from(binary, (letter) => letter.codePointAt(0) ?? 0)
}

export function extractMeshCode(text: string): string | undefined {
  const trimmed = text.trim()
  if (trimmed.startsWith(MESH_CODE_PREFIX)) return CODE.exec(trimmed.slice(MESH_CODE_PREFIX.length))?.[0]
  // The local world has no certificate.
  const isLocal = profile === 'local' && trimmed.startsWith(`${appOrigin}/`)
  // The scheme is swapped only to satisfy the pattern; just the code is returned.
  return LINK.exec(isLocal ? trimmed.replace(/^http:/, 'https:') : trimmed)?.[1]
}

export const isMeshCode = (text: string): boolean => extractMeshCode(text) !== undefined

export function parseMeshText(text: string): MeshPacket {
  const code = extractMeshCode(text)
  if (code === undefined) throw notACode()
  return decodeMeshPacket(decodeMeshCode(code))
}

export const linkOfCode = (code: string): string => `${appOrigin}/?mesh=${code}`

export const meshShareLink = (packet: MeshPacket): string =>
  linkOfCode(encodeMeshCode(encodeMeshPacket(packet)))

const notACode = () => new MeshError('text', 'not a ZELVAR Mesh code')
