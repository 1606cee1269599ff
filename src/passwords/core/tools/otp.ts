// Time-based one-time codes (RFC 6238 over RFC 4226), and the otpauth links that sites hand out for them.

import { hmac } from '@noble/hashes/hmac.js'
import { sha1 } from '@noble/hashes/legacy.js'
import { sha256, sha512 } from '@noble/hashes/sha2.js'

import { attempt } from '#lib/attempt.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { isWhole } from '#passwords/core/formats.ts'

const HASHES = { SHA1: sha1, SHA256: sha256, SHA512: sha512 }
const BASE32 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'

export interface OtpSetup {
  readonly secret: Uint8Array
  readonly algorithm: keyof typeof HASHES
  readonly digits: number
  /** In seconds. */
  readonly period: number
  readonly issuer: string
  readonly account: string
}

/** Lenient, unlike the toolbox's decoder: sites hand out secrets in groups, and with spare bits that aren't zero. */
export function decodeBase32Secret(text: string): Uint8Array {
  const letters = text.replace(/[\s-]/g, '').replace(/=+$/, '').toUpperCase()
  if (!/^[A-Z2-7]+$/.test(letters)) throw new Error('not a base32 secret')
  const bits = [...letters].map((letter) => BASE32.indexOf(letter).toString(2).padStart(5, '0')).join('')
  const secret = Uint8Array.from(bits.match(/.{8}/g) ?? [], (byte) => Number.parseInt(byte, 2))
  if (secret.length < 10) throw new Error('secret is shorter than 80 bits')
  return secret
}

/** From a bare secret or an otpauth link. */
export function parseOtpSetup(typed: string): OtpSetup {
  const text = typed.trim()
  if (!/^otpauth:\/\//i.test(text))
    return {
      secret: decodeBase32Secret(text),
      algorithm: 'SHA1',
      digits: 6,
      period: 30,
      issuer: '',
      account: '',
    }

  const link = attempt(() => splitLink(text))
  if (!link) throw new Error('not a valid otpauth link')
  const { host, label, parameter } = link
  if (host.toLowerCase() !== 'totp') throw new Error('only time-based (totp) codes are supported')
  const secret = decodeBase32Secret(parameter('secret') ?? '')
  const algorithm = (parameter('algorithm') ?? 'SHA1').toUpperCase()
  if (!isAlgorithm(algorithm)) throw new Error('unsupported algorithm')
  const [digits, period] = [Number(parameter('digits') ?? 6), Number(parameter('period') ?? 30)]
  if (!isWhole(digits, 6, 8)) throw new Error('digits must be 6, 7 or 8')
  if (!isWhole(period, 10, 300)) throw new Error('period must be 10–300 seconds')
  const colon = label.indexOf(':')
  const issuer = parameter('issuer') ?? label.slice(0, Math.max(colon, 0))
  return { secret, algorithm, digits, period, issuer, account: label.slice(colon + 1).trim() }
}

/** `remaining` counts whole seconds, from the period down to 1. */
export function otpCode(setup: OtpSetup, timeMs: number): { code: string; remaining: number } {
  const { secret, algorithm, digits, period } = setup
  const seconds = Math.floor(timeMs / 1000)
  const mac = hmac(HASHES[algorithm], secret, toBigEndian(Math.floor(seconds / period), 8))
  const view = new DataView(mac.buffer, mac.byteOffset)
  const truncated = view.getUint32(view.getUint8(mac.length - 1) & 0xf) & 0x7fffffff
  return {
    code: String(truncated % 10 ** digits).padStart(digits, '0'),
    remaining: period - (seconds % period),
  }
}

const isAlgorithm = (name: string): name is OtpSetup['algorithm'] => Object.hasOwn(HASHES, name)

/** By hand: older web views give a `URL` of an unknown scheme no host. */
function splitLink(text: string) {
  const [, host, path = '', query = ''] =
    /^otpauth:\/\/([^\s/?#]+)(?:\/([^?#]*))?(?:\?([^#]*))?(?:#|$)/i.exec(text) ?? []
  if (host === undefined) return undefined
  const parameter = (name: string) => {
    const value = query.split('&').find((pair) => pair.startsWith(`${name}=`))
    return value && percentDecoded(value.slice(name.length + 1).replaceAll('+', ' '))
  }
  return { host, label: percentDecoded(path), parameter }
}

/** A stray percent sign in a name must not cost the code. */
const percentDecoded = (text: string) => attempt(() => decodeURIComponent(text)) ?? text
