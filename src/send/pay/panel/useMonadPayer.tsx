import { type ReactNode, useEffect, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { TIMEOUT_MS } from '#send/adapters/transferAdapter.ts'
import type { LinkOwner } from '#send/pay/links/payLinkRecords.ts'
import type { MonadPayer } from '#send/pay/payCallsOnMonad.ts'

import { usePayT } from './texts.ts'

export function useMonadPayer(account: WalletAccount): {
  payer: MonadPayer & LinkOwner
  question: ReactNode
} {
  const t = usePayT()
  const [asked, setAsked] = useState<{ text: string; resolve: (agreed: boolean) => void }>()
  // A question that goes away unanswered was declined.
  useEffect(() => () => asked?.resolve(false), [asked])
  const answer = (agreed: boolean) => {
    asked?.resolve(agreed)
    setAsked(undefined)
  }
  const confirmSelfPay = (text: string) => new Promise<boolean>((resolve) => setAsked({ text, resolve }))
  return {
    payer: { account, keyring, timeoutMs: TIMEOUT_MS, confirmSelfPay },
    question: asked && (
      <BottomSheet title={t('pay.self.title')} onClose={() => answer(false)}>
        {asked.text.split('\n\n').map((paragraph) => (
          <p key={paragraph} className="z-text">
            {paragraph}
          </p>
        ))}
        <Footer>
          <ConfirmButton about={[asked]} onClick={() => answer(true)}>
            {t('pay.self.yes')}
          </ConfirmButton>
          <BigButton variant="plain" onClick={() => answer(false)}>
            {t('pay.self.no')}
          </BigButton>
        </Footer>
      </BottomSheet>
    ),
  }
}
