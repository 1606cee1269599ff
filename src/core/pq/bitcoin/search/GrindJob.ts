/** The end of a message whose double SHA-256 is searched, with the locktime's four bytes left at zero. */
export interface GrindTail {
  /** SHA-256's eight chaining words after the whole blocks before the tail. */
  mid: number[]
  /** One or two blocks as big-endian words, with their padding. */
  words: number[]
  /** Where the locktime begins, in bytes of the first block. */
  locktimeOffset: number
}

/** All that a search needs to know of a spend, and nothing secret. */
export interface GrindJob {
  v: 1
  /** The sequence of the vault's input: it carries the nonce. */
  sequence: number
  z1: GrindTail
  z0: GrindTail
  /** 1 to 32. */
  prefixBits: number
  /** Ascending, each below 2^prefixBits. */
  prefixes: number[]
}
