/*
 * Decodes the pool, custody and position accounts of Jupiter's perpetuals, derives where an
 * owner's positions can lie, and values them. The pool yields custody addresses, the decoded
 * custodies yield the candidate addresses, and decodePerpsPosition turns the data found there into
 * positions for perpsUnrealisedPnl.
 */
import { jupiterPerps } from '#config/deployment/solanaYield.ts'
import { solanaAddressBytes as key } from '#core/chains/solana/solanaAddress.ts'

import { AccountReader } from './AccountReader.ts'
import { derive } from './instructions.ts'

export type PerpsCustody = ReturnType<typeof decodePerpsCustody>
export type PerpsPosition = NonNullable<ReturnType<typeof decodePerpsPosition>>

const [LONG, SHORT] = [1, 2]

export function decodePerpsPool(data: Uint8Array): string[] {
  // Starts behind the 8-byte Anchor discriminator.
  const reader = new AccountReader(data).seek(8)
  const nameLength = reader.u32()
  // The name's length decides where the list begins: a name of 4 bytes puts the count at 16 and
  // the first key at 20.
  return Array.from({ length: reader.skip(nameLength).u32() }, () => reader.pubkey())
}

export function decodePerpsCustody(address: string, data: Uint8Array) {
  const reader = new AccountReader(data)
  return { address, mint: reader.seek(40).pubkey(), isStable: reader.seek(105).u8() === 1 }
}

export function decodePerpsPosition(address: string, data: Uint8Array) {
  const side = data[152]
  // Data that is too short or has another side gives undefined instead of throwing, so callers
  // have to filter.
  if (data.length < 210 || (side !== LONG && side !== SHORT)) return undefined
  const reader = new AccountReader(data)
  // Dollars are stored with 6 decimals: 1,500,000 is 1.5.
  const usd = (offset: number) => Number(reader.seek(offset).u64()) / 1e6
  return {
    address,
    custody: reader.seek(72).pubkey(),
    collateralCustody: reader.seek(104).pubkey(),
    side: side === LONG ? ('long' as const) : ('short' as const),
    entryPriceUsd: usd(153),
    sizeUsd: usd(161),
    collateralUsd: usd(169),
  }
}

/** The addresses of all positions that an owner can have: a long is backed by its own asset, a short by a stablecoin. */
export function perpsPositionCandidates(owner: string, custodies: readonly PerpsCustody[]): string[] {
  const perpsPositionAddress = (custody: PerpsCustody, collateral: PerpsCustody, side: number) =>
    derive(
      jupiterPerps.program,
      'position',
      ...[owner, jupiterPerps.pool, custody.address, collateral.address].map(key),
      Uint8Array.of(side),
    )
  // Three other assets and two stablecoins make 3 × (1 + 2) = 9 candidates.
  const stables = custodies.filter(({ isStable }) => isStable)
  return custodies
    .filter(({ isStable }) => !isStable)
    .flatMap((custody) => [
      perpsPositionAddress(custody, custody, LONG),
      ...stables.map((stable) => perpsPositionAddress(custody, stable, SHORT)),
    ])
}

export function perpsUnrealisedPnl({ side, entryPriceUsd, sizeUsd }: PerpsPosition, markUsd: number): number {
  if (entryPriceUsd <= 0) return 0
  // $1000 entered at 100 and marked at 110 gains 100 as a long and loses 100 as a short.
  return ((side === 'long' ? sizeUsd : -sizeUsd) * (markUsd - entryPriceUsd)) / entryPriceUsd
}
