import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { More } from '#app/ui/More.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatUnixTime } from '#lib/format/time.ts'
import { mailerOf } from '#messaging/mailerOf.ts'
import { TryAgain } from '#messaging/screens/TryAgain.tsx'
import { claimsUnknownToken } from '#privacy/stealth/core/scanState.ts'
import type { FundingTarget } from '#privacy/stealth/funding/monFunding.ts'
import { type StealthBalance, isEmpty, isMovable } from '#privacy/stealth/stealthBalances.ts'

import { holdingText } from './holdingText.ts'
import { MoveSheet } from './MoveSheet.tsx'
import { useStealthT } from './texts.ts'
import { usePaymentsToMe } from './usePaymentsToMe.ts'

export function PaymentsToMe({
  account,
  moves = false,
  onFund,
}: {
  account: WalletAccount
  /** Somebody came to move what is there: the only payment is opened by itself. */
  moves?: boolean | undefined
  onFund: (target: FundingTarget) => void
}) {
  const t = useStealthT()
  const { balances, isReading, unread, error, again, look, lookFromStart, state, reached } = usePaymentsToMe(
    mailerOf(account),
  )
  const [moving, setMoving] = useState<StealthBalance>()
  const [isAsked, setAsked] = useState(moves)
  if (isAsked && !isReading) {
    const [only, ...others] = balances?.filter(isMovable) ?? []
    setAsked(false)
    if (others.length === 0) setMoving(only)
  }
  const isLooking = state === 'running'
  const empty = balances?.filter((balance) => balance.error === undefined && isEmpty(balance)) ?? []
  const rowsOf = (some: readonly StealthBalance[]) => (
    <Rows label={t('st.paidToYou')}>
      {some.map((balance) => (
        <PaymentRow key={balance.found.stealthAddress} balance={balance} onMove={setMoving} />
      ))}
    </Rows>
  )
  return (
    <Section
      title={t('st.paidToYou')}
      aside={
        <Button intent="ghost" disabled={isLooking} onClick={look}>
          {!isLooking
            ? t('st.checkNow')
            : reached?.total
              ? t('st.scan.progress', reached)
              : t('st.scan.looking')}
        </Button>
      }
    >
      {balances &&
        balances.length > empty.length &&
        rowsOf(balances.slice(0, balances.length - empty.length))}
      {isReading &&
        (error ? <TryAgain text={t('st.storeUnread')} onClick={again} /> : <GhostRows count={1} />)}
      {!isReading && balances?.length === 0 && isLooking && <GhostRows count={1} />}
      {!isReading && balances?.length === 0 && state === 'whole' && (
        <p className="z-note">{t('st.nothingYet')}</p>
      )}
      {empty.length > 0 && (
        <More title={empty.length === 1 ? t('st.empty.one') : t('st.empty.other', { count: empty.length })}>
          {rowsOf(empty)}
        </More>
      )}
      {state === 'failed' && <TryAgain text={t('st.scan.failed')} onClick={look} />}
      {state === 'partial' && reached && reached.done < reached.total && (
        <Notice tone="wait">{t('st.scan.partial', reached)}</Notice>
      )}
      {unread > 0 && (
        <Notice tone="wait">
          {unread === 1 ? t('st.unreadable.one') : t('st.unreadable.other', { count: unread })}
        </Notice>
      )}
      {!isLooking && (
        <More title={t('st.missing')}>
          <p className="z-note">{t('st.missingNote')}</p>
          <BigButton variant="ghost" onClick={lookFromStart}>
            {t('st.fromStart')}
          </BigButton>
        </More>
      )}
      {moving && (
        <MoveSheet
          account={account}
          balance={moving}
          onNeedsGas={({ stealthAddress: address, needWei }) => {
            setMoving(undefined)
            onFund({ address, needWei, label: t('st.label.payment') })
          }}
          onClose={() => {
            setMoving(undefined)
            again()
          }}
        />
      )}
    </Section>
  )
}

function PaymentRow({
  balance,
  onMove,
}: {
  balance: StealthBalance
  onMove: (balance: StealthBalance) => void
}) {
  const t = useStealthT()
  const { found, error } = balance
  const keepsMon = claimsUnknownToken(found)
  const isLeft = !isEmpty(balance)
  const when = `${shortAddress(found.stealthAddress)} · ${formatUnixTime(found.seenAt / 1000)}`
  return (
    <Row
      icon="ghost"
      name={
        error !== undefined ? t('st.couldNotRead') : (isLeft && holdingText(balance)) || t('st.emptyMoved')
      }
      note={keepsMon ? t('st.unknownToken') : when}
      wholeNote={keepsMon}
      {...(isMovable(balance) && { go: t('st.move'), onClick: () => onMove(balance) })}
    />
  )
}
