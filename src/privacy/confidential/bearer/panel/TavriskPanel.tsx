import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { forgetOfflineKeys } from '#app/session/offlineKeys.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { keyring } from '#keyring/client/keyring.ts'
import { version3 } from '#privacy/confidential/v3/version3.ts'

import { TavriskCreateTab } from './TavriskCreateTab.tsx'
import { TavriskOpenTab } from './TavriskOpenTab.tsx'
import { useTavT } from './texts.ts'

/** Money in a key: made and handed on, or opened and taken. */
export function TavriskPanel({ account, onClose }: PanelProps<'tavrisk'>) {
  const t = useTavT()
  const common = useCommonT()
  const [tab, setTab] = useState<'open' | 'create'>('open')
  // It stays behind the other tab: the key that was made in it is nowhere else.
  const [isCreating, setIsCreating] = useState(false)
  const openTab = (next: typeof tab) => {
    setTab(next)
    if (next === 'create') setIsCreating(true)
  }
  const { evmAddress: address } = account
  const owner = { account, keyring }
  // An offline key serves one visit.
  useEffect(() => () => forgetOfflineKeys(address), [address])
  const {
    data: isLive,
    error,
    refetch,
  } = useQuery({
    queryKey: ['tavrisk-live'],
    queryFn: version3.deployed,
    gcTime: 0,
  })
  return (
    <Panel label="Tavrisk" onClose={onClose}>
      <PanelBar title="Tavrisk" onClose={onClose} />
      <div className="z-group">
        <div className="z-stack">
          <p className="z-text">{t('tav.intro1')}</p>
          <p className="z-text">{renderRichText(t('tav.intro2'), { b: (words) => <b>{words}</b> })}</p>
        </div>
        {isLive === undefined && !error && <GhostRows count={2} />}
        {isLive === undefined && error && (
          <Notice tone="bad">
            {humanizeError(error)}{' '}
            <LinkButton onClick={() => void refetch()}>{common('act.retry')}</LinkButton>
          </Notice>
        )}
        {isLive === false && <Notice icon="info">{t('tav.notLive')}</Notice>}
        {isLive && (
          <Tabs
            label={t('tav.tabs')}
            tabs={[
              { id: 'open', text: t('tav.tab.open') },
              { id: 'create', text: t('tav.tab.create') },
            ]}
            open={tab}
            onOpen={openTab}
          >
            {tab === 'open' && <TavriskOpenTab owner={owner} />}
            {isCreating && (
              <div hidden={tab !== 'create'}>
                <div className="z-group">
                  <TavriskCreateTab owner={owner} />
                </div>
              </div>
            )}
          </Tabs>
        )}
      </div>
    </Panel>
  )
}
