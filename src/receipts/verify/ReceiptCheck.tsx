import { useMemo } from 'react'

import { Facts } from '#app/ui/Facts.tsx'
import { More } from '#app/ui/More.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { chainById } from '#core/chains/chains.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { isHex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { receiptCommitment } from '#receipts/anchor/core/receiptCommitment.ts'
import { describeAction } from '#receipts/core/describeAction.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { agentExplorerLink, documentLink } from '#receipts/identity/agentLinks.ts'
import { disabledTools, receiptTime, rulesText, toolCallText } from '#receipts/receiptFacts.ts'

import { CheckLine } from './CheckLine.tsx'
import { type FoundTransaction, lookUpAgent, lookUpAnchor, lookUpTransaction } from './lookUps.ts'
import { useVerifyT } from './texts.ts'
import { useLookUp } from './useLookUp.ts'
import { verifyReceiptSignature } from './verifyReceiptSignature.ts'

const STATUSES = ['proposed', 'approved', 'declined', 'expired', 'policy'] as const

/** What holds of a receipt, then what it says. It may be a stranger's: every part of it is read as text. */
export function ReceiptCheck({ receipt }: { receipt: AgentReceipt }) {
  const t = useVerifyT()
  const signature = useMemo(() => verifyReceiptSignature(receipt), [receipt])
  const isAnchored = receipt.anchor !== undefined
  const transaction = useLookUp(
    receipt.execution && (() => lookUpTransaction(receipt, signature.ok ? signature.address : undefined)),
  )
  const anchor = useLookUp(isAnchored ? () => lookUpAnchor(receipt) : undefined)
  const identity = useLookUp(isAnchored ? () => lookUpAgent(receipt) : undefined)

  const { action, agent, decision } = receipt
  const status = asText(decision.status)
  const known = STATUSES.find((one) => one === status)
  const statusText = known ? t(`verify.status.${known}`) : status
  const agentId = asText(asRecord(receipt.anchor)['agentId'])

  return (
    <>
      <Pane>
        {signature.ok ? (
          <CheckLine is="good">
            {t('verify.signedBy', { address: shortAddress(signature.address) })}
          </CheckLine>
        ) : (
          <CheckLine is="bad">{signature.reason}</CheckLine>
        )}
        {!receipt.execution ? (
          <CheckLine is="plain">{t('verify.noTx', { status: statusText })}</CheckLine>
        ) : transaction.problem ? (
          <CheckLine is="plain">{transaction.problem}</CheckLine>
        ) : !transaction.found ? (
          <CheckLine is="open">{t('verify.lookingUp')}</CheckLine>
        ) : (
          <TransactionLine found={transaction.found} />
        )}
        {isAnchored ? (
          <>
            {anchor.problem ? (
              <CheckLine is="plain">{anchor.problem}</CheckLine>
            ) : !anchor.found ? (
              <CheckLine is="open">{t('verify.checkingAnchor')}</CheckLine>
            ) : anchor.found.ok ? (
              <CheckLine is="good">
                {t('verify.anchored', {
                  agent: anchor.found.feedback.agentId,
                  client: shortAddress(anchor.found.feedback.clientAddress),
                })}
              </CheckLine>
            ) : (
              <CheckLine is="bad">{anchor.found.reason}</CheckLine>
            )}
            {identity.problem ? (
              <CheckLine is="plain">{identity.problem}</CheckLine>
            ) : !identity.found ? (
              <CheckLine is="open">{t('verify.readingIdentity')}</CheckLine>
            ) : identity.found.manualMatches === false ? (
              <CheckLine is="bad">{t('verify.manualDiffers')}</CheckLine>
            ) : (
              <CheckLine is="good">
                {t(identity.found.manualMatches ? 'verify.ownedMatch' : 'verify.owned', {
                  agent: agentId,
                  owner: shortAddress(identity.found.owner),
                })}
              </CheckLine>
            )}
          </>
        ) : (
          receipt.signer && <CheckLine is="plain">{t('verify.notAnchored')}</CheckLine>
        )}
      </Pane>
      <Pane>
        <Facts
          facts={{
            [t('verify.row.proposal')]: describeAction(action),
            [t('verify.row.userSaid')]: asText(receipt.prompt) && `“${asText(receipt.prompt)}”`,
            [t('verify.row.decision')]: `${status === 'policy' ? t('verify.decisionPolicy') : statusText}${
              decision.decidedAt === undefined ? '' : ` · ${receiptTime(decision.decidedAt)}`
            }`,
            [t('verify.row.tx')]: code(receipt.execution?.hash, transaction.found?.link),
            [t('verify.row.proposed')]: receiptTime(receipt.proposedAt),
            [t('verify.row.agent')]: t(
              agent.provider === 'local' ? 'verify.agentLocal' : 'verify.agentCloud',
              { model: asText(agent.model) },
            ),
            [t('verify.row.rules')]: `${rulesText(receipt)}${
              disabledTools(receipt) && ` · ${t('verify.rulesDisabled', { tools: disabledTools(receipt) })}`
            }`,
            [t('verify.row.position')]:
              receipt.nonce !== undefined &&
              (receipt.prev
                ? t('verify.prev', { nonce: receipt.nonce, hash: receipt.prev.slice(0, 12) })
                : t('verify.first', { nonce: receipt.nonce })),
          }}
        />
        <More title={t('verify.details')}>
          <Facts
            facts={{
              [t('verify.row.toolCall')]: <Code text={toolCallText(receipt)} />,
              [t('verify.row.manualHash')]: <Code text={agent.manualHash} />,
              [t('verify.row.sessionKey')]: code(decision.policySigner),
              [t('verify.row.receiptHash')]: <Code text={signature.hash ?? '—'} />,
              [t('verify.row.signature')]: code(receipt.signer?.signature),
              [t('verify.row.anchor')]: code(receipt.anchor?.txHash, anchor.found && anchorPage(receipt)),
              [t('verify.row.commitment')]: isAnchored && (
                <Code text={attempt(() => receiptCommitment(receipt)) ?? '—'} />
              ),
              [t('verify.row.identity')]: isAnchored && (
                <p>
                  <a href={agentExplorerLink(agentId)} target="_blank" rel="noopener noreferrer">
                    ERC-8004 #{agentId}
                  </a>
                  {identity.found && (
                    <>
                      {' · '}
                      <Code text={identity.found.tokenUri} link={documentLink(identity.found.tokenUri)} />
                    </>
                  )}
                </p>
              ),
            }}
          />
        </More>
      </Pane>
      <p className="z-note">{t('verify.proves')}</p>
    </>
  )
}

