import { useCallback, useEffect, useRef, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { chainLabel } from '#chains/chainLabel.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import type { Outcome } from '#lib/outcome.ts'
import type { TokenHit } from '#portfolio/search/core/tokenSearchResult.ts'
import { useReviewT } from '#swap/review/texts.ts'

import type { buyForAccount } from './buyForAccount.ts'
import type { BuyOrder } from './quoteBuy.ts'
import { useBuyT } from './texts.ts'
import { useAccountLabel } from './useAccountLabel.ts'

/** An "open" buy may still land, so it is never counted among those that bought nothing. Nor is one that an earlier buy stopped. */
type End = 'bought' | 'open' | 'earlier' | 'failed'

interface MultiBuyProgressProps {
  token: TokenHit
  orders: readonly BuyOrder[]
  buy: typeof buyForAccount
  onClose: () => void
}

/** Runs the orders side by side as soon as it is shown, and can't be left until each has ended. */
export function MultiBuyProgress({ token: { symbol }, orders, buy, onClose }: MultiBuyProgressProps) {
  const t = useBuyT()
  const common = useCommonT()
  const [ends, setEnds] = useState<Readonly<Record<string, End>>>({})
  const note = useCallback((id: string, end: End) => setEnds((known) => ({ ...known, [id]: end })), [])
  const ended = Object.values(ends)
  const [ok = 0, open = 0, earlier = 0] = ['bought', 'open', 'earlier'].map(
    (end) => ended.filter((one) => one === end).length,
  )
  const count = orders.length
  const running = ended.length < count
  const close = useBusyClose(onClose, running)
  const title = running
    ? t('multi.progress.running', { symbol, count })
    : open > 0
      ? t('multi.progress.open', { open, count })
      : earlier > 0
        ? t('multi.progress.earlier', { earlier, count })
        : t('multi.progress.settled', { symbol, count, ok })
  return (
    <Panel label={t('buy.multi')} onClose={close}>
      <PanelBar title={title} small onClose={close} closeDisabled={running} />
      <Rows>
        {orders.map((order) => (
          <AccountLine key={order.account.id} order={order} buy={buy} onEnded={note} />
        ))}
      </Rows>
      <Footer>
        <BigButton busy={running} onClick={close}>
          {common(running ? 'common.working' : 'act.done')}
        </BigButton>
      </Footer>
    </Panel>
  )
}

function AccountLine({
  order,
  buy,
  onEnded,
}: {
  order: BuyOrder
  buy: typeof buyForAccount
  onEnded: (accountId: string, end: End) => void
}) {
  const t = useBuyT()
  const review = useReviewT()
  const label = useAccountLabel()(order.account)
  // Not `problem`: its offer of a coin for fees is for the open account.
  const { run, status, ending, why } = useAction<Outcome>()
  const started = useRef(false)
  useEffect(() => {
    if (!started.current) run((onProgress) => buy(order, onProgress))
    started.current = true
  })
  const isBought = ending?.is === 'done'
  const hasEnded = isBought || why !== undefined
  const isStopped = ending?.is === 'unsent' && ending.earlier
  const end = isBought ? 'bought' : ending?.is === 'unsure' ? 'open' : isStopped ? 'earlier' : 'failed'
  useEffect(() => {
    if (hasEnded) onEnded(order.account.id, end)
  }, [hasEnded, end, onEnded, order])
  // Across networks the money has only left by now.
  const { chainId } = order.token
  const success =
    order.pay.chainId === chainId ? t('multi.bought') : review('end.bridged', { chain: chainLabel(chainId) })
  const sent = ending?.is === 'done' ? ending.result : ending
  const hash = sent && 'hash' in sent ? sent.hash : undefined
  return (
    <Row
      icon={isBought ? 'check' : hasEnded && end !== 'open' ? 'failed' : 'clock'}
      name={label}
      note={
        <>
          {isBought ? success : (why ?? status)}{' '}
          {hash && <ReceiptLink hash={hash} href={transactionPage(order.pay.chainId, hash)} />}
        </>
      }
      wholeNote
      running={!hasEnded}
    />
  )
}
