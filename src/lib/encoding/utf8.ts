// On the platform's own coders: this file is part of the first load, where a library's would cost 6 kB.

export function utf8ToBytes(text: string): Uint8Array<ArrayBuffer> {
  // The encoder would take a missing password for an empty one.
  if (typeof text !== 'string') throw new TypeError('string expected')
  return new TextEncoder().encode(text)
}

/** Refuses bytes that are not UTF-8; a leading byte order mark stays. */
export function bytesToUtf8(bytes: Uint8Array): string {
  if (!ArrayBuffer.isView(bytes)) throw new TypeError('bytes expected')
  return new TextDecoder('utf-8', { ignoreBOM: true, fatal: true }).decode(bytes)
}
