import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { activeChain } from '#chains/activeChain.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import { LiquidityScreen } from '#defi/liquidity/LiquidityScreen.tsx'
import { ownerOf } from '#defi/liquidity/liquiditySteps.ts'
import { useLiquidityAction } from '#defi/liquidity/useLiquidityAction.ts'

import { AddTab, EMPTY_DEPOSIT } from './AddTab.tsx'
import { listLbPools, strangersIn } from './lbReads.ts'
import { PoolPicker } from './PoolPicker.tsx'
import { readPoolState } from './poolState.ts'
import { RemoveTab } from './RemoveTab.tsx'
import { useLbT } from './texts.ts'
import { LB_POSITIONS, useLbPositions } from './useLbPositions.ts'

const LB_POOLS = 'lfj-lb-pools'
const LB_POOL_STATE = 'lfj-lb-pool-state'
const FAMILIES = [LB_POOLS, LB_POOL_STATE, LB_POSITIONS]

export function LfjLpPanel({ account, onClose, initialPool }: PanelProps<'lfjlp'>) {
  const t = useLbT()
  const title = usePanelName()('lfjlp')
  const run = useLiquidityAction(account, FAMILIES)
  const [tab, setTab] = useState<'add' | 'remove'>(initialPool ? 'remove' : 'add')
  const [chosen, setChosen] = useState(initialPool)
  const [draft, setDraft] = useState(EMPTY_DEPOSIT)
  const pools = useQuery({
    queryKey: [LB_POOLS],
    queryFn: () => listLbPools(activeChain(LIQUIDITY_CHAIN)),
    staleTime: 60_000,
  })
  const positions = useLbPositions(account)
  const pool =
    pools.data?.find(({ address }) => address === chosen) ??
    pools.data?.find((one) => strangersIn(one).length === 0)
  // The list may be sorted anew at any time; what was typed must stay with its pool.
  if (pool && pool.address !== chosen) {
    setChosen(pool.address)
    setDraft({ ...draft, x: '', y: '' })
  }
  const state = useQuery({
    queryKey: [LB_POOL_STATE, account.evmAddress, pool?.address],
    queryFn: () => pool && readPoolState(activeChain(LIQUIDITY_CHAIN), pool, ownerOf({ account })),
    enabled: pool !== undefined,
    refetchInterval: 20_000,
    gcTime: 0,
    retry: false,
  })
  const choose = (address: string) => {
    setChosen(address)
    setDraft({ ...draft, x: '', y: '' })
    run.action.reset()
  }
  const held = positions.data ?? []
  const tabs = [
    { id: 'add', text: t('lfj.tab.add') },
    { id: 'remove', text: `${t('lfj.tab.remove')} ${held.length || ''}`.trim() },
  ] as const
  return (
    <LiquidityScreen title={title} subtitle={t('lfj.subtitle')} run={run} onClose={onClose}>
      <Tabs label={title} tabs={tabs} open={tab} onOpen={setTab}>
        {pools.isPending && <Notice tone="wait">{t('lfj.readingPools')}</Notice>}
        {pools.isError && (
          <Notice tone="bad" again={() => void pools.refetch()}>
            {t('lfj.factoryUnreachable')}
          </Notice>
        )}
        {state.isError && (
          <Notice tone="bad" again={() => void state.refetch()}>
            {humanizeError(state.error, t('lfj.poolUnreadable'))}
          </Notice>
        )}
        {pools.data && pools.data.length > 0 && (
          <PoolPicker pools={pools.data} positions={held} chosen={pool} onChoose={choose} />
        )}
        {pool && tab === 'add' && (
          <AddTab
            key={pool.address}
            pool={pool}
            state={state.data}
            draft={draft}
            onDraft={setDraft}
            run={run}
          />
        )}
        {pool && tab === 'remove' && (
          <RemoveTab
            key={pool.address}
            pool={pool}
            state={state.data}
            positions={held}
            owner={ownerOf({ account })}
            run={run}
          />
        )}
      </Tabs>
    </LiquidityScreen>
  )
}
