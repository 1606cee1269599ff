import { useId, useRef, type KeyboardEvent, type ReactNode } from 'react'

import type { Choice } from './Choices.tsx'
import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { isShortcut } from './isShortcut.ts'

const steps: Record<string, number> = { ArrowRight: 1, ArrowLeft: -1 }

/** Several views of one thing, one at a time. Arrow keys, Home and End move between them. */
export function Tabs<Id extends string>({
  label,
  tabs,
  open,
  onOpen,
  stays = false,
  children,
}: {
  label: string
  /** A `count` above zero stands beside the name. One with an `icon` shows only that, at the right end. */
  tabs: readonly (Choice<Id> & { count?: number; icon?: IconName | undefined })[]
  open: Id
  onOpen: (id: Id) => void
  /** In sight while the page scrolls. */
  stays?: boolean
  children: ReactNode
}) {
  const id = useId()
  const list = useRef<HTMLDivElement>(null)
  const move = (event: KeyboardEvent) => {
    if (isShortcut(event)) return
    const at = tabs.findIndex((tab) => tab.id === open)
    const step = steps[event.key]
    const to =
      event.key === 'Home'
        ? 0
        : event.key === 'End'
          ? tabs.length - 1
          : step && (at + step + tabs.length) % tabs.length
    const tab = to === undefined ? undefined : tabs[to]
    if (!tab || to === undefined) return
    event.preventDefault()
    onOpen(tab.id)
    list.current?.querySelectorAll<HTMLElement>('[role=tab]')[to]?.focus()
  }
  return (
    <>
      <div
        ref={list}
        className={`z-chips z-chips--scroll z-tabs ${stays ? 'z-tabs--stay' : ''}`}
        role="tablist"
        aria-label={label}
        onKeyDown={move}
      >
        {tabs.map((tab) => (
          <button
            key={tab.id}
            id={`${id}-${tab.id}`}
            type="button"
            role="tab"
            aria-selected={tab.id === open}
            aria-controls={`${id}-view`}
            tabIndex={tab.id === open ? 0 : -1}
            {...(tab.icon && { className: 'z-tabs__icon', 'aria-label': tab.text, title: tab.text })}
            onClick={() => onOpen(tab.id)}
          >
            {tab.mark}
            {tab.icon ? <Icon name={tab.icon} /> : tab.text}
            {Boolean(tab.count) && (
              <>
                {' '}
                <span className="z-tag">{tab.count}</span>
              </>
            )}
          </button>
        ))}
      </div>
      <div id={`${id}-view`} className="z-group" role="tabpanel" aria-labelledby={`${id}-${open}`}>
        {children}
      </div>
    </>
  )
}
