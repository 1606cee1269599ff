import './talk.css'

import type { ReactNode } from 'react'

import { Icon } from '#app/ui/Icon.tsx'
import type { IconName } from '#app/ui/icons.ts'

/** What a person wrote. The agent has no bubble: see `Answer`. */
export function Bubble({
  mine = false,
  children,
  time,
  status,
  remark,
}: {
  mine?: boolean
  children: ReactNode
  time?: string
  /** What became of a message of one's own. `failed` is surely not sent. */
  status?: { is: 'sending' | 'sent' | 'failed'; text: string } | undefined
  remark?: { icon: IconName; text: string } | undefined
}) {
  return (
    <div className={`z-bubble ${mine ? 'z-bubble--mine' : ''}`} data-state={status?.is}>
      <p dir="auto">{children}</p>
      {(time || status || remark) && (
        <small>
          {time && <span>{time}</span>}
          {status && (
            <span>
              <i className="z-phase" />
              {status.text}
            </span>
          )}
          {remark && (
            <span>
              <Icon name={remark.icon} />
              {remark.text}
            </span>
          )}
        </small>
      )}
    </div>
  )
}
