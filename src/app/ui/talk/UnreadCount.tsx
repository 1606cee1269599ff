import './people.css'

import type { ReactNode } from 'react'

import { useTalkPartsT } from './texts.ts'

/** How many are unread, as the `value` of a row or beside a tab's name. Nothing at 0. */
export function UnreadCount({ count }: { count: number }) {
  const t = useTalkPartsT()
  if (count <= 0) return null
  return (
    <b className="z-count" role="img" aria-label={t('unread', { count })}>
      {count}
    </b>
  )
}

/** What `UnreadMark` shows, for the `aria-description` of its tab, whose name stays the same. */
export function useUnreadText(count: number): string | undefined {
  const t = useTalkPartsT()
  return count > 0 ? t('unread', { count }) : undefined
}

/** The same at the corner of a tab's icon. */
export function UnreadMark({ count, children }: { count: number; children: ReactNode }) {
  if (count <= 0) return children
  return (
    <i className="z-marked" aria-hidden="true">
      {children}
      <UnreadCount count={Math.min(count, 99)} />
    </i>
  )
}
