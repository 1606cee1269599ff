/*
 * Plays a short sequence of scenes about private payments, driven by a single index, `at`. A
 * timer, the two tap zones and the footer buttons all move that index through `forward` and
 * `back`, which keep it within the list. Moving on from the last scene calls `onDone`, as skipping
 * does at any point.
 */
import './guide.css'

import { type ComponentType, useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { prefersReducedMotion } from '#app/ui/motion/prefersReducedMotion.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'

import {
  type ArtProps,
  FeePaidArt,
  FreshAddressArt,
  HiddenBalanceArt,
  NameCardArt,
  ScanArt,
} from './guideArt.tsx'
import { useMonadHubT } from './texts.ts'

/**
 * Four of the five scenes are timed, so an untouched guide reaches the last one after 4 × 4200 ms,
 * or 16.8 seconds.
 */
export const PRIVATE_GUIDE_STEP_MS = 4200

/**
 * The order here is the order on screen. Each `scene` also picks its texts (`pm.scene.name.title`)
 * and serves as the React key, so the names must be unique and have their translations.
 */
export const PRIVATE_GUIDE_SCENES: readonly {
  scene: 'name' | 'fresh' | 'scan' | 'move' | 'hide'
  Art: ComponentType<ArtProps>
}[] = [
  { scene: 'name', Art: NameCardArt },
  { scene: 'fresh', Art: FreshAddressArt },
  { scene: 'scan', Art: ScanArt },
  { scene: 'move', Art: FeePaidArt },
  { scene: 'hide', Art: HiddenBalanceArt },
]

/**
 * Follows the length of the list, so adding a scene needs no change here.
 */
const LAST = PRIVATE_GUIDE_SCENES.length - 1

/** How private payments work, in five scenes that go on by themselves, except for people who want no motion. */
export function PrivateGuide({ handle, onDone }: ArtProps & { onDone: () => void }) {
  const t = useMonadHubT()
  const common = useCommonT()
  const [at, setAt] = useState(0)
  // Finishes instead of counting past the end, so `at` never exceeds `LAST`.
  const forward = useLatestCallback(() => (at === LAST ? onDone() : setAt(at + 1)))
  // Stops at 0: the back zone is there on the first scene too, where the footer has no back
  // button.
  const back = () => setAt(Math.max(0, at - 1))
  useEffect(() => {
    // The last scene has no timer and waits for the reader, who would otherwise see the guide
    // close by itself. That is also why its bar is drawn full rather than filling.
    if (at === LAST || prefersReducedMotion()) return undefined
    const timer = setTimeout(forward, PRIVATE_GUIDE_STEP_MS)
    // Moving by hand changes `at`, which clears the running timer and starts a new one. Somebody
    // who taps after 3 seconds gets the full 4.2 seconds for the next scene.
    return () => clearTimeout(timer)
  }, [at, forward])
  const shown = PRIVATE_GUIDE_SCENES[at]
  // Satisfies the type of an indexed read; `forward` and `back` keep `at` between 0 and `LAST`.
  if (!shown) return null
  const { scene, Art } = shown
  // The tap zones are left out of the tab order because the footer buttons do the same for the
  // keyboard.
  return (
    <section className="z-guide" aria-label={t('pm.guide.aria')}>
      <header className="z-bar">
        <p className="z-head">{t('pm.guide.aria')}</p>
        <button className="z-chip" type="button" onClick={onDone}>
          {t('pm.skip')}
        </button>
      </header>
      <div className="z-guide__bars" aria-hidden="true">
        {PRIVATE_GUIDE_SCENES.map((one, index) => (
          <i
            key={one.scene}
            className={
              index < at || (index === at && at === LAST)
                ? 'is-full'
                : index === at
                  ? 'is-filling'
                  : undefined
            }
          />
        ))}
      </div>
      {/* Made afresh, so that each scene plays from its start. */}
      <div key={scene} className="z-guide__scene">
        <div className="z-guide__art" aria-hidden="true">
          <Art handle={handle} />
        </div>
        <div className="z-group" aria-live="polite">
          <h2 className="z-title">{t(`pm.scene.${scene}.title`)}</h2>
          <p className="z-text">{t(`pm.scene.${scene}.body`)}</p>
          {scene === 'move' && <p className="z-light">{t('pm.scene.move.note')}</p>}
        </div>
        <button
          className="z-guide__zone"
          type="button"
          aria-label={common('act.back')}
          tabIndex={-1}
          onClick={back}
        />
        <button
          className="z-guide__zone"
          type="button"
          aria-label={common('act.next')}
          tabIndex={-1}
          onClick={forward}
        />
      </div>
      <Footer>
        <BigButton onClick={forward}>{at === LAST ? t('pm.gotIt') : common('act.next')}</BigButton>
        {at > 0 ? (
          <BigButton variant="plain" onClick={back}>
            {common('act.back')}
          </BigButton>
        ) : (
          // “Next” stays under the finger from scene to scene.
          <p className="z-end__wait" />
        )}
      </Footer>
    </section>
  )
}
