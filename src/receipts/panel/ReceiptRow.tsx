/*
 * Draws one agent receipt as a row that unfolds into its details and the buttons to copy, share,
 * anchor or delete it. The closed row sums the receipt up: the action, when and by which model it
 * was proposed, the decision, and whether it is signed or anchored. `Details` lists the same
 * receipt fact by fact. Neither keeps state of its own: the caller decides which row is open and
 * runs the anchoring, whose progress comes down as `anchoring`.
 */
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Facts } from '#app/ui/Facts.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'
import { VERIFY_ROUTE, WALLET_AGENT_ID } from '#config/deployment/agentIdentity.ts'
import { appOrigin } from '#config/deployment/profile.ts'
import { isSecureUrl } from '#core/chains/secureUrl.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { shortAddress } from '#lib/format/address.ts'
import { isAnchorable } from '#receipts/anchor/anchorReceipt.ts'
import { describeAction } from '#receipts/core/describeAction.ts'
import type { AgentReceipt, ReceiptStatus } from '#receipts/core/receipt.ts'
import { receiptHash } from '#receipts/core/receiptHash.ts'
import { encodeReceiptLink } from '#receipts/core/receiptLink.ts'
import { disabledTools, receiptTime, rulesText, toolCallText } from '#receipts/receiptFacts.ts'
import { deleteReceipt } from '#receipts/receiptStore.ts'

import { usePanelT } from './texts.ts'

/**
 * A status without an entry, such as `declined`, gives undefined and so sets no tone.
 */
const TONES: Readonly<Partial<Record<ReceiptStatus, 'wait' | 'good'>>> = {
  proposed: 'wait',
  approved: 'good',
}

export function ReceiptRow({
  receipt,
  open,
  onToggle,
  anchoring,
  onAnchor,
}: {
  receipt: AgentReceipt
  open: boolean
  onToggle: (open: boolean) => void
  /** What runs for this receipt; true while another one is being anchored. */
  anchoring: string | boolean
  onAnchor: () => void
}) {
  const t = usePanelT()
  const { action, agent, decision, execution, signer, anchor } = receipt
  // Any provider other than `local` counts as cloud.
  const where = t(agent.provider === 'local' ? 'receipts.onDevice' : 'receipts.cloud')
  // A receipt without an execution has undefined in the last place, which `filter(Boolean)`
  // removes before the parts are joined with dots.
  const note = [
    receiptTime(receipt.proposedAt),
    where,
    agent.model,
    execution && shortAddress(execution.hash),
  ]
  // An agent id of 0 hides the anchor button, whatever `isAnchorable` says. `Details` repeats this
  // test for its record line, so the two have to change together.
  const canAnchor = WALLET_AGENT_ID > 0n && isAnchorable(receipt)
  // An anchor outranks a signature in the badge. The share link is offered for a signed receipt
  // and carries the receipt behind the `#`, a part that browsers don't send to the server. A text
  // in `anchoring` makes this row's button busy and goes to `Details` as its step, while `true`
  // just disables the button.
  return (
    <UnfoldRow
      open={open}
      onToggle={onToggle}
      name={describeAction(action)}
      note={note.filter(Boolean).join(' · ')}
      value={<Tag tone={TONES[decision.status]}>{t(`receipts.status.${decision.status}`)}</Tag>}
      under={anchor ? t('receipts.badge.onMonad') : signer && t('receipts.badge.signed')}
    >
      <Details receipt={receipt} step={typeof anchoring === 'string' ? anchoring : undefined} />
      <div className="z-pair">
        <Button
          intent="ghost"
          onClick={() => void copyText(JSON.stringify(receipt, null, 2), t('receipts.copied.receipt'))}
        >
          {t('receipts.copyJson')}
        </Button>
        {signer && (
          <Button
            intent="ghost"
            onClick={() =>
              void copyText(
                `${appOrigin}${VERIFY_ROUTE}#${encodeReceiptLink(receipt)}`,
                t('receipts.copied.link'),
              )
            }
          >
            {t('receipts.copyLink')}
          </Button>
        )}
        {canAnchor && (
          <Button
            intent="ghost"
            busy={typeof anchoring === 'string'}
            disabled={anchoring === true}
            onClick={onAnchor}
          >
            {t('receipts.anchor')}
          </Button>
        )}
        <Button intent="plain" onClick={() => void deleteReceipt(receipt.id)}>
          {t('receipts.delete')}
        </Button>
      </div>
    </UnfoldRow>
  )
}

/**
 * `step` is undefined while another receipt is being anchored, so the record line then still reads
 * as not anchored.
 */
function Details({ receipt, step }: { receipt: AgentReceipt; step: string | undefined }) {
  const t = usePanelT()
  const { agent, decision, execution, signer, anchor, prompt } = receipt
  const status = t(`receipts.status.${decision.status}`)
  const tools = disabledTools(receipt)
  // The middle part drops out when there is no text about disabled tools; the manual's hash stays
  // in either case.
  const rules = [
    rulesText(receipt),
    tools && t('receipts.rules.disabled', { tools }),
    t('receipts.rules.manual', { hash: shortAddress(agent.manualHash) }),
  ]
  // The translated labels are the keys of this object, so two labels that read alike would leave
  // just the later fact. The decision shows a time when `decidedAt` is set. Without a signer, the
  // signature line tells a proposal, which can be signed later, from a receipt that is already
  // decided. A stored anchor takes the place of the step text.
  return (
    <Facts
      facts={{
        [t('receipts.youSaid')]: prompt && `“${prompt}”`,
        [t('receipts.proposed')]: <span className="z-mono">{toolCallText(receipt)}</span>,
        [t('receipts.rulesLabel')]: rules.filter(Boolean).join(' · '),
        [t('receipts.decision')]:
          decision.decidedAt === undefined
            ? status
            : t('receipts.decisionAt', { status, time: receiptTime(decision.decidedAt) }),
        [t('receipts.executed')]: execution && (
          <p>
            {t('receipts.executedOn', { summary: execution.summary, chain: execution.chainId })}{' '}
            <ReceiptLink
              hash={execution.hash}
              // It was written by whichever feature ran it, sometimes from a service's answer.
              href={isSecureUrl(execution.explorer ?? '') ? execution.explorer : undefined}
            />
          </p>
        ),
        [t('receipts.hash')]: <ReceiptLink hash={receiptHash(receipt)} />,
        [t('receipts.signature')]: signer
          ? t('receipts.signedBy', {
              address: shortAddress(signer.address),
              time: receiptTime(signer.signedAt),
            })
          : t(decision.status === 'proposed' ? 'receipts.signLater' : 'receipts.notSigned'),
        [t('receipts.record')]: anchor ? (
          <p>
            {renderRichText(
              t(anchor.feedbackIndex === undefined ? 'receipts.anchored' : 'receipts.anchoredIndex', {
                agent: anchor.agentId,
                index: anchor.feedbackIndex ?? '',
                time: receiptTime(anchor.anchoredAt),
                hash: anchor.txHash,
              }),
              { a: (hash) => <ReceiptLink hash={hash} href={transactionPage('monad', hash)} /> },
            )}
          </p>
        ) : (
          WALLET_AGENT_ID > 0n && isAnchorable(receipt) && (step ?? t('receipts.notAnchored'))
        ),
      }}
    />
  )
}
