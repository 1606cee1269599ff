import { BigLink } from '#app/ui/BigLink.tsx'
import type { Action } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import type { Done } from '#lib/outcome.ts'
import type { ClaimPayload } from '#send/pay/core/payLink.ts'
import { sumText } from '#send/sumText.ts'

import { LinkLead } from './LinkLead.tsx'
import { payLinkStatusText } from './payLinkStatusText.ts'
import { useLinkT } from './texts.ts'
import type { LinkState } from './useParkedLink.ts'

export function ClaimCard({
  payload: { from, memo },
  sender,
  isOwn = false,
  state: { link, claimable, problem },
  claim: { ending, status, problem: failure },
}: {
  payload: ClaimPayload
  /** The name of whoever has sent the link in a conversation. */
  sender?: string | undefined
  /** The open account has made the link. */
  isOwn?: boolean
  state: LinkState
  claim: Pick<Action<Done>, 'ending' | 'status' | 'problem'>
}) {
  const t = useLinkT()
  const hash = ending?.is === 'done' ? ending.result.hash : undefined
  const standing = link ? payLinkStatusText(link.status, link.expiresAt) : t('pay.claim.checking')
  // A failed try says nothing any more once the link is settled.
  const fault = (claimable || ending?.is === 'unsure' ? failure : undefined) ?? problem
  return (
    <>
      <LinkLead
        title={
          isOwn
            ? t('pay.claim.own')
            : sender
              ? t('pay.claim.known', { name: sender })
              : from
                ? t('pay.claim.sentYou', { from })
                : t('pay.claim.someone')
        }
        sum={link?.coin ? sumText(link.amount, link.coin) : '—'}
        memo={memo}
      />
      {link?.isKnownCoin === false && <WarningBox tone="bad">{t('pay.claim.unknownCoin')}</WarningBox>}
      <div role="status">
        {hash ? (
          <Notice tone="good">{t('pay.claim.claimed')}</Notice>
        ) : fault ? (
          <Notice tone="bad">{fault}</Notice>
        ) : (
          <Notice icon="clock">{status ?? standing}</Notice>
        )}
      </div>
      {claimable && !hash && !isOwn && <p className="z-note">{t('pay.claim.revocable')}</p>}
      {hash && (
        <BigLink variant="ghost" href={transactionPage('monad', hash)}>
          {t('pay.viewTx')}
        </BigLink>
      )}
    </>
  )
}
