import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Title } from '#app/ui/Title.tsx'
import { hasInAppBrowser } from '#app/session/platform/nativeShell.ts'
import { NftGalleryBody } from '#portfolio/nfts/NftGalleryBody.tsx'
import type { TabProps } from '#simple/sheets/sheet.ts'
import { buyWay, follow, type Way } from '#simple/way.ts'

import { MARKET_LISTS } from './marketLists.ts'
import type { MarketSegment } from './marketRules.ts'
import { Markets } from './Markets.tsx'
import { useExploreT } from './texts.ts'

const SEGMENTS = ['stocks', 'memes', 'trending', 'collect', 'apps'] as const
type Segment = (typeof SEGMENTS)[number]

const APPS = [
  { id: 'monad', icon: 'explore', view: 'monadapps' },
  { id: 'web', icon: 'globe', view: 'browser' },
  { id: 'connect', icon: 'link', view: 'connect' },
  { id: 'perms', icon: 'key', view: 'approvals' },
] as const

export function Explore({ bridge, openSheet }: TabProps) {
  const t = useExploreT()
  const [segment, setSegment] = useState<Segment>('stocks')
  const paused = useSettingsStore((settings) => settings.privacyMode)
  const asking = paused ? undefined : segment
  const lists = {
    stocks: useMarketList('stocks', asking),
    memes: useMarketList('memes', asking),
    trending: useMarketList('trending', asking),
  }
  const go = (way: Way) => {
    haptic()
    follow(way, bridge, openSheet)
  }
  const choose = (id: Segment | 'everything') => {
    haptic()
    if (id === 'everything') openSheet({ k: 'everything' })
    else setSegment(id)
  }
  const apps = APPS.filter(({ view }) => bridge.has(view) && (view !== 'browser' || hasInAppBrowser()))
  return (
    <div className="simple-explore">
      <Title>{t('ex.title')}</Title>
      <Choices
        look="scroll"
        label={t('ex.title')}
        choices={[...SEGMENTS, 'everything' as const].map((id) => ({ id, text: t(`ex.seg.${id}`) }))}
        chosen={segment}
        onChoose={choose}
      />
      {segment === 'collect' ? (
        <>
          <NftGalleryBody account={bridge.account} />
          <p className="z-note">{t('ex.note.collect')}</p>
        </>
      ) : segment === 'apps' ? (
        <Rows>
          {apps.map(({ id, icon, view }) => (
            <Row
              key={id}
              icon={icon}
              name={t(`ex.apps.${id}.title`)}
              note={t(`ex.apps.${id}.detail`)}
              go
              onClick={() => go({ to: 'panel', view })}
            />
          ))}
        </Rows>
      ) : paused ? (
        <Notice icon="eyeOff">{t('ex.paused')}</Notice>
      ) : (
        <Markets key={segment} segment={segment} list={lists[segment]} onBuy={(token) => go(buyWay(token))} />
      )}
      {segment === 'memes' && (
        <BigButton variant="ghost" onClick={() => go({ to: 'panel', view: 'launch' })}>
          {t('ex.launch')}
        </BigButton>
      )}
    </div>
  )
}

/** Loaded when its segment is first chosen, and kept while the tab is open. An empty list is asked for again. */
function useMarketList(segment: MarketSegment, asking: Segment | undefined) {
  return useQuery({
    queryKey: ['explore', segment],
    queryFn: MARKET_LISTS[segment],
    enabled: segment === asking,
    staleTime: ({ state }) => (state.data?.length ? Infinity : 0),
    gcTime: 0,
  })
}