/** That a transaction is there says nothing of what it did. */
function TransactionLine({ found }: { found: FoundTransaction }) {
  const t = useVerifyT()
  const { chainName: chain, isThere, hadEffect, isProposed } = found
  if (!isThere) return <CheckLine is="bad">{t('verify.txMissing', { chain })}</CheckLine>
  if (!hadEffect) return <CheckLine is="bad">{t('verify.txFailed', { chain })}</CheckLine>
  if (isProposed === 'unknown') return <CheckLine is="plain">{t('verify.txFound', { chain })}</CheckLine>
  return isProposed === 'yes' ? (
    <CheckLine is="good">{t('verify.txPays', { chain })}</CheckLine>
  ) : (
    <CheckLine is="bad">{t('verify.txOther', { chain })}</CheckLine>
  )
}

/** On the Monad explorer, also of a transaction that should be there and isn't. */
function anchorPage({ anchor }: AgentReceipt): string | undefined {
  const hash = anchor?.txHash
  return chainById('monad') && isHex(hash, 32) ? transactionPage('monad', hash) : undefined
}

const code = (value: unknown, link?: string) =>
  asText(value) && (
    <p>
      <Code text={asText(value)} link={link} />
    </p>
  )

function Code({ text, link }: { text: string; link?: string | undefined }) {
  if (!link) return <span className="z-mono">{text}</span>
  return (
    <a className="z-mono" href={link} target="_blank" rel="noopener noreferrer">
      {text}
    </a>
  )
}
