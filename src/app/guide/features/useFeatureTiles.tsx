import { usePanels } from '#app/navigation/usePanels.ts'
import { openPqSend } from '#app/session/openPqSend.ts'
import { SETTLEMENT_CHAINS } from '#app/settings/settlementChains.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { market } from '#config/deployment/market.ts'

import { FEATURE_TILES } from './featureTiles.ts'
import { usePanelName } from './panelNames.ts'
import { useFeaturesT } from './texts.ts'

type Tile = (typeof FEATURE_TILES)[number]

export function useFeatureTiles() {
  const t = useFeaturesT()
  const nameOf = usePanelName()
  const { has, open } = usePanels()
  const home = SETTLEMENT_CHAINS[useSettingsStore((settings) => settings.settlementChain)]
  // Without an address for the wallet's own coin, its tile would open a swap for another one.
  const isThere = (tile: Tile) => has(tile.opens) && (idOf(tile) !== 'zelvar' || market.zelvarToken !== '')
  return FEATURE_TILES.filter(isThere).map((tile) => {
    const id = idOf(tile)
    const name = nameOf(id)
    return {
      id,
      group: tile.group,
      icon: tile.icon,
      mark: 'coin' in tile && <TokenIcon symbol={tile.coin} />,
      name,
      note: t(`${id}.sub`, home),
      ...('tag' in tile && { tag: tile.tag === 'IRONWOOD' ? tile.tag : t(`tag.${tile.tag}`) }),
      onClick: () => {
        if (id === 'zelvar') open('swap', { initialTo: 'ZELVAR' })
        else if (id === 'pqsend') openPqSend()
        else if (id === 'bitcoin') open('intents', { initial: { to: 'BTC', toChain: id }, title: name })
        else open(id)
      },
    }
  })
}

const idOf = (tile: Tile) => ('id' in tile ? tile.id : tile.opens)
