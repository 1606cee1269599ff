import { sha256 } from '@noble/hashes/sha2.js'

import { findProgramAddress, isOnCurve } from '#core/chains/solana/programAddress.ts'
import { solanaAddressBytes } from '#core/chains/solana/solanaAddress.ts'
import { agreed } from '#chains/agreed.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

const NAME_PROGRAM = 'namesLPneVptA9Z5rqUDD9tMTWEJwofgaYwp8cawRkX'
const SOL_ROOT = '58PwtjSDuFHuUkYjH9BYnnQKHfwo9reZhC2zMJv9JPkx'

/** The wallet that owns a .sol name, as several nodes have it; null when nobody does. Throws when no node answers. */
export async function resolveSolName(name: string, urls: readonly string[]): Promise<string | null> {
  const label = name
    .trim()
    .toLowerCase()
    .replace(/\.sol$/, '')
  if (!label || /[.\s]/.test(label)) return null
  return agreed({ rpcs: urls }, ({ rpcs }) => ownerIn(rpcs, label))
}

async function ownerIn(urls: readonly string[], label: string): Promise<string | null> {
  const answer = await solanaRpc(urls, 'getAccountInfo', [solNameAccount(label), { encoding: 'base64' }])
  const { value } = answer as { value?: { data?: unknown } | null }
  const data = base64ToBytes(Array.isArray(value?.data) ? String(value.data[0]) : '')
  return ownerOf(data)
}

export function solNameAccount(label: string): string {
  const hashed = sha256(utf8ToBytes(`SPL Name Service${label}`))
  const noClass = new Uint8Array(32)
  return findProgramAddress([hashed, noClass, solanaAddressBytes(SOL_ROOT)], NAME_PROGRAM).address
}

/** A record begins with its parent, its owner and its class, 32 bytes each. */
function ownerOf(record: Uint8Array): string | null {
  const owner = record.subarray(32, 64)
  if (record.length < 96 || owner.every((byte) => byte === 0)) return null
  // A name that was turned into a token belongs to a program, and what is paid there is lost.
  return isOnCurve(owner) ? bytesToBase58(owner) : null
}
