import { ALGO } from '#chains/algorand/algorandAccount.ts'
import {
  ALGORAND_KNOWN_ASSETS,
  type AlgorandAssetRow,
  type Verification,
} from '#chains/algorand/algorandAssets.ts'
import type { AlgorandHolding } from '#chains/algorand/getAlgorandHoldings.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'

export interface AlgoToken {
  /** 0 is ALGO. */
  readonly id: bigint
  readonly symbol: string
  readonly name: string
  readonly decimals: number
  readonly verification: Verification
  readonly logo: string | null
}

export const ALGO_TOKEN: AlgoToken = {
  ...ALGO,
  id: 0n,
  name: 'Algorand',
  verification: 'verified',
  logo: null,
}

export const ALGORAND_SWAP_TOKENS: readonly AlgoToken[] = [
  ALGO_TOKEN,
  ...[...ALGORAND_KNOWN_ASSETS]
    .toSorted(([a], [b]) => Number(a - b))
    .map(([id, known]) => algoTokenOf({ ...known, id, verification: 'verified', logo: null })),
]

export const popularAlgoToken = (id: bigint) => ALGORAND_SWAP_TOKENS.find((token) => token.id === id)

/** Whoever makes an asset chooses its names; only one that others vouch for keeps its logo. */
export function algoTokenOf({
  id,
  name,
  unitName,
  decimals,
  verification,
  logo,
}: Omit<AlgorandAssetRow, 'usd'>): AlgoToken {
  const isVouched = verification === 'verified' || verification === 'trusted'
  return {
    id,
    symbol: cleanTokenText(unitName || name, 24) || `ASA ${id}`,
    name: cleanTokenText(name, 64),
    decimals,
    verification,
    logo: isVouched && logo?.startsWith('https://') ? logo : null,
  }
}

/** As every network's lists name it. */
export const algoAddress = ({ id }: Pick<AlgoToken, 'id'>) => (id === 0n ? 'native' : String(id))

export const heldAlgoToken = (held: AlgorandHolding) =>
  algoTokenOf({ ...held, id: held.assetId, unitName: held.symbol, logo: null })

export const unknownAlgoToken = (id: bigint) =>
  algoTokenOf({ id, name: '', unitName: '', decimals: 0, verification: 'unverified', logo: null })
