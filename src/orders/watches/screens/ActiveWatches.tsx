import { useQuery } from '@tanstack/react-query'

import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import type { IconName } from '#app/ui/icons.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Section } from '#app/ui/Section.tsx'
import { toast } from '#app/ui/toast.ts'
import { HeldRows } from '#app/ui/trade/HeldRows.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { formatRulePrice } from '#orders/rules/core/evaluate.ts'
import { useWatchT, watchT } from '#orders/watches/texts.ts'
import { deleteWatch, listWatches, type WatchRecord } from '#orders/watches/watchService.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { WATCHES_KEY, watchProblem } from './useArming.ts'

const SIGNS = new Map<string, IconName>([
  ['graduating', 'flag'],
  ['momentum', 'flame'],
  ['copytrade', 'person'],
])

export function ActiveWatches() {
  const t = useWatchT()
  const { data, isError, refetch } = useQuery({
    queryKey: WATCHES_KEY,
    queryFn: listWatches,
    refetchInterval: pollUnlessModal(30_000),
    gcTime: 0,
  })
  const { busy, run } = useRun({ onError: (error) => toast(watchProblem(error), 'alert', 6000) })
  const remove = (id: string) => void run(() => deleteWatch(id).finally(refetch))
  return (
    <Section title={t('limit.active.title')}>
      {isError ? (
        <Notice tone="bad" again={() => void refetch()}>
          {t('limit.err.service')}
        </Notice>
      ) : (
        !data && <GhostRows />
      )}
      {data && (
        <HeldRows className="z-pane z-rows" none={<p className="z-note">{t('limit.active.none')}</p>}>
          {data.map((watch) => (
            <Row
              key={watch.id}
              {...markOf(watch)}
              name={nameOf(watch)}
              note={statusOf(watch)}
              value={
                <IconButton
                  icon="trash"
                  label={t('limit.active.remove')}
                  disabled={busy}
                  onClick={() => remove(watch.id)}
                />
              }
            />
          ))}
        </HeldRows>
      )}
    </Section>
  )
}

function markOf({ type, symbol, token, chain }: WatchRecord) {
  const icon = SIGNS.get(type)
  return icon ? { icon } : { mark: <TokenMark symbol={symbol || '?'} address={token} chainId={chain} /> }
}

const figure = (price: number | null) => (price === null ? '—' : formatRulePrice(price))

function nameOf({ label, type, side, target }: WatchRecord): string {
  if (label || type !== 'price') return label || type
  const isKnown = side === 'below' || side === 'above'
  return isKnown ? watchT(`limit.active.${side}`, { target: figure(target) }) : `${side} $${figure(target)}`
}

function statusOf({ type, isTriggered, side, target, triggeredPrice }: WatchRecord): string {
  if (type === 'price')
    return isTriggered
      ? watchT('limit.active.triggeredAt', { price: figure(triggeredPrice) })
      : watchT('limit.active.armedPrice', { op: side === 'below' ? '≤' : '≥', target: figure(target) })
  if (isTriggered) return watchT('limit.active.triggered')
  return watchT(type === 'copytrade' ? 'limit.active.armedWallet' : 'limit.active.armedPump')
}
