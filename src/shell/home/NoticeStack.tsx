import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'

import { Chevron } from '#app/ui/Chevron.tsx'

import { useHomeT } from './texts.ts'

/**
 * Shows the first notice and folds the others under one line. Each notice decides by itself whether it has something to
 * say, so the page is asked what is there. Several of a kind stand in an element with `data-notice-group`.
 */
export function NoticeStack({ children }: { children: ReactNode }) {
  const t = useHomeT()
  const stack = useRef<HTMLDivElement>(null)
  const [open, setOpen] = useState(false)
  const [folded, setFolded] = useState(0)
  useLayoutEffect(() => {
    const place = stack.current
    if (!place) return undefined
    const fold = () => {
      const notices = [...place.children].flatMap((one) =>
        one.hasAttribute('data-notice-group') ? [...one.children] : [one],
      )
      notices.forEach((notice, at) => notice.toggleAttribute('data-notice-folded', at > 0 && !open))
      setFolded(Math.max(0, notices.length - 1))
    }
    fold()
    const observer = new MutationObserver(fold)
    observer.observe(place, { childList: true, subtree: true })
    return () => observer.disconnect()
  }, [open])
  return (
    <div className="z-notices">
      <div ref={stack} className="z-stack">
        {children}
      </div>
      {folded > 0 && (
        <button
          className="z-fold"
          type="button"
          data-notice-more
          aria-expanded={open}
          onClick={() => setOpen(!open)}
        >
          {open
            ? t('notices.fewer')
            : folded === 1
              ? t('notices.more.one')
              : t('notices.more.other', { count: folded })}
          <Chevron open={open} />
        </button>
      )}
    </div>
  )
}
