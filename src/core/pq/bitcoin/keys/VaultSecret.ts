// The secret of one vault key: a number for each commitment, spread over the curve's order so that the windows in which
// they open a position never touch, and one ordinary key. Everything comes from the wallet's seed and the key's path.

import type { PqbtcNetwork } from '#core/pq/bitcoin/vaultRecords.ts'
import { type PqsbLayout, lengthWindow, validateLayout } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { nonZeroScalar } from '#lib/crypto/nonZeroScalar.ts'

import { ORDER } from './curve.ts'

export interface VaultKeyPath {
  readonly network: PqbtcNetwork
  readonly layout: PqsbLayout
  /** The account's derivation number. */
  readonly account: number
  readonly index: number
}

export interface VaultSecret {
  readonly path: VaultKeyPath
  /** One per commitment. */
  readonly scalars: readonly bigint[]
  readonly ecdsaKey: bigint
}

/** Part of every key: another label would hide people's money from them. */
export const PQBTC_KEY_LABEL = 'zelvar-pqbtc-v1'

const LARGEST_S = (ORDER - 1n) / 2n

export function deriveVaultSecret(seed: Uint8Array, path: VaultKeyPath): VaultSecret {
  const { network, layout, account, index } = path
  if (seed.length < 32) throw new Error('seed too short')
  if (!isIndex(account)) throw new Error('account must be a non-negative integer')
  if (!isIndex(index)) throw new Error('index must be a non-negative integer')
  validateLayout(layout)
  if (layout.insecure && network === 'mainnet') throw new Error('test layouts are refused on mainnet')

  const label = `zelvar/pqbtc/v1/${network}/${layout.id}/${account}/${index}`
  const root = hkdfSha256(seed, { salt: PQBTC_KEY_LABEL, info: label })
  const expand = (info: string, length: number) => hkdfSha256(root, { salt: PQBTC_KEY_LABEL, info, length })
  try {
    const scalars = scalarCells(layout, expand)
    const secret = {
      path,
      scalars: Object.freeze(scalars),
      ecdsaKey: nonZeroScalar(expand('ecdsa', 48), ORDER),
    }
    checkVaultSecret(secret)
    return secret
  } finally {
    wipe(root)
  }
}

type Expand = (info: string, length: number) => Uint8Array

/** Each scalar has a cell of its own, in a secret order, and keeps a window's distance to the cell's end. */
function scalarCells({ commitments, lengths }: PqsbLayout, expand: Expand): bigint[] {
  const { L } = lengthWindow(Math.max(...lengths))
  const start = L + 1n
  const width = (LARGEST_S - L - start + 1n) / BigInt(commitments)
  const spread = width - 2n * L - 1n
  if (spread < 1n << 200n) throw new Error('cells too narrow for this layout')
  const cells = shuffledCells(commitments, expand('cells', 8 * commitments))
  return cells.map((cell, entry) => {
    const random = expand(`scalar/${entry}`, 48)
    const offset = fromBigEndian(random) % spread
    wipe(random)
    return start + BigInt(cell) * width + offset
  })
}

function shuffledCells(count: number, random: Uint8Array): number[] {
  const cells = Array.from({ length: count }, (_, cell) => cell)
  for (let at = count - 1; at > 0; at--) {
    const other = Number(fromBigEndian(random.subarray(8 * at, 8 * at + 8)) % BigInt(at + 1))
    const moved = cells[at] as number
    cells[at] = cells[other] as number
    cells[other] = moved
  }
  wipe(random)
  return cells
}

/** Overlapping windows would let one signature serve two entries. */
export function checkVaultSecret({ path: { layout }, scalars, ecdsaKey }: VaultSecret): void {
  if (scalars.length !== layout.commitments) throw new Error('wrong number of scalars')
  const { L } = lengthWindow(Math.max(...layout.lengths))
  if (!scalars.every((scalar) => scalar > L && scalar <= LARGEST_S))
    throw new Error('a scalar outside L < s <= (n - 1) / 2')
  const signed = scalars.flatMap((scalar) => [scalar, ORDER - scalar]).toSorted((a, b) => (a < b ? -1 : 1))
  const first = signed[0] as bigint
  for (const [at, value] of signed.entries())
    if ((signed[at + 1] ?? first + ORDER) <= value + 2n * L) throw new Error('two acceptance windows overlap')
  if (ecdsaKey < 1n || ecdsaKey >= ORDER) throw new Error('bad ordinary key')
}

function isIndex(value: number): boolean {
  return Number.isSafeInteger(value) && value >= 0
}
