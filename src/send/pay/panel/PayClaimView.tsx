import { useQueryClient } from '@tanstack/react-query'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { toast } from '#app/ui/toast.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { shortAddress } from '#lib/format/address.ts'
import type { Done } from '#lib/outcome.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import type { ClaimPayload } from '#send/pay/core/payLink.ts'
import { cancelPayLink } from '#send/pay/links/cancelPayLink.ts'
import { ClaimCard } from '#send/pay/links/ClaimCard.tsx'
import { type Claimed, claimPayLink } from '#send/pay/links/claimPayLink.ts'
import { claimKeyOf } from '#send/pay/links/escrow.ts'
import { useParkedLink } from '#send/pay/links/useParkedLink.ts'
import { type NamedPerson, shownName } from '#send/rules/judgeName.ts'

import { usePayT } from './texts.ts'
import { useMonadPayer } from './useMonadPayer.tsx'

export function PayClaimView({
  account,
  payload,
  sender: person,
  onDone,
}: {
  account: WalletAccount
  payload: ClaimPayload
  /** Who has sent the link in a conversation. */
  sender?: NamedPerson | undefined
  onDone: () => void
}) {
  const t = usePayT()
  const common = useCommonT()
  const queries = useQueryClient()
  const { payer, question } = useMonadPayer(account)
  const state = useParkedLink(payload.secret)
  const claim = useAction<Claimed>({
    onDone: ({ via }) => {
      refreshMoney(queries)
      if (!state.link?.coin) return
      const { amount, coin } = state.link
      const sum = { amount: amountText(amount, coin.decimals), symbol: coin.symbol }
      toast(t(via === 'sponsor' ? 'pay.claim.toastSponsor' : 'pay.claim.toastSelf', sum), 'positive', 6000)
    },
  })
  const takeBack = useAction<Done>({
    onDone: () => {
      refreshMoney(queries)
      toast(t('pay.mine.cancelled'), 'positive')
    },
  })
  const isOffered = claim.busy || (state.claimable && claim.ending?.is !== 'done')
  // After a restore the list of one's own links is empty, and nothing else leads to the money of an expired one.
  const { sender, status } = state.link ?? {}
  const isOwn = sender?.toLowerCase() === account.evmAddress.toLowerCase()
  const isOwnExpired = isOwn && status === 'open' && !state.claimable
  const isReturned = takeBack.busy || (isOwnExpired && takeBack.ending?.is !== 'done')
  return (
    <>
      <ClaimCard
        payload={payload}
        sender={person && shownName(person)}
        isOwn={isOwn}
        state={state}
        claim={claim}
      />
      <Footer>
        {isOffered && !account.evmAddress && <Notice icon="info">{t('pay.claim.noAddress')}</Notice>}
        {isOffered && account.evmAddress && (
          <BigButton
            busy={claim.busy}
            disabled={claim.blocked && !claim.busy}
            onClick={() => claim.run((onProgress) => claimPayLink({ ...payer, onProgress }, payload.secret))}
          >
            {t('pay.claim.toWallet', { address: shortAddress(account.evmAddress) })}
          </BigButton>
        )}
        {isReturned && takeBack.problem && <Notice tone="bad">{takeBack.problem}</Notice>}
        {isReturned && (
          <BigButton
            busy={takeBack.busy}
            disabled={takeBack.blocked && !takeBack.busy}
            onClick={() =>
              takeBack.run((onProgress) =>
                cancelPayLink({ ...payer, onProgress }, claimKeyOf(payload.secret)),
              )
            }
          >
            {t(takeBack.busy ? 'pay.mine.cancelling' : 'pay.mine.cancel')}
          </BigButton>
        )}
        {(!isOffered || claim.ending) && (
          <BigButton variant={isOffered || isReturned ? 'plain' : 'primary'} onClick={onDone}>
            {common('act.done')}
          </BigButton>
        )}
      </Footer>
      {question}
    </>
  )
}
