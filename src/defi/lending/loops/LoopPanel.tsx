import { useMemo, useState } from 'react'
import type { Address } from 'viem'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { OnceKnown } from '#app/ui/OnceKnown.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { isSame } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import { lendChain } from '#defi/lending/markets/lendChain.ts'
import { keyring } from '#keyring/client/keyring.ts'

import { LoopOpenAction } from './screens/actions/LoopOpenAction.tsx'
import { LoopPositions } from './screens/actions/LoopPositions.tsx'
import { type LoopHost, LoopHostContext } from './screens/actions/useLoopSequence.ts'
import { LoopFinder } from './screens/finder/LoopFinder.tsx'
import type { LoopDone } from './send/sendLoopCalls.ts'
import { useLivePqAccount } from './screens/useLivePqAccount.ts'
import { useLoopPositions } from './positions/useLoopPositions.ts'
import { useLoopT } from './texts.ts'

export function LoopPanel({ account, initialAmount, onClose }: PanelProps<'loop'>) {
  const t = useLoopT()
  const [sending, setSending] = useState(0)
  const [closed, setClosed] = useState<LoopDone>()
  const [closings, setClosings] = useState<readonly string[]>([])
  const close = useBusyClose(onClose, sending > 0)
  const pqAddress = useLivePqAccount(account)
  const [source, setSource] = useState<'wallet' | 'pq'>('wallet')
  const pqOwner = source === 'pq' ? pqAddress : undefined
  const host = useMemo<LoopHost>(
    () => ({
      signer: {
        chain: lendChain(),
        account,
        keyring,
        owner: pqOwner ?? (account.evmAddress as Address),
        pq: pqOwner && keyring,
      },
      countSending: (change) => {
        setSending((count) => count + change)
        if (change > 0) setClosed(undefined)
      },
      onClosed: (how, marketId) => {
        setClosed(how)
        setClosings((before) => [...before, marketId])
      },
    }),
    [account, pqOwner],
  )
  const { isKnown } = useLoopPositions(host.signer.owner, false)
  return (
    <Panel label={t('panel.title')} onClose={close}>
      <PanelBar title={t('panel.title')} note={t('panel.sub')} onClose={close} closeDisabled={sending > 0} />
      <LoopHostContext value={host}>
        <div className="z-group">
          {pqAddress && (
            <Segments
              label={t('from')}
              choices={[
                { id: 'wallet', text: t('from.wallet') },
                { id: 'pq', text: t('from.pq') },
              ]}
              chosen={pqOwner ? 'pq' : 'wallet'}
              onChoose={setSource}
              disabled={sending > 0}
            />
          )}
          <OnceKnown isKnown={isKnown}>
            <LoopPositions signer={host.signer} isSending={sending > 0} closed={closed} />
            <LoopFinder
              signer={host.signer}
              initialAmount={initialAmount}
              frozen={sending > 0}
              action={(chosen, snapshot, stale) => (
                <LoopOpenAction
                  // The news of an opening ends with its loop, whatever can be read of the others.
                  key={`${host.signer.owner} ${chosen.market.id} ${chosen.kind} ${closings.filter((id) => isSame(id, chosen.market.id)).length}`}
                  signer={host.signer}
                  chosen={chosen}
                  lsts={snapshot.lsts}
                  stale={stale}
                />
              )}
            />
          </OnceKnown>
        </div>
      </LoopHostContext>
    </Panel>
  )
}
