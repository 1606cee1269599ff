import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { Empty } from '#app/ui/Empty.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { activeChain } from '#chains/activeChain.ts'
import { PENDLE_ROUTER } from '#config/deployment/yields.ts'
import { useReadAfter } from '#defi/useReadAfter.ts'
import type { JobDone } from '#lib/runJob.ts'

import { FIRST_CHOICE, type PendleChoice } from './core/pendleTrade.ts'
import { fetchPendleMarkets, pendleHoldings } from './pendleClient.ts'
import { PendleForm } from './PendleForm.tsx'
import { PendleHoldings } from './PendleHoldings.tsx'
import { usePendleT } from './texts.ts'

async function readOverview(owner: string) {
  const markets = await fetchPendleMarkets()
  return { markets, ...(await pendleHoldings(activeChain('monad'), owner, markets)), readAtMs: Date.now() }
}

export function PendlePanel({ account, onClose }: PanelProps<'pendle'>) {
  const t = usePendleT()
  const title = usePanelName()('pendle')
  const [choice, setChoice] = useState(FIRST_CHOICE)
  const [showsHoldings, showHoldings] = useState(false)
  const { data, error, refetch } = useQuery({
    queryKey: ['pendle', account.evmAddress],
    queryFn: () => readOverview(account.evmAddress),
    refetchInterval: 45_000,
    refetchOnMount: 'always',
  })
  const action = useAction<JobDone>({ onDone: () => setChoice((last) => ({ ...last, text: '' })) })
  useReadAfter(action, 'pendle')
  const close = useBusyClose(onClose, action.busy)
  const change = (changes: Partial<PendleChoice>, toHoldings = false) => {
    if (action.blocked) return
    action.reset()
    setChoice({ ...choice, ...changes })
    showHoldings(toHoldings)
  }
  const market = data?.markets.find(({ address }) => address === choice.market) ?? data?.markets[0]
  // The list may be sorted anew at any time; what was typed must stay with its market.
  if (market && market.address !== choice.market) setChoice({ ...choice, market: market.address, text: '' })
  const count = data?.holdings.length
  return (
    <Panel label={title} onClose={close}>
      <PanelBar title={title} onClose={close} closeDisabled={action.busy} />
      <div className="z-group">
        <p className="z-text">{t('pendle.subtitle')}</p>
        <Tabs
          label={title}
          tabs={[
            { id: 'pt', text: t('pendle.tab.fixed') },
            { id: 'yt', text: t('pendle.tab.yield') },
            { id: 'holdings', text: `${t('pendle.tab.holdings')}${count ? ` ${count}` : ''}` },
          ]}
          open={showsHoldings ? 'holdings' : choice.kind}
          onOpen={(tab) =>
            tab === 'holdings' ? change({ text: '' }, true) : change({ kind: tab, side: 'buy', text: '' })
          }
        >
          {error && (
            <Notice tone="bad" again={() => void refetch()}>
              {humanizeError(error, t('pendle.errReach'))}
            </Notice>
          )}
          {!data ? (
            !error && <GhostRows count={6} />
          ) : showsHoldings ? (
            <PendleHoldings {...data} onSell={change} />
          ) : market ? (
            <PendleForm
              {...data}
              account={account}
              market={market}
              choice={choice}
              onChange={change}
              action={action}
            />
          ) : (
            <Empty title={t('pendle.noMarkets')} />
          )}
        </Tabs>
        <p className="z-note">
          {renderRichText(
            joinSentences(
              t('pendle.disclaimer'),
              t('pendle.routerNote', { router: PENDLE_ROUTER.slice(0, 10) }),
            ),
            { b: (words) => <b>{words}</b> },
          )}
        </p>
      </div>
    </Panel>
  )
}
