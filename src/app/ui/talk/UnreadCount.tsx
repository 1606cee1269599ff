import './people.css'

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
