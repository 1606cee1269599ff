import './kit/menu.css'

import {
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
} from 'react'

import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'

export interface MenuItem {
  icon: IconName
  text: string
  onChoose: () => void
  /** Red: it blocks, reports or removes. */
  destructive?: boolean
}

/** What else can be done with a thing, behind three dots. An item that is `false` is left out. */
export function OverflowMenu({
  label,
  items,
  note,
  onOpen,
}: {
  label: string
  items: readonly (MenuItem | false | undefined)[]
  /** Stands under the items: a figure that only some want to know. */
  note?: ReactNode
  /** The time to find out what `note` says. */
  onOpen?: () => void
}) {
  const button = useRef<HTMLButtonElement>(null)
  const [open, setOpen] = useState(false)
  return (
    <>
      <button
        ref={button}
        className="z-round z-menu-button"
        type="button"
        aria-label={label}
        title={label}
        aria-haspopup="menu"
        aria-expanded={open}
        onClick={() => {
          if (!open) onOpen?.()
          setOpen(!open)
        }}
      >
        <Icon name="more" small />
      </button>
      {open && (
        <Menu
          label={label}
          items={items.filter((item) => typeof item === 'object')}
          note={note}
          button={button}
          setOpen={setOpen}
        />
      )}
    </>
  )
}

function Menu({
  label,
  items,
  note,
  button,
  setOpen,
}: {
  label: string
  items: readonly MenuItem[]
  note: ReactNode
  button: RefObject<HTMLElement | null>
  setOpen: (open: boolean) => void
}) {
  const menu = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    if (!menu.current || !button.current) return
    // As a popover it escapes every clipping pane, and stays inside its dialog for screen readers.
    menu.current.showPopover?.()
    hang(menu.current, button.current.getBoundingClientRect())
    menu.current.querySelector('button')?.focus({ preventScroll: true })
  }, [button])
  useEffect(() => {
    const end = new AbortController()
    const away = ({ target }: Event) => {
      const inside = target instanceof Node && [menu, button].some(({ current }) => current?.contains(target))
      if (!inside) setOpen(false)
    }
    // Not `scroll`: a feed that grows by itself would close the menu under the finger.
    for (const type of ['pointerdown', 'wheel', 'resize'])
      window.addEventListener(type, away, { capture: true, passive: true, signal: end.signal })
    return () => end.abort()
  }, [button, setOpen])
  const close = () => {
    button.current?.focus({ preventScroll: true })
    setOpen(false)
  }
  const press = (event: KeyboardEvent) => {
    const buttons = [...event.currentTarget.querySelectorAll('button')]
    const at = buttons.findIndex((one) => one === document.activeElement)
    const to = { ArrowDown: (at + 1) % buttons.length, ArrowUp: at - 1, Home: 0, End: -1 }[event.key]
    if (to !== undefined) buttons.at(to)?.focus()
    else if (event.key === 'Escape' || event.key === 'Tab') close()
    else return
    event.preventDefault() // also keeps Escape from closing the panel underneath
  }
  return (
    <div ref={menu} className="z-menu" popover="manual" role="menu" aria-label={label} onKeyDown={press}>
      {items.map(({ icon, text, onChoose, destructive }) => (
        <button
          key={text}
          type="button"
          role="menuitem"
          tabIndex={-1}
          data-tone={destructive ? 'bad' : undefined}
          onClick={() => {
            close()
            onChoose()
          }}
        >
          <Icon name={icon} />
          {text}
        </button>
      ))}
      {note && (
        <p className="z-note" role="presentation">
          {note}
        </p>
      )}
    </div>
  )
}

const EDGE_PX = 8

/** Under its button, or above it where there is no room, and always inside the window. */
function hang(menu: HTMLElement, button: DOMRect): void {
  const { offsetWidth: width, offsetHeight: height } = menu
  const fitsBelow = button.bottom + height + EDGE_PX <= innerHeight
  menu.style.top = `${Math.max(EDGE_PX, fitsBelow ? button.bottom : button.top - height)}px`
  menu.style.left = `${Math.max(EDGE_PX, button.right - width)}px`
}
