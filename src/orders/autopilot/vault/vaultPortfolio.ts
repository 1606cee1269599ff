import { useSettingsStore } from '#app/settings/settings.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { gatherPortfolio } from '#portfolio/load/loadPortfolio.ts'
import { PAGE_SOURCES } from '#portfolio/load/sources.ts'

/**
 * Also while Monad is switched off in the wallet's own list. Throws when nothing can be read: that is not empty. With
 * `previous`, the last answer, explorers are asked only now and then.
 */
export async function vaultPortfolio(vault: string, previous?: Portfolio): Promise<Portfolio> {
  const settings = useSettingsStore.getState()
  const portfolio = await gatherPortfolio(
    { evmAddress: vault, solanaAddress: '' },
    { ...settings, chainEnabled: { ...settings.chainEnabled, monad: true } },
    PAGE_SOURCES,
    { only: ['monad'], previous },
  )
  const [failed] = portfolio.chainErrors
  if (failed && portfolio.rows.length === 0) throw new Error(failed.error)
  return portfolio
}
