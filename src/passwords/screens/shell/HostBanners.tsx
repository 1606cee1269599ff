/*
 * Shows up to three banners that don't depend on one another, so they can stand together. The
 * reload comes from the caller's callback, the newer version from the shared updates, and the hint
 * about the wallet from the platform. Dismissing the version goes through the shared updates,
 * while the wallet hint remembers its own dismissal in the platform's storage.
 */
import { useEffect, useState } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { Button } from '#app/ui/Button.tsx'
import { passwords } from '#config/deployment/passwords.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { useKovraT } from '#passwords/screens/texts.ts'

const NOTICE_NAME = 'kovra.walletNotice.v1'

/** What a host other than the wallet has to say: a ready reload, a newer version, the move into the wallet. */
export function HostBanners({ onUpdate }: { onUpdate: (() => void) | undefined }) {
  const { platform, updates } = useKovra()
  const t = useKovraT()
  // The shell picks a sentence by its name, so 'desktop' reads the text update.desktop. For
  // 'zelvar' false is passed in its place, and the wallet hint is left out for both of these.
  const { shell, suggestWallet } = platform
  const { update } = updates
  return (
    <>
      {onUpdate && (
        <Banner
          kind="info"
          title={t('reload.title')}
          action={<Button onClick={onUpdate}>{t('reload.do')}</Button>}
        >
          {t('reload.text')}
        </Banner>
      )}
      {update && !updates.dismissed && (
        <Banner
          kind="info"
          title={t('update.title', { version: update.version })}
          action={
            <>
              <Button intent="plain" onClick={updates.dismiss}>
                {t('update.later')}
              </Button>
              <Button onClick={() => platform.openUrl(update.url)}>{t('update.get')}</Button>
            </>
          }
        >
          {joinSentences(shell !== 'zelvar' && t(`update.${shell}`), t('update.check'))}
        </Banner>
      )}
      {suggestWallet && shell !== 'zelvar' && shell !== 'desktop' && <WalletNotice />}
    </>
  )
}

function WalletNotice() {
  const { storage, openUrl } = useKovra().platform
  const t = useKovraT()
  // Starts hidden, so a notice dismissed earlier doesn't flash up while the storage is being read.
  const [shown, setShown] = useState(false)
  useEffect(() => {
    // Anything but 'dismissed' shows the notice, a missing value included. A failed read counts as
    // not dismissed.
    void storage
      .get(NOTICE_NAME)
      .then(
        (value) => value !== 'dismissed',
        () => true,
      )
      .then(setShown)
  }, [storage])
  // Hides at once without waiting for the storage. If the write fails, the notice stays away until
  // this is mounted again, and then returns.
  const dismiss = () => {
    setShown(false)
    storage.set(NOTICE_NAME, 'dismissed').catch(() => undefined)
  }
  if (!shown) return null
  return (
    <Banner
      kind="info"
      title={t('moved.title')}
      action={
        <>
          <Button intent="plain" onClick={dismiss}>
            {t('moved.notNow')}
          </Button>
          <Button onClick={() => openUrl(`${passwords.downloadPage}#wallet`)}>{t('moved.how')}</Button>
        </>
      }
    >
      {t('moved.text')}
    </Banner>
  )
}
