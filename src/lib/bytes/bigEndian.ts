/** Refuses a negative value and one that needs more than `length` bytes. */
export function toBigEndian(value: bigint | number, length: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(length)
  let rest = BigInt(value)
  // Shifting a negative bigint right never makes it positive, so the check at the end would let it
  // through.
  if (rest < 0n) throw new RangeError('A negative number has no unsigned bytes.')
  for (let at = length - 1; at >= 0; at--) {
    bytes[at] = Number(rest & 0xffn)
    rest >>= 8n
  }
  // What is left after `length` bytes did not fit: 256 in one byte writes 0 and leaves 1.
  if (rest > 0n) throw new RangeError(`The number does not fit in ${length} bytes.`)
  return bytes
}

export function fromBigEndian(bytes: Uint8Array): bigint {
  let value = 0n
  for (const byte of bytes) value = (value << 8n) | BigInt(byte)
  return value
}
