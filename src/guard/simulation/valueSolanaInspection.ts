import { SOL_DECIMALS } from '#guard/solana/core/classify/classification.ts'
import type { SolanaTxInspection } from '#guard/solana/core/review/inspection.ts'
import { shortSolanaAddress } from '#guard/solana/core/shortSolanaAddress.ts'
import { Totals } from '#guard/solana/core/Totals.ts'
import type { SolanaInspection } from '#guard/solana/preview/solanaInspection.ts'
import { translateSafetyText } from '#guard/translateSafetyText.ts'

import { type AssetFacts, isPegged, listedToken, marketPrices, nativeAssetFacts } from './assetFacts.ts'
import { t } from './texts.ts'
import { type Valuation, addValuations, unmeasured, valuationLine, valuationTotals } from './valuation.ts'

const SOLANA = { id: 'solana', gasToken: { symbol: 'SOL', decimals: SOL_DECIMALS } }

/** Each transaction of a batch counts by itself: a site can drop the one that pays back. */
export async function valueSolanaInspection(inspection: SolanaInspection | undefined): Promise<Valuation> {
  if (!inspection || inspection.status === 'loading') return unmeasured(t('stillSimulating'))
  if (inspection.status === 'unavailable') return unmeasured(translateSafetyText(inspection.reason))
  if (inspection.status === 'static') return unmeasured(t('solanaStatic'))
  const mints = new Set(inspection.items.flatMap(({ tokenChanges }) => tokenChanges.map(({ mint }) => mint)))
  const [sol, prices] = await Promise.all([nativeAssetFacts(SOLANA), marketPrices(SOLANA.id, [...mints])])
  return inspection.items
    .map((item) => valueItem(item, sol, prices))
    .reduce(addValuations, valuationTotals([]))
}

function valueItem(
  { solDelta, tokenChanges }: SolanaTxInspection,
  sol: AssetFacts,
  prices: ReadonlyMap<string, number>,
): Valuation {
  const byMint = new Totals<string>()
  for (const { mint, before, after } of tokenChanges) byMint.add(mint, after - before)
  const factsOf = (mint: string): AssetFacts => {
    const listed = listedToken(SOLANA.id, mint)
    return {
      symbol: listed?.symbol ?? shortSolanaAddress(mint),
      decimals: tokenChanges.findLast((change) => change.mint === mint)?.decimals,
      verified: listed !== undefined,
      price: isPegged(listed) ? 1 : (prices.get(mint.toLowerCase()) ?? null),
    }
  }
  const changes = [
    [sol, solDelta] as const,
    ...Array.from(byMint, ([mint, delta]) => [factsOf(mint), delta] as const),
  ]
  return valuationTotals(
    changes.filter(([, delta]) => delta !== 0n).map(([facts, delta]) => valuationLine(facts, delta)),
  )
}
