/*
 * Draws a companion that answers each tap with a hop, a burst and a short line of text. The number
 * of taps picks the line and is also part of the React keys, so every tap replaces the animated
 * elements. One timer takes the line away again. `useStillness` and `useParallax` share the stage
 * element and write to it directly, without drawing the component anew.
 */
import './buddy.css'

import { type CSSProperties, useEffect, useRef, useState } from 'react'

import { type BuddyId, skinBuddyPath } from '#app/settings/core/skins.ts'

import { BUDDY_QUIPS } from './buddyQuips.ts'
import { useSceneT } from './texts.ts'
import { useParallax } from './useParallax.ts'
import { useStillness } from './useStillness.ts'

const QUIP_MS = 1800
/**
 * Eight rays 45 degrees apart, 0deg to 315deg; 360deg would fall on the first.
 */
const BURST = Array.from({ length: 8 }, (_, i) => `${i * 45}deg`)

export function BuddyStage({ buddy }: { buddy: BuddyId }) {
  const t = useSceneT()
  const [taps, setTaps] = useState(0)
  const [quip, setQuip] = useState<string | null>(null)
  const timer = useRef(0)
  const stage = useRef<HTMLDivElement>(null)
  useStillness(stage)
  useParallax(stage)
  // The ref is read at the moment of leaving, so it is the latest timer that is cleared.
  useEffect(() => () => clearTimeout(timer.current), [])

  const pet = () => {
    const quips = BUDDY_QUIPS[buddy]
    setQuip(quips[taps % quips.length] ?? null)
    setTaps(taps + 1)
    // Without this, a tap one second after another would lose its line after 0.8 seconds, when the
    // older timer ran out.
    clearTimeout(timer.current)
    timer.current = window.setTimeout(() => setQuip(null), QUIP_MS)
  }

  // A new key starts an animation again, also in the middle of the last one.
  return (
    <div ref={stage} className="z-buddy">
      <div className="z-buddy__pop">
        <div className="z-buddy__tilt">
          <img
            key={taps}
            src={skinBuddyPath(buddy)}
            alt=""
            draggable={false}
            className={taps === 0 ? 'is-breathing' : 'is-hopping'}
          />
        </div>
      </div>
      {taps > 0 && (
        <div key={`burst ${taps}`} className="z-buddy__burst" aria-hidden="true">
          {BURST.map((angle) => (
            <i key={angle} style={{ '--angle': angle } as CSSProperties} />
          ))}
        </div>
      )}
      <div role="status">
        {quip !== null && (
          <span key={taps} className="z-buddy__quip" lang="en">
            {quip}
          </span>
        )}
      </div>
      <button type="button" className="z-buddy__pet" aria-label={t('skin.pet', { buddy })} onClick={pet} />
    </div>
  )
}
