import { type ReactNode, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { ConfirmIdentity } from '#security/identity/ConfirmIdentity.tsx'

import { useShieldedT } from './texts.ts'

interface Question {
  why: string
  button: string
  answer: (phrase: string | undefined) => void
}

/** For one call of the engine: drop it as soon as that has returned. Nothing when the person turns back. */
export function usePhrase(walletId: string): {
  ask: (why: string, button: string) => Promise<string | undefined>
  sheet: ReactNode
} {
  const t = useShieldedT()
  const common = useCommonT()
  const revealMnemonic = useWalletStore((wallet) => wallet.revealMnemonic)
  const [question, setQuestion] = useState<Question>()
  const close = (phrase?: string) => {
    question?.answer(phrase)
    // A late answer leaves the next question open.
    setQuestion((open) => (open === question ? undefined : open))
  }
  return {
    ask: (why, button) => new Promise((answer) => setQuestion({ why, button, answer })),
    sheet: question && (
      <BottomSheet title={t('zs.confirmTitle')} onClose={() => close()}>
        <div className="z-group">
          <p className="z-text">{question.why}</p>
          <ConfirmIdentity
            open={(password) => revealMnemonic(password, walletId)}
            onOpened={(words) => close(words.join(' '))}
            passkeyFault={(reason) => humanizeError(reason, t('zs.err.passkey'))}
          >
            {({ confirm, passkey }) => (
              <>
                <BigButton {...confirm}>
                  {confirm.busy ? common('common.working') : question.button}
                </BigButton>
                {passkey && (
                  <BigButton variant="ghost" {...passkey}>
                    {t('zs.confirmPasskey')}
                  </BigButton>
                )}
              </>
            )}
          </ConfirmIdentity>
        </div>
      </BottomSheet>
    ),
  }
}
