// The Recovery Kit as text: magic, version, seed and checksum in base32, made to survive being printed and typed.

import { KovraFault } from '#passwords/core/KovraFault.ts'
import { sha256 } from '@noble/hashes/sha2.js'

import { attempt } from '#lib/attempt.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { base32ToBytes, bytesToBase32 } from '#lib/encoding/base32.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { LAYOUT_VERSION } from '#passwords/core/constants.ts'
import { HEAD_BYTES, head, startsWith } from '#passwords/core/formats.ts'

export const KIT_SEED_BYTES = 32
const MAGIC = 'ZKK1'
const CHECKSUM_BYTES = 4
const CODE_LENGTH = Math.ceil(((HEAD_BYTES + KIT_SEED_BYTES + CHECKSUM_BYTES) * 8) / 5)
/** As Kovra writes it. Mail programs break the advice around it into lines without a "#", and put ">" before them. */
const WHOLE_CODE = /(?<![\w-])[A-Z2-7]{6}(?:-[\s>]*[A-Z2-7]{6}){10}(?![\w-])/i

/** In groups of six, joined by dashes: all of it fits a QR code's alphanumeric mode. */
export function encodeRecoveryKit(seed: Uint8Array): string {
  const body = concatBytes(head(MAGIC), seed)
  const bytes = concatBytes(body, checksum(body))
  const code = bytesToBase32(bytes)
  wipe(body, bytes)
  return code.replace(/(.{6})(?=.)/g, '$1-')
}

/** From the code or the whole kit file. The caller wipes the seed. */
export function decodeRecoveryKit(text: string): Uint8Array {
  const [lines = text] = WHOLE_CODE.exec(text) ?? []
  const code = lines
    .split(/\r?\n/)
    .filter((line) => !line.trim().startsWith('#'))
    .join('')
    .replace(/[\s>-]/g, '')
    .toUpperCase()
    .replaceAll('0', 'O')
    .replaceAll('1', 'I')
    .replaceAll('8', 'B')
  if (code === '') throw new KovraFault('kitMissing', 'no Recovery Kit code found')
  if (!/^[A-Z2-7]+$/.test(code))
    throw new KovraFault('kitLetters', 'a Recovery Kit code uses only the letters A-Z and the digits 2-7')
  if (code.length !== CODE_LENGTH)
    throw new KovraFault(
      'kitLength',
      `a Recovery Kit code has ${CODE_LENGTH} characters; this one has ${code.length}`,
      { count: CODE_LENGTH, found: code.length },
    )
  const bytes = attempt(() => base32ToBytes(code))
  if (!bytes)
    throw new KovraFault('kitUndecodable', "the Recovery Kit code doesn't decode; a character is wrong")
  try {
    const body = bytes.subarray(0, -CHECKSUM_BYTES)
    if (!equalBytes(checksum(body), bytes.subarray(-CHECKSUM_BYTES)))
      throw new KovraFault('kitChecksum', "the Recovery Kit's checksum doesn't match: a character is wrong")
    if (!startsWith(body, utf8ToBytes(MAGIC)))
      throw new KovraFault('kitForeign', 'this is not a ZELVAR Kovra Recovery Kit')
    const version = body[MAGIC.length]
    if (version !== LAYOUT_VERSION)
      throw new KovraFault('kitVersion', `unknown Recovery Kit version ${version}; update Kovra`, {
        count: version ?? 0,
      })
    return body.slice(HEAD_BYTES)
  } finally {
    wipe(bytes)
  }
}

export const kitFileName = (vaultId: string): string => `zelvar-kovra-recovery-kit-${vaultId.slice(0, 8)}.txt`

const OPENS_WITH = {
  phrase: 'With the 24 words that Kovra showed you, this code opens your passwords on a new device.',
  wallet: 'With your ZELVAR wallet or its recovery phrase, this code opens your passwords on a new device.',
}

/** `second` is the other part of a recovery, and `say` translates the advice. */
export function kitFileText(
  code: string,
  vaultId: string,
  second: keyof typeof OPENS_WITH,
  say = (english: string) => english,
): string {
  return [
    '# ZELVAR Kovra Recovery Kit',
    `# Vault ${vaultId}`,
    '#',
    `# ${say(OPENS_WITH[second])}`,
    `# ${say('Neither works alone, and nobody can make you a new one. Keep the two apart.')}`,
    `# ${say('To recover, open this file in Kovra or paste all of it.')}`,
    '',
    code,
    '',
  ].join('\n')
}

const checksum = (body: Uint8Array) => sha256(body).subarray(0, CHECKSUM_BYTES)
