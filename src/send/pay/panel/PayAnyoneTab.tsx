import { useMemo, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { AddressText } from '#app/ui/AddressText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { PartyNotes } from '#app/ui/flow/PartyNotes.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { knownPayments, type Payment } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { normalizeAmountText } from '#lib/amounts/amountInput.ts'
import { formatClock } from '#lib/format/time.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { useSendPanelsT } from '#send/chain/texts.ts'
import { MEMO_LENGTH, requestId, type RequestPayload } from '#send/pay/core/payLink.ts'
import { isDirect, matchPayoutTarget, payoutTargets, requestedTargets } from '#send/pay/core/payoutTargets.ts'
import type { PayPrefill } from '#send/pay/core/payPrefill.ts'
import { AUSD, cutAmount } from '#send/pay/core/payTokens.ts'
import { usePendingRead } from '#send/pending/usePendingRead.ts'
import { findSaved } from '#send/recipient/findSaved.ts'
import { type NamedPerson, shownName } from '#send/rules/judgeName.ts'
import { nameNotes } from '#send/rules/nameNotes.ts'
import { useRecipientT } from '#send/rules/texts.ts'
import { usePayee } from '#send/rules/usePayee.ts'
import { useSendT } from '#send/texts.ts'

import { GetDollars } from './GetDollars.tsx'
import { PayAmountField } from './PayAmountField.tsx'
import { PayReview } from './PayReview.tsx'
import type { DollarPayment } from './planPayment.ts'
import { payT, usePayT } from './texts.ts'

export function PayAnyoneTab({
  account,
  balance,
  portfolio,
  request,
  sender,
  initial,
  onClose,
}: {
  account: WalletAccount
  balance: bigint | undefined
  portfolio: Portfolio | undefined
  request: RequestPayload | undefined
  sender?: NamedPerson | undefined
  initial: PayPrefill
  onClose: () => void
}) {
  const t = usePayT()
  const common = useCommonT()
  const shared = useSendPanelsT()
  const recipientT = useRecipientT()
  const sendT = useSendT()
  const { refusalOf, nameOf, people } = usePayee(account)
  const [asked, setAsked] = useState(request)
  const targets = useMemo(() => (asked ? requestedTargets(asked.to) : payoutTargets()), [asked])
  const [chainId, setChainId] = useState(() => matchPayoutTarget(initial.chain ?? '', targets)?.chainId)
  // An address on a network that can't be paid on is none on the network that stands in for it.
  const [typed, setTyped] = useState(initial.chain && !chainId ? '' : (initial.to?.trim() ?? ''))
  const [amount, setAmount] = useState(normalizeAmountText(asked?.amount ?? initial.amount))
  const [note, setNote] = useState((asked?.memo ?? initial.memo ?? '').slice(0, MEMO_LENGTH))
  const [reviewed, setReviewed] = useState<DollarPayment>()

  const id = asked && requestId(asked)
  const payments = usePendingRead(knownPayments)
  const paid = id && payments?.find((one) => one.request === id && !hasFailed(one))

  const target = targets.find((one) => one.chainId === chainId) ?? targets[0]
  if (!target) return <Notice tone="bad">{t('pay.req.noTarget')}</Notice>
  const meant = target.payee ? undefined : findSaved(typed, people, target.kind)
  const contact = meant?.isOneOfSeveral ? undefined : meant
  const to = target.payee ?? contact?.address ?? typed
  const where = { chain: target.label, symbol: target.asset.symbol }
  const refusal = meant?.isOneOfSeveral
    ? sendT('form.several', { name: typed })
    : refusalOf({ network: target.chainId, to, coin: target.asset.address })
  // A link can say anything: only the address and the conversation tell who asks.
  const saved = asked && nameOf({ network: target.chainId, to })
  const person = asked && !saved ? sender : undefined
  const known = saved ?? (sender && shownName(sender))
  const isOwn = to === account.evmAddress || to === account.solanaAddress
  // A note can be somebody's name, too.
  const names = new Set([asked?.payee, asked?.memo].filter((name) => name !== undefined))
  const askers = sender ? [sender] : [...names].map((name) => ({ name, owner: to }))
  const doubts =
    asked && !saved
      ? askers.flatMap((asker) => nameNotes(recipientT, asker, people)).filter(({ tone }) => tone === 'bad')
      : []
  const raw = cutAmount(amount, AUSD.decimals)
  const missing =
    to === '' || refusal ? shared('shared.missingTo') : raw === 0n && common('common.enterAmount')
  const clear = () => {
    setReviewed(undefined)
    setAsked(undefined)
    for (const set of [setTyped, setAmount, setNote]) set('')
  }
  return (
    <>
      {asked && <Notice icon="request">{isOwn ? t('pay.req.own') : bannerOf(asked, known)}</Notice>}
      <PartyNotes notes={doubts} />
      {paid && (
        <Notice tone="wait">
          {t(paid.end ? 'pay.req.paid' : 'pay.req.onItsWay', { time: formatClock(paid.at) })}
        </Notice>
      )}
      <Rows>
        <SelectRow
          label={t('pay.receiveOn')}
          options={targets.map((one) => ({ id: one.chainId, text: `${one.label} · ${one.asset.symbol}` }))}
          chosen={target.chainId}
          onChoose={setChainId}
        />
      </Rows>
      <TextField
        label={t('pay.theirAddress', where)}
        code
        placeholder={target.kind === 'evm' ? '0x…' : t('pay.solanaPlaceholder')}
        value={target.payee ?? typed}
        readOnly={asked !== undefined}
        onChange={(text) => setTyped(text.trim())}
        note={
          contact && (
            <>
              ✓ {contact.names[0]} → <AddressText address={contact.address} />
            </>
          )
        }
        error={(meant || to.length >= 4) && refusal}
      />
      <PayAmountField token={AUSD} held={balance} value={amount} onChange={setAmount} />
      <GetDollars
        account={account}
        portfolio={portfolio}
        missing={balance !== undefined && (balance === 0n || raw > balance) ? raw - balance : undefined}
      />
      <TextField
        label={t('pay.noteLocal')}
        placeholder={t('pay.notePlaceholder')}
        maxLength={MEMO_LENGTH}
        value={note}
        onChange={setNote}
      />
      <Footer note={missing || (isDirect(target) ? t('pay.hintDirect') : t('pay.hintRouted', where))}>
        <BigButton
          disabled={Boolean(missing) || raw > (balance ?? 0n)}
          onClick={() => setReviewed({ account, target, to, raw, note, request: id, person })}
        >
          {common('act.review')}
        </BigButton>
      </Footer>
      {reviewed && (
        <PayReview
          payment={reviewed}
          onBack={() => setReviewed(undefined)}
          onAnother={clear}
          onFinished={onClose}
        />
      )}
    </>
  )
}

const hasFailed = ({ end }: Payment) => end !== undefined && end.is !== 'done'

function bannerOf({ payee, memo }: RequestPayload, name: string | undefined): string {
  if (name) return memo ? payT('pay.req.knownMemo', { name, memo }) : payT('pay.req.known', { name })
  if (payee)
    return memo ? payT('pay.req.bannerFromMemo', { payee, memo }) : payT('pay.req.bannerFrom', { payee })
  return memo ? payT('pay.req.bannerMemo', { memo }) : payT('pay.req.banner')
}
