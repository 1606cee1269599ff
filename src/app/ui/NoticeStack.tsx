import './kit/notices.css'

import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'

import { onLock } from '#app/session/sessionHooks.ts'

import { Chevron } from './Chevron.tsx'
import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { usePartsT } from './partTexts.ts'
import { useLatestCallback } from './useLatestCallback.ts'

const ICONS: Readonly<Record<string, IconName>> = {
  bad: 'warn',
  care: 'shield',
  wait: 'clock',
  good: 'check',
}

/** Notices come one after another. The line is drawn once it has stayed the same for this long. */
const DECIDED_MS = 800

/** The last line of each account's home, for whoever comes back to it. */
const seen = new Map<string, Line>()
onLock(() => seen.clear())

/**
 * All notices share one line, which names the first and unfolds them all. Each decides by itself whether it has
 * something to say, so the page is asked what is there. Several of a kind stand in an element with `data-notice-group`.
 * The line takes a notice's first name or heading, unless it has an element with `data-notice` and `data-notice-tone`.
 */
export function NoticeStack({ accountId, children }: { accountId: string; children: ReactNode }) {
  const t = usePartsT()
  const stack = useRef<HTMLDivElement>(null)
  const [open, setOpen] = useState(false)
  const [found, setFound] = useState<Line>()
  const [decided, setDecided] = useState<{ accountId: string; line: Line | undefined }>()
  const line = decided?.accountId === accountId ? decided.line : seen.get(accountId)
  const decide = useLatestCallback(() => {
    if (found) seen.set(accountId, found)
    else seen.delete(accountId)
    setDecided({ accountId, line: found })
  })
  useEffect(() => {
    const timer = setTimeout(decide, DECIDED_MS)
    return () => clearTimeout(timer)
  }, [found, accountId, decide])
  useLayoutEffect(() => {
    const place = stack.current
    if (!place) return undefined
    const read = () => {
      const next = lineOf(place)
      setFound((before) => (isSame(before, next) ? before : next))
    }
    read()
    const observer = new MutationObserver(read)
    observer.observe(place, {
      childList: true,
      subtree: true,
      characterData: true,
      attributeFilter: ['data-notice'],
    })
    return () => observer.disconnect()
  }, [])
  return (
    <div className="z-notices">
      {line && (
        <button
          className="z-notice"
          type="button"
          data-notice-more
          data-tone={open ? undefined : line.tone}
          aria-expanded={open}
          onClick={() => {
            decide()
            setOpen(!open)
          }}
        >
          <Icon name={(!open && ICONS[line.tone]) || 'bell'} small />
          <span className="z-notice__text">{open ? t('notices.fewer') : line.text}</span>{' '}
          {!open && line.more > 0 && (
            <span
              role="img"
              aria-label={
                line.more === 1 ? t('notices.more.one') : t('notices.more.other', { count: line.more })
              }
            >
              +{line.more}
            </span>
          )}
          <Chevron open={open} />
        </button>
      )}
      <div ref={stack} className="z-stack" data-notice-folded={!open || undefined}>
        {children}
      </div>
    </div>
  )
}

interface Line {
  text: string
  tone: string
  more: number
}

const isSame = (a: Line | undefined, b: Line | undefined) =>
  a?.text === b?.text && a?.tone === b?.tone && a?.more === b?.more

function lineOf(stack: HTMLElement): Line | undefined {
  const notices = [...stack.children]
    .flatMap((one) => (one.hasAttribute('data-notice-group') ? [...one.children] : [one]))
    .filter((notice) => notice.textContent)
    .map(summaryOf)
  // What can cost money comes first, good news last.
  const first =
    notices.find(({ tone }) => tone === 'bad') ?? notices.find(({ tone }) => tone !== 'good') ?? notices[0]
  return first && { ...first, more: notices.length - 1 }
}

function summaryOf(notice: Element): Omit<Line, 'more'> {
  const marked = notice.matches('[data-notice]')
    ? notice
    : (notice.querySelector('[data-notice]:not([data-notice-tone=good])') ??
      notice.querySelector('[data-notice]'))
  return {
    text:
      marked?.getAttribute('data-notice') ??
      (notice.querySelector('.z-name, h2') ?? notice).textContent ??
      '',
    tone: marked?.getAttribute('data-notice-tone') ?? 'info',
  }
}
