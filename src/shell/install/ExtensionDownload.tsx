import { useState } from 'react'

import { renderRichText, type SpanRenderers } from '#app/i18n/renderRichText.tsx'
import { extensionRuntime } from '#app/session/platform/extensionRuntime.ts'
import { inNativeShell } from '#app/session/platform/nativeShell.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { useWideScreen } from '#app/ui/useWideScreen.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { installs } from '#config/deployment/installs.ts'

import { useInstallT } from './texts.ts'

const STEPS = ['ext.step1', 'ext.step2', 'ext.step3', 'ext.step4', 'ext.step5'] as const

const TAGS: SpanRenderers = {
  code: (words) => <code className="z-mono z-light">{words}</code>,
  b: (words) => <b>{words}</b>,
}

/** The wallet as an extension, for large screens. `header` is the small button of the main view's head. */
export function ExtensionDownload({ variant = 'link' }: { variant?: 'link' | 'header' }) {
  const t = useInstallT()
  const [open, setOpen] = useState(false)
  const wide = useWideScreen()
  if (!installs.extension || !wide || extensionRuntime() || inNativeShell()) return null
  return (
    <>
      {variant === 'header' ? (
        <button className="z-chip" type="button" title={t('ext.headerTitle')} onClick={() => setOpen(true)}>
          <Icon name="nfts" small />
          {t('ext.headerButton')}
        </button>
      ) : (
        <BigButton variant="plain" onClick={() => setOpen(true)}>
          {t('ext.link')}
        </BigButton>
      )}
      {open && <HowToInstall onClose={() => setOpen(false)} />}
    </>
  )
}

function HowToInstall({ onClose }: { onClose: () => void }) {
  const t = useInstallT()
  return (
    <BottomSheet label={t('ext.title')} onClose={onClose}>
      <PanelBar title={t('ext.title')} onClose={onClose} />
      <p className="z-text">{t('ext.intro')}</p>
      <a className="btn z-btn btn-primary z-btn--primary" href={installs.extension} download="">
        {t('ext.download')}
      </a>
      <ol className="z-points">
        {STEPS.map((step) => (
          <li key={step}>{renderRichText(t(step), TAGS)}</li>
        ))}
      </ol>
      <p className="z-text">{renderRichText(t('ext.update'), TAGS)}</p>
      <Footer note={t('ext.note')}>
        <BigButton variant="ghost" onClick={onClose}>
          {t('ext.close')}
        </BigButton>
      </Footer>
    </BottomSheet>
  )
}
