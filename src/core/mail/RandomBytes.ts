/** A cryptographic generator. Pure code has none of its own, so whoever seals or signs hands one in. */
export type RandomBytes = (length: number) => Uint8Array
