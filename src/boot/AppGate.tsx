import { useDeferredValue, useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { termsAccepted } from '#app/i18n/terms.ts'
import { noteActivity, useWalletStore } from '#app/session/useWalletStore.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { PageLook } from '#app/ui/skins/PageLook.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Title } from '#app/ui/Title.tsx'
import { Toaster } from '#app/ui/Toaster.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { useBootT } from './texts.ts'

const TermsScreen = lazyScreen(
  () => import('./terms/TermsScreen.tsx').then((file) => file.TermsScreen),
  () => <Loading />,
)
const WelcomeScreen = lazyScreen(
  () => import('./welcome/WelcomeScreen.tsx').then((file) => file.WelcomeScreen),
  () => <Loading />,
)
const LockScreen = lazyScreen(
  () => import('./lock/LockScreen.tsx').then((file) => file.LockScreen),
  () => <Loading />,
)
const OpenWallet = lazyScreen(
  async () => {
    const file = await import('./OpenWallet.tsx')
    await file.preloadShell()
    return file.OpenWallet
  },
  () => <Loading />,
)

/** The screen that the state of the wallet asks for. The session boots behind the terms, once `ready` has settled. */
export function AppGate({ ready }: { ready: Promise<void> }) {
  const { booted, status } = useWalletStore()
  const now = booted ? status : 'booting'
  const before = useDeferredValue(now)
  // The wallet goes at once, but comes bit by bit, so that the page answers meanwhile.
  const shown = now === 'unlocked' ? before : now
  const [accepted, setAccepted] = useState(termsAccepted)
  useEffect(() => start(ready), [ready])
  useEffect(
    () =>
      // The record of it goes with the wallet.
      useWalletStore.subscribe((wallet, before) => {
        if (wallet.status === 'uninitialized' && before.status !== 'uninitialized') setAccepted(false)
      }),
    [],
  )
  useEffect(() => {
    // While the password is typed there is time to fetch what it opens.
    if (status === 'locked') void OpenWallet.preload()
  }, [status])
  return (
    <>
      <PageLook />
      <PanelErrorBoundary label="ZELVAR">
        {!accepted ? (
          <TermsScreen onAccept={() => setAccepted(true)} />
        ) : shown === 'booting' ? (
          <Loading />
        ) : shown === 'uninitialized' ? (
          <WelcomeScreen preloadWallet={OpenWallet.preload} />
        ) : shown === 'locked' ? (
          <LockScreen />
        ) : (
          <OpenWallet />
        )}
      </PanelErrorBoundary>
      <Toaster />
    </>
  )
}

function start(ready: Promise<void>): () => void {
  // A failed boot leaves its sentence in the store.
  void ready
    .catch(() => undefined)
    .then(() => useWalletStore.getState().boot())
    .catch(() => undefined)
  // Without them the defaults hold.
  useSettingsStore
    .getState()
    .load()
    .catch(() => undefined)
  window.addEventListener('pointerdown', noteActivity)
  window.addEventListener('keydown', noteActivity)
  return () => {
    window.removeEventListener('pointerdown', noteActivity)
    window.removeEventListener('keydown', noteActivity)
  }
}

function Loading() {
  const common = useCommonT()
  const { booted, error } = useWalletStore()
  return (
    <PageShell centered>
      {booted || error === null ? (
        <p className="z-note">{common('common.loading')}</p>
      ) : (
        <Unread why={error} />
      )}
    </PageShell>
  )
}

/** The browser doesn't open its database, or the signing worker didn't start. */
function Unread({ why }: { why: string }) {
  const t = useBootT()
  const common = useCommonT()
  const { busy, run } = useRun({ onError: () => undefined })
  return (
    <>
      <Title text={t('main.unreadBody')}>{t('main.unread')}</Title>
      <Notice tone="bad">{why}</Notice>
      <Footer>
        <BigButton busy={busy} onClick={() => void run(useWalletStore.getState().boot)}>
          {common('act.retry')}
        </BigButton>
      </Footer>
    </>
  )
}
