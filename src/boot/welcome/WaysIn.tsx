import { useEffect, useRef, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import { useModalHold } from '#app/session/useModalHold.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Halo } from '#app/ui/Halo.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { Logo } from '#app/ui/Logo.tsx'
import { animatePopIn } from '#app/ui/motion/animateIn.ts'
import { scrambleTo } from '#app/ui/motion/scrambleText.ts'
import { PageShell } from '#app/ui/PageShell.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { mail } from '#config/deployment/mail.ts'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'

import { useWelcomeT } from './texts.ts'
import { type PasskeyWallet, usePasskeyWays } from './usePasskeyWays.ts'

export const GetTheApp = lazyScreen(() => import('#boot/GetTheApp.tsx').then((file) => file.GetTheApp))
const PasskeyQuestion = lazyScreen(() => import('./PasskeyQuestion.tsx').then((file) => file.PasskeyQuestion))
const RestoreFileLink = lazyScreen(() => import('./RestoreFileLink.tsx').then((file) => file.RestoreFileLink))

/** The first screen: who we are, and the ways to a wallet, the easiest first. */
export function WaysIn({
  onCreate,
  onPasskeyWallet,
  onPasskeyAgain,
  onImport,
  onPair,
  onLearn,
}: {
  onCreate: () => void
  onPasskeyWallet: (wallet: PasskeyWallet) => void
  /** Goes on with the passkey that was made for a wallet which isn't finished. */
  onPasskeyAgain: (() => void) | undefined
  onImport: () => void
  onPair: () => void
  onLearn: () => void
}) {
  const t = useWelcomeT()
  const common = useCommonT()
  const { withIt } = useBiometricWords()
  const [moreOpen, setMoreOpen] = useState(false)
  const passkey = usePasskeyWays(onPasskeyWallet)
  // With the other ways open a backup file may be on its way in.
  useModalHold(passkey.doing !== undefined || passkey.question !== undefined || moreOpen)
  const canPasskey = passkeySupported()
  // The session may have something to say too: why the wallet was removed.
  const told = useWalletStore((wallet) => wallet.error)
  const failure = passkey.error ?? told
  return (
    <PageShell centered>
      <BrandMark />
      <Footer>
        {passkey.question ? (
          <PasskeyQuestion
            found={passkey.question}
            doing={passkey.doing}
            onAnswer={passkey.answer}
            onWithoutBackup={passkey.openWithoutBackup}
            onCancel={passkey.cancel}
          />
        ) : canPasskey ? (
          <>
            <BigButton
              icon="touch"
              busy={passkey.doing === 'create'}
              disabled={passkey.doing === 'signIn'}
              onClick={onPasskeyAgain ?? passkey.create}
            >
              {passkey.doing === 'create' ? common('common.oneMoment') : t('welcome.createWith', { withIt })}
            </BigButton>
            <BigButton
              variant="ghost"
              busy={passkey.doing === 'signIn'}
              disabled={passkey.doing === 'create'}
              onClick={passkey.signIn}
            >
              {passkey.doing === 'signIn' ? common('common.oneMoment') : t('welcome.signInWith', { withIt })}
            </BigButton>
          </>
        ) : (
          <BigButton onClick={onCreate}>{common('onb.create')}</BigButton>
        )}
        {failure && (
          <Notice tone="bad" again={passkey.signInAgain}>
            {failure}
          </Notice>
        )}
        <BigButton variant="ghost" onClick={onImport}>
          {common('onb.have')}
        </BigButton>
        <div className="z-pair">
          <Button intent="plain" expanded={moreOpen} onClick={() => setMoreOpen(!moreOpen)}>
            {t('welcome.moreWays')}
          </Button>
          <Button intent="plain" icon="agent" onClick={onLearn}>
            {common('onb.learn')}
          </Button>
        </div>
        {moreOpen && (
          <>
            {mail.contract && (
              <BigButton variant="ghost" onClick={onPair}>
                {t('welcome.pair')}
              </BigButton>
            )}
            {canPasskey && (
              <BigButton variant="ghost" onClick={onCreate}>
                {t('welcome.createPhrase')}
              </BigButton>
            )}

            <RestoreFileLink />
          </>
        )}

        <GetTheApp canInstall />
      </Footer>
    </PageShell>
  )
}

function BrandMark() {
  const common = useCommonT()
  const logo = useRef<HTMLDivElement>(null)
  const name = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    void animatePopIn(logo.current)
    void scrambleTo(name.current, 'ZELVAR', { duration: 1.1, chars: '░▒▓█ZELVAR' })
  }, [])
  return (
    <header className="z-brand">
      <Halo size={520} className="z-halo--welcome" />
      <div ref={logo}>
        <Logo />
      </div>
      <h1 ref={name} aria-label={common('app.brand')}>
        {common('app.brand')}
      </h1>
      <p className="z-head">{common('app.tagline1')}</p>
      <p className="z-text">{common('app.tagline2')}</p>
    </header>
  )
}
