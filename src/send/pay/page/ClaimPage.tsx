import { useState } from 'react'
import { getAddress } from 'viem'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { PartyNotes } from '#app/ui/flow/PartyNotes.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { zelvarPaysOn } from '#chains/sponsor/gaslessStatus.ts'
import type { Done } from '#lib/outcome.ts'
import type { ClaimPayload } from '#send/pay/core/payLink.ts'
import { claimByRelay } from '#send/pay/links/claimByRelay.ts'
import { ClaimCard } from '#send/pay/links/ClaimCard.tsx'
import { linkT } from '#send/pay/links/texts.ts'
import { useParkedLink } from '#send/pay/links/useParkedLink.ts'
import { useRecipientT } from '#send/rules/texts.ts'
import { usePageRecipient } from '#send/rules/usePageRecipient.ts'

import { usePayPageT } from './texts.ts'

export function ClaimPage({ payload, onOpen }: { payload: ClaimPayload; onOpen: () => void }) {
  const t = usePayPageT()
  const recipientT = useRecipientT()
  const state = useParkedLink(payload.secret)
  const claim = useAction<Done>()
  const [to, setTo] = useState('')
  const { error, notes, isFine } = usePageRecipient({ network: 'monad', to, coin: state.link?.token })
  const claimHere = () =>
    claim.run((onProgress) => claimByRelay({ secret: payload.secret, to: getAddress(to), onProgress }))
  const canClaim = isFine && state.claimable
  // From this page only the relay can claim.
  const isPaid = zelvarPaysOn('monad')
  const isSettled = state.link?.status === 'claimed' || state.link?.status === 'cancelled'
  const isOpen = claim.ending?.is !== 'done' && (claim.busy || !isSettled)
  return (
    <>
      <ClaimCard payload={payload} state={state} claim={claim} />
      {claim.ending?.is !== 'done' && (
        <BigButton variant={isSettled ? 'ghost' : 'primary'} disabled={claim.busy} onClick={onOpen}>
          {t('payPage.open')}
        </BigButton>
      )}
      {isOpen && (
        <p className="z-note">
          {joinSentences(t('payPage.noWallet'), isPaid ? t('payPage.free') : linkT('pay.claim.takesMon'))}
        </p>
      )}
      {isOpen && isPaid && (
        <>
          <TextField
            label={t('payPage.orClaim')}
            code
            placeholder="0x…"
            value={to}
            onChange={(text) => setTo(text.trim())}
            onEnter={canClaim ? claimHere : undefined}
            readOnly={claim.busy}
            error={error}
            note={canClaim && recipientT('recipient.exchange', { network: 'Monad' })}
          />
          <PartyNotes notes={notes} />
          <BigButton
            variant="ghost"
            busy={claim.busy}
            disabled={!claim.busy && !canClaim}
            onClick={claimHere}
          >
            {t('payPage.claimHere')}
          </BigButton>
        </>
      )}
    </>
  )
}
