import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Empty } from '#app/ui/Empty.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { activeChain } from '#chains/activeChain.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import { LiquidityScreen } from '#defi/liquidity/LiquidityScreen.tsx'
import { ownerOf } from '#defi/liquidity/liquiditySteps.ts'
import { useLiquidityAction } from '#defi/liquidity/useLiquidityAction.ts'

import { withTimeout } from '#lib/withTimeout.ts'

import { adoptListed } from './adoptListed.ts'
import { ImportPosition } from './ImportPosition.tsx'
import { listPositions } from './listPositions.ts'
import { NewPositionTab } from './NewPositionTab.tsx'
import { type Editor, RangePositionCard } from './RangePositionCard.tsx'
import { useV4T } from './texts.ts'
import { useNewPosition, V4_QUERIES } from './useNewPosition.ts'

/** How long an explorer may hold the list up, and how often it is asked. */
const EXPLORER_MS = 3_000
const LISTED_MS = 300_000
const FAMILIES = [V4_QUERIES]

export function UniV4LpPanel({ account, onClose }: PanelProps<'univ4lp'>) {
  const t = useV4T()
  const title = usePanelName()('univ4lp')
  const owner = ownerOf({ account })
  const run = useLiquidityAction(account, FAMILIES)
  const [tab, setTab] = useState<'positions' | 'new'>('positions')
  const [editing, setEditing] = useState<{ tokenId: bigint; editor: Editor | undefined }>()
  const form = useNewPosition(owner, tab === 'new')
  const positions = useQuery({
    queryKey: [V4_QUERIES, 'positions', owner],
    queryFn: async ({ client }) => {
      const listed = client.fetchQuery({
        queryKey: ['univ4-listed', owner],
        queryFn: () => adoptListed(owner).then(() => true),
        staleTime: LISTED_MS,
      })
      await withTimeout(listed, EXPLORER_MS)
      return listPositions(activeChain(LIQUIDITY_CHAIN), owner)
    },
    refetchInterval: 20_000,
    gcTime: 0,
    retry: false,
  })
  const tabs = [
    { id: 'positions', text: `${t('v4.tab.positions')} ${positions.data?.length || ''}`.trim() },
    { id: 'new', text: t('v4.tab.new') },
  ] as const
  const isEmpty = positions.isSuccess && positions.data.length === 0 && !run.blocked
  return (
    <LiquidityScreen title={title} subtitle={t('v4.subtitle')} run={run} onClose={onClose}>
      <Tabs label={title} tabs={tabs} open={tab} onOpen={setTab}>
        {tab === 'new' ? (
          <NewPositionTab form={form} owner={owner} run={run} onMinted={() => setTab('positions')} />
        ) : positions.isPending ? (
          <GhostRows count={4} />
        ) : (
          <>
            {positions.isError && (
              <Notice tone="bad">{humanizeError(positions.error, t('v4.positionsUnreadable'))}</Notice>
            )}
            {isEmpty && <Empty title={t('v4.none')} text={t('v4.noneHint')} />}
            {positions.data?.map((position) => (
              <RangePositionCard
                key={position.tokenId}
                position={position}
                run={run}
                editor={editing?.tokenId === position.tokenId ? editing.editor : undefined}
                onEditor={(editor) => setEditing({ tokenId: position.tokenId, editor })}
              />
            ))}
            <ImportPosition owner={owner} disabled={run.action.busy} onImported={positions.refetch} />
          </>
        )}
      </Tabs>
    </LiquidityScreen>
  )
}
