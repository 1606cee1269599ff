// The drawings of the guide. They say nothing that the words beside them don't.

import type { CSSProperties } from 'react'

import { Icon } from '#app/ui/Icon.tsx'

import { useMonadHubT } from './texts.ts'

export interface ArtProps {
  /** With its "@". */
  handle: string | undefined
}

/**
 * Hands a delay to the stylesheet as a custom property: after(0.85) sets --after to 0.85s. The
 * cast is needed because CSSProperties doesn't list custom properties.
 */
const after = (seconds: number) => ({ '--after': `${seconds}s` }) as CSSProperties

/**
 * The struck-out address is a fixed sample, not the reader's own. Without a handle, a translated
 * text takes its place.
 */
export function NameCardArt({ handle }: ArtProps) {
  const t = useMonadHubT()
  return (
    <div className="z-guide-card">
      <Icon name="person" size={40} />
      <p className="z-title">{handle ?? t('pm.art.you')}</p>
      <p className="z-guide-struck z-mono">0x8f3a…c21e</p>
    </div>
  )
}

/**
 * Three payments follow one another 0.9 seconds apart, each box 0.65 seconds behind its coin: the
 * coins get 0.2, 1.1 and 2, the boxes 0.85, 1.75 and 2.65.
 */
export function FreshAddressArt() {
  return (
    <div className="z-guide-fresh">
      <Icon name="person" size={44} />
      <div>
        {[0, 1, 2].map((coin) => (
          <p key={coin}>
            <i className="z-guide-coin" style={after(0.2 + 0.9 * coin)} />
            <span className="z-guide-box" style={after(0.85 + 0.9 * coin)}>
              <Icon name="ghost" size={26} />
            </span>
          </p>
        ))}
      </div>
    </div>
  )
}

const CELLS = 6
/**
 * Zero-based, so the second and fifth cells are marked. An index of CELLS or more would mark
 * nothing.
 */
const OWN = [1, 4]

/**
 * The delays spread over 2.2 seconds after a start of 0.3, at the middle of each cell's share:
 * cell 1 gets 0.3 + 2.2 × 1.5 / 6 = 0.85 and cell 4 gets 1.95.
 */
export function ScanArt() {
  const t = useMonadHubT()
  return (
    <div className="z-guide-scan">
      <div>
        {Array.from({ length: CELLS }, (_, cell) => (
          <span
            key={cell}
            className={OWN.includes(cell) ? 'is-own' : undefined}
            style={after(0.3 + (2.2 * (cell + 0.5)) / CELLS)}
          >
            {OWN.includes(cell) && <Icon name="check" size={22} />}
          </span>
        ))}
        <i />
      </div>
      <p className="z-note">{t('pm.art.sealed')}</p>
    </div>
  )
}

export function FeePaidArt() {
  const t = useMonadHubT()
  return (
    <div className="z-guide-move">
      <span className="z-guide-box">
        <Icon name="ghost" size={30} />
      </span>
      <Icon name="arrow" size={30} />
      <span className="z-guide-box is-lit">
        <Icon name="wallet" size={30} />
      </span>
      <p className="z-chip">{t('pm.art.feePaid')}</p>
    </div>
  )
}

/**
 * The amount and the noise are fixed samples; no balance is read here.
 */
export function HiddenBalanceArt() {
  return (
    <div className="z-guide-hide">
      <p>$1,240.50</p>
      <p className="z-guide-noise">░▒▓░▒▓░</p>
      <span>
        <Icon name="lock" size={30} />
      </span>
    </div>
  )
}
