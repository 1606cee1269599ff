// On the platform's own coders, like `utf8.ts`.

/** Fewer than a call may have arguments. */
const BYTES_AT_ONCE = 0x2000

/** With padding. */
export function bytesToBase64(bytes: Uint8Array): string {
  let binary = ''
  for (let at = 0; at < bytes.length; at += BYTES_AT_ONCE)
    binary += String.fromCodePoint(...bytes.subarray(at, at + BYTES_AT_ONCE))
  return btoa(binary)
}

/** Refuses missing padding and other characters. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const binary = atob(text)
  // `atob` passes over spaces, missing padding and stray bits at the end.
  if (btoa(binary) !== text) throw new SyntaxError('invalid base64')
  const bytes = new Uint8Array(binary.length)
  for (let at = 0; at < bytes.length; at++) bytes[at] = binary.codePointAt(at) ?? 0
  return bytes
}
