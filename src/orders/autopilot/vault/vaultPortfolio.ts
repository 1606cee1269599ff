import { useSettingsStore } from '#app/settings/settings.ts'
import { VAULT_TOKENS } from '#orders/autopilot/session/autopilotFeatures.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { gatherPortfolio, type LoadOptions } from '#portfolio/load/loadPortfolio.ts'
import { PAGE_SOURCES } from '#portfolio/load/sources.ts'

/** What a session can trade, whoever else knows of it. */
const alsoTokens = Array.from(VAULT_TOKENS, ([symbol, token]) => ({ chainId: 'monad', symbol, ...token }))

/** Explorers can hold up an answer for half a minute. */
export const WITHOUT_EXPLORERS = {
  ...PAGE_SOURCES,
  explorer: () => Promise.reject(new Error('Explorers are not asked.')),
}

/**
 * Also while Monad is switched off in the wallet's own list. Throws when nothing can be read: that is not empty. With
 * `previous`, the last answer, explorers are asked only now and then.
 */
export async function vaultPortfolio(
  vault: string,
  options: Pick<LoadOptions, 'previous' | 'onProgress'> = {},
  sources = PAGE_SOURCES,
): Promise<Portfolio> {
  const settings = useSettingsStore.getState()
  const portfolio = await gatherPortfolio(
    { evmAddress: vault, solanaAddress: '' },
    { ...settings, chainEnabled: { ...settings.chainEnabled, monad: true } },
    sources,
    { ...options, alsoTokens, only: ['monad'] },
  )
  const [failed] = portfolio.chainErrors
  if (failed && portfolio.rows.length === 0) throw new Error(failed.error)
  return portfolio
}
