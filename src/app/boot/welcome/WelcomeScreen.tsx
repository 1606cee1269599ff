/*
 * Leads a new person to a first wallet as a small state machine, with one screen for each step.
 * Creating goes through showing and confirming the phrase, importing through entering one, and
 * both paths end at the password step. The current step lives in component state, so a remount
 * starts again at the welcome.
 */
import { useEffect, useRef, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { End } from '#app/ui/End.tsx'
import { Halo } from '#app/ui/Halo.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { scrambleTo } from '#app/ui/motion/scrambleText.ts'
import { PageShell } from '#app/ui/PageShell.tsx'

import { ConfirmPhraseStep } from './ConfirmPhraseStep.tsx'
import { CreatePasswordStep } from './CreatePasswordStep.tsx'
import { ImportPhraseStep } from './ImportPhraseStep.tsx'
import { PhraseStep } from './PhraseStep.tsx'

/**
 * The words exist just in the two steps that need them, so the compiler rejects a phrase screen
 * without a phrase.
 */
type Step =
  | { at: 'welcome' | 'import' | 'password' }
  | { at: 'show-phrase' | 'confirm-phrase'; words: readonly string[] }

/** Every way to a first wallet. When one has succeeded the gate shows the wallet instead. */
export function WelcomeScreen() {
  const startCreate = useWalletStore((wallet) => wallet.startCreate)
  const [step, go] = useState<Step>({ at: 'welcome' })
  switch (step.at) {
    case 'welcome':
      return (
        <Welcome
          // Without a new phrase there is nothing to show; the button stays where it is.
          onCreate={() =>
            void startCreate().then(
              (words) => go({ at: 'show-phrase', words }),
              () => undefined,
            )
          }
          onImport={() => go({ at: 'import' })}
        />
      )
    case 'show-phrase':
      // Spreading the step carries the same words forward. Going back from the confirmation does
      // likewise, so startCreate isn't called again and the phrase already written down stays
      // valid.
      return <PhraseStep words={step.words} onWritten={() => go({ ...step, at: 'confirm-phrase' })} />
    case 'confirm-phrase':
      return (
        <ConfirmPhraseStep
          words={step.words}
          onDone={() => go({ at: 'password' })}
          onBack={() => go({ ...step, at: 'show-phrase' })}
        />
      )
    case 'import':
      return <ImportPhraseStep onStaged={() => go({ at: 'password' })} onBack={() => go({ at: 'welcome' })} />
    // Moving here drops the words from this component's state, and the password step receives no
    // props.
    case 'password':
      return <CreatePasswordStep />
  }
}

function Welcome({ onCreate, onImport }: { onCreate: () => void; onImport: () => void }) {
  const common = useCommonT()
  const brand = useRef<HTMLHeadingElement>(null)
  // Runs once after mounting. The void keeps scrambleTo's result from React, which would treat a
  // returned value as the effect's cleanup. The heading's aria-label holds the brand name while
  // the visible letters change.
  useEffect(() => void scrambleTo(brand.current, 'ZELVAR', { duration: 1.1, chars: '░▒▓█ZELVAR' }), [])
  return (
    <PageShell centered>
      <Halo size={520} className="z-halo--welcome" />
      <header className="z-brand">
        <Logo />
        <h1 ref={brand} aria-label={common('app.brand')}>
          {common('app.brand')}
        </h1>
        <p className="z-head">{common('app.tagline1')}</p>
        <p className="z-text">{common('app.tagline2')}</p>
      </header>
      <End>
        <BigButton onClick={onCreate}>{common('onb.create')}</BigButton>
        <BigButton variant="ghost" onClick={onImport}>
          {common('onb.have')}
        </BigButton>
      </End>
    </PageShell>
  )
}
