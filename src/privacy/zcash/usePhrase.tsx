import { type ReactNode, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { PasswordOrPasskeyConfirm } from './PasswordOrPasskeyConfirm.tsx'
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
  const revealMnemonic = useWalletStore((wallet) => wallet.revealMnemonic)
  const [question, setQuestion] = useState<Question>()
  const [error, setError] = useState<string>()
  const reveal = useRun<readonly string[]>({
    onStart: () => setError(undefined),
    onSuccess: (words) => close(words.join(' ')),
    onError: (reason) => setError(humanizeError(reason, t('zs.err.password'))),
  })
  const close = (phrase?: string) => {
    question?.answer(phrase)
    setQuestion(undefined)
  }
  return {
    ask: (why, button) =>
      new Promise((answer) => {
        setError(undefined)
        setQuestion({ why, button, answer })
      }),
    sheet: question && (
      <BottomSheet title={t('zs.confirmTitle')} onClose={() => close()}>
        <PasswordOrPasskeyConfirm
          why={question.why}
          button={question.button}
          busy={reveal.busy}
          error={error}
          onPassword={(secret) => void reveal.run(() => revealMnemonic(secret, walletId))}
        />
      </BottomSheet>
    ),
  }
}
