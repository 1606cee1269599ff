import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { KAMINO_RESERVES, MARGINFI_BANKS } from '#config/deployment/solanaYield.ts'
import { loadJitoView } from '#defi/solanaYield/jito.ts'
import { loadKaminoView } from '#defi/solanaYield/kamino.ts'
import { loadPerpsPositions } from '#defi/solanaYield/loadPerpsPositions.ts'
import { loadMarginfiView } from '#defi/solanaYield/marginfi.ts'

import { JitoTab } from './JitoTab.tsx'
import { KaminoTab } from './KaminoTab.tsx'
import { MarginfiTab } from './MarginfiTab.tsx'
import { PerpsTab } from './PerpsTab.tsx'
import { useSolYieldT } from './texts.ts'
import { useYieldForm, type YieldTab } from './useYieldForm.ts'

export function SolanaYieldPanel({ account, onClose }: PanelProps<'solyield'>) {
  const t = useSolYieldT()
  const title = usePanelName()('solyield')
  const form = useYieldForm(account)
  const { tab, action } = form
  const close = useBusyClose(onClose, action.busy)
  const of = { tab, wallet: account.solanaAddress }
  return (
    <Panel label={title} onClose={close}>
      <PanelBar
        mark={<TokenIcon symbol="SOL" chainId="solana" size={36} />}
        title={title}
        onClose={close}
        closeDisabled={action.busy}
      />
      <div className="z-group">
        <p className="z-note">Jito · Kamino · Marginfi · Jupiter Perps</p>
        <Tabs
          label={title}
          tabs={[
            { id: 'jito', text: 'Jito' },
            { id: 'kamino', text: 'Kamino' },
            { id: 'marginfi', text: 'Marginfi' },
            { id: 'perps', text: t('sol.tab.perps') },
          ]}
          open={tab}
          onOpen={(opened) => form.change({ tab: opened, direction: 'in', text: '' })}
        >
          {tab === 'jito' && (
            <Loaded {...of} load={loadJitoView} draw={(view) => <JitoTab view={view} form={form} />} />
          )}
          {tab === 'kamino' && (
            <Loaded {...of} load={loadKaminoView} draw={(view) => <KaminoTab view={view} form={form} />} />
          )}
          {tab === 'marginfi' && (
            <Loaded
              {...of}
              load={loadMarginfiView}
              draw={(view) => <MarginfiTab view={view} form={form} />}
            />
          )}
          {tab === 'perps' && (
            <Loaded {...of} load={loadPerpsPositions} draw={(rows) => <PerpsTab rows={rows} />} />
          )}
        </Tabs>
        <p className="z-note">
          {renderRichText(
            joinSentences(
              t('sol.disclaimer1'),
              t('sol.disclaimer2', { reserves: KAMINO_RESERVES.length, banks: MARGINFI_BANKS.length }),
            ),
            { b: (words) => <b>{words}</b> },
          )}
        </p>
      </div>
    </Panel>
  )
}

interface LoadedProps<View> {
  tab: YieldTab
  wallet: string
  load: (wallet: string) => Promise<View>
  draw: (view: View) => ReactNode
}

/** After a failed read the last view stays, except of perpetuals, whose profit would be old. */
function Loaded<View>({ tab, wallet, load, draw }: LoadedProps<View>) {
  const t = useSolYieldT()
  const { data, error, refetch } = useQuery({
    queryKey: ['solana-yield', tab, wallet],
    queryFn: () => load(wallet),
    refetchInterval: 45_000,
    refetchOnMount: 'always',
  })
  const isPerps = tab === 'perps'
  return (
    <>
      {error && (
        <Notice tone="bad" again={() => void refetch()}>
          {humanizeError(error, t(isPerps ? 'sol.perpsUnreadable' : 'sol.unreachable'))}
        </Notice>
      )}
      {data === undefined ? !error && <GhostRows count={6} /> : !(isPerps && error) && draw(data)}
    </>
  )
}
