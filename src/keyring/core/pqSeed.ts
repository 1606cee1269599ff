import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'

interface PqKeyPath {
  /** The scheme and what the key is for, such as "ml-dsa-65/near". */
  family: string
  /** The account's derivation number. */
  account: number
  index: number
}

/** Straight from the phrase's seed, through no curve key that a quantum computer could recover. The caller wipes it. */
export function pqSeed(
  walletSeed: Uint8Array,
  { family, account, index }: PqKeyPath,
  length: number,
): Uint8Array {
  for (const [name, value] of Object.entries({ account, index }))
    if (!Number.isSafeInteger(value) || value < 0)
      throw new RangeError(`${name} must be a non-negative integer`)
  return hkdfSha256(walletSeed, {
    salt: 'ZELVAR-QN-k8',
    info: `zelvar/pq/v1/${family}/${account}/${index}`,
    length,
  })
}
