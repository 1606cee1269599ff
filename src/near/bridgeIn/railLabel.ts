import type { BridgeRail } from './core/bridgeSources.ts'
import { bridgeInT as t } from './texts.ts'

export function railLabel(rail: BridgeRail): string {
  if (rail === 'hop') return t('bridgeIn.rail.hop')
  return rail === 'intents' ? 'NEAR Intents' : 'Exolix'
}
