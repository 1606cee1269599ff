import { type ReactNode, useEffect, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { protectKovraPanel } from '#app/session/platform/kovraAutofill.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Title } from '#app/ui/Title.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { KovraApp } from '#passwords/screens/KovraApp.tsx'
import { BrandMark } from '#passwords/screens/parts/BrandMark.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { Spinner } from '#passwords/screens/parts/Spinner.tsx'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'
import { UnlockCancelledError } from '#passwords/session/errors.ts'
import type { KovraPlatform } from '#passwords/session/KovraPlatform.ts'

import { openWalletPlatform } from './openWalletPlatform.ts'
import { usePasswordsPanelT } from './texts.ts'

interface SavedQuestion {
  name: string
  answer: (isSaved: boolean) => void
}

export function PasswordsPanel({ account, onClose }: PanelProps<'passwords'>) {
  const t = usePasswordsPanelT()
  const [opened, setOpened] = useState<{ platform: KovraPlatform } | { error: unknown }>()
  const [question, setQuestion] = useState<SavedQuestion>()
  const open = useLatestCallback(() =>
    openWalletPlatform(account, {
      confirmSaved: (name) => new Promise((answer) => setQuestion({ name, answer })),
    }),
  )
  useEffect(protectKovraPanel, [])
  useEffect(() => {
    let isShown = true
    void open()
      .then(
        (platform) => ({ platform }),
        (error: unknown) => ({ error }),
      )
      .then((result) => isShown && setOpened(result))
    return () => void (isShown = false)
  }, [open])

  const answer = (isSaved: boolean) => {
    question?.answer(isSaved)
    setQuestion(undefined)
  }
  const bar = (close: () => void, actions?: ReactNode) => (
    <PanelBar title={t('pw.title')} note={t('pw.sub')} mark={<BrandMark />} onClose={close}>
      {actions}
    </PanelBar>
  )
  return (
    <Panel wide label={t('pw.title')} onClose={onClose}>
      {opened && 'platform' in opened ? (
        <KovraApp platform={opened.platform} bar={bar} onClose={onClose} />
      ) : (
        <>
          {bar(onClose)}
          {opened ? <ErrorLine error={openingFailure(opened.error)} /> : <Spinner label={t('pw.opening')} />}
        </>
      )}
      {question && (
        <BottomSheet label={t('pw.askLabel')} onClose={() => answer(false)}>
          <Title text={t('pw.askBody')}>{t('pw.askTitle', { name: question.name })}</Title>
          <Footer>
            <BigButton variant="ghost" onClick={() => answer(false)}>
              {t('pw.notSaved')}
            </BigButton>
            <BigButton onClick={() => answer(true)}>{t('pw.saved')}</BigButton>
          </Footer>
        </BottomSheet>
      )}
    </Panel>
  )
}

const openingFailure = (error: unknown) =>
  error instanceof UnlockCancelledError ? kovraErrorText(error) : humanizeError(error)
