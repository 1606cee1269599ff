import { useQueryClient } from '@tanstack/react-query'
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
import { transactionPage } from '#core/chains/transactionPage.ts'
import type { Outcome } from '#lib/outcome.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import type { TokenHit } from '#portfolio/search/core/tokenSearchResult.ts'

import { buyForAccount } from './buyForAccount.ts'
import type { BuyOrder } from './quoteBuy.ts'
import { useBuyT } from './texts.ts'
import { useAccountLabel } from './useAccountLabel.ts'

interface MultiBuyProgressProps {
  token: TokenHit
  orders: readonly BuyOrder[]
  onClose: () => void
}

/** Runs the orders side by side as soon as it is shown, and can't be left until each has ended. */
export function MultiBuyProgress({ token: { symbol }, orders, onClose }: MultiBuyProgressProps) {
  const t = useBuyT()
  const common = useCommonT()
  const queries = useQueryClient()
  useEffect(() => () => refreshMoney(queries), [queries])
  const [bought, setBought] = useState<Readonly<Record<string, boolean>>>({})
  const note = useCallback((id: string, ok: boolean) => setBought((known) => ({ ...known, [id]: ok })), [])
  const ended = Object.values(bought)
  const count = orders.length
  const running = ended.length < count
  const close = useBusyClose(onClose, running)
  const title = running
    ? t('multi.progress.running', { symbol, count })
    : t('multi.progress.settled', { symbol, count, ok: ended.filter(Boolean).length })
  return (
    <Panel label={t('buy.multi')} onClose={close}>
      <PanelBar title={title} small onClose={close} closeDisabled={running} />
      <Rows>
        {orders.map((order) => (
          <AccountLine key={order.account.id} order={order} onEnded={note} />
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
  onEnded,
}: {
  order: BuyOrder
  onEnded: (accountId: string, bought: boolean) => void
}) {
  const t = useBuyT()
  const label = useAccountLabel()(order.account)
  const { run, status, ending, problem } = useAction<Outcome>()
  const started = useRef(false)
  useEffect(() => {
    if (!started.current) run((onProgress) => buyForAccount(order, onProgress))
    started.current = true
  })
  const isBought = ending?.is === 'done'
  const hasEnded = isBought || problem !== undefined
  useEffect(() => {
    if (hasEnded) onEnded(order.account.id, isBought)
  }, [hasEnded, isBought, onEnded, order])
  const sent = ending?.is === 'done' ? ending.result : ending
  const hash = sent && 'hash' in sent ? sent.hash : undefined
  return (
    <Row
      icon={isBought ? 'check' : hasEnded && ending?.is !== 'unsure' ? 'failed' : 'clock'}
      name={label}
      note={
        <>
          {isBought ? t('multi.bought') : (problem ?? status)}{' '}
          {hash && <ReceiptLink hash={hash} href={transactionPage(order.pay.chainId, hash)} />}
        </>
      }
      wholeNote
      running={!hasEnded}
    />
  )
}
