import { useEffect, useState } from 'react'

import { useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { acceptTerms } from '#app/i18n/terms.ts'
import { extensionRuntime } from '#app/session/platform/extensionRuntime.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { Title } from '#app/ui/Title.tsx'

import { useTermsT } from './texts.ts'

const POINTS = ['p1', 'p2', 'p3', 'p4', 'p5', 'p6'] as const

export function TermsScreen({ onAccept }: { onAccept: () => void }) {
  const t = useTermsT()
  const [agreed, setAgreed] = useState(false)
  const locale = useLocaleStore((state) => state.locale)
  // Why the wallet was removed: whoever had one a moment ago stands here now.
  const told = useWalletStore((wallet) => wallet.error)
  useEffect(() => {
    // While the terms are read there is time to fetch the next screen.
    import('#boot/welcome/WelcomeScreen.tsx').then((file) => file.preloadWelcome()).catch(() => undefined)
  }, [])
  // An extension has no server that adds the ending.
  const ending = extensionRuntime() ? '.html' : ''
  const page = (address: string) => (text: string) => (
    <a className="z-link" href={`${address}${ending}#${locale}`} target="_blank" rel="noreferrer">
      {text}
    </a>
  )
  return (
    <PageShell narrow>
      <Logo size={56} />
      {told !== null && <Notice tone="bad">{told}</Notice>}
      <Title text={t('lead')}>{t('title')}</Title>
      <ul className="z-points">
        {POINTS.map((point) => (
          <li key={point}>
            <h2 className="z-name">{t(`${point}.title`)}</h2>
            <p className="z-note">{t(`${point}.body`)}</p>
          </li>
        ))}
      </ul>
      <Footer stays note={t('decline')}>
        <Check checked={agreed} onChange={setAgreed}>
          {renderRichText(t('agree'), { terms: page('/terms'), privacy: page('/privacy') })}
        </Check>
        <BigButton
          disabled={!agreed}
          onClick={() => {
            acceptTerms()
            onAccept()
          }}
        >
          {t('continue')}
        </BigButton>
      </Footer>
    </PageShell>
  )
}
