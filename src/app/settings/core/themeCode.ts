import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { parseColour } from './colour.ts'
import { type CustomTheme, normalizeCustomTheme } from './customTheme.ts'
import { recordOf } from './storedValue.ts'

const PREFIX = 'zelvar-theme:'
const LONGEST = 600

export function encodeThemeCode(theme: CustomTheme): string {
  return PREFIX + bytesToBase64(utf8ToBytes(JSON.stringify(normalizeCustomTheme(theme))))
}

export function decodeThemeCode(text: string): CustomTheme | null {
  const code = text.trim()
  if (!code.startsWith(PREFIX) || code.length > LONGEST) return null
  try {
    const theme: unknown = JSON.parse(bytesToUtf8(base64ToBytes(code.slice(PREFIX.length))))
    return parseColour(recordOf(theme)['accent']) ? normalizeCustomTheme(theme) : null
  } catch {
    return null
  }
}
