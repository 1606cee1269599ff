import { useEffect, type RefObject } from 'react'

import { isShortcut } from './isShortcut.ts'

const DOWN = ['ArrowUp', 'ArrowDown'] as const
/** For rows that stand side by side. */
export const ALONG = ['ArrowLeft', 'ArrowRight'] as const

/**
 * For figures in great number: Tab stops once, at the row that was left last, and goes on to what follows them. The
 * arrow keys, Home and End lead from row to row. `rows` selects what is one row, with its buttons. Without it each
 * button stays a stop.
 */
export function useArrowRows(
  container: RefObject<HTMLElement | null>,
  rows: string | undefined,
  [back, on]: readonly [string, string] = DOWN,
): void {
  useEffect(() => {
    const list = container.current
    if (!list || !rows) return undefined
    let current: Element | undefined
    const all = () => [...list.querySelectorAll(rows)].filter((row) => buttonsOf(row).length > 0)
    const mark = () => {
      const shown = all()
      if (!current || !shown.includes(current))
        current = shown.find((row) => row.matches('[aria-pressed=true]')) ?? shown[0]
      for (const row of shown) for (const button of buttonsOf(row)) button.tabIndex = row === current ? 0 : -1
    }
    const enter = ({ target }: FocusEvent) => {
      const row = target instanceof Element ? target.closest(rows) : null
      if (!row || row === current) return
      current = row
      mark()
    }
    const press = (event: KeyboardEvent) => {
      if (isShortcut(event)) return
      const shown = all()
      const at = shown.findIndex((row) => row.contains(document.activeElement))
      const column = buttonsOf(shown[at]).findIndex((button) => button === document.activeElement)
      const to = { [back]: at - 1, [on]: at + 1, Home: 0, End: shown.length - 1 }[event.key]
      const next = to === undefined ? [] : buttonsOf(shown[to])
      // In a field of a row these keys move the caret.
      if (column === -1 || next.length === 0) return
      event.preventDefault()
      next[Math.min(column, next.length - 1)]?.focus()
    }
    mark()
    const watch = new MutationObserver(mark)
    watch.observe(list, { childList: true, subtree: true, attributeFilter: ['disabled'] })
    list.addEventListener('focusin', enter)
    list.addEventListener('keydown', press)
    return () => {
      watch.disconnect()
      list.removeEventListener('focusin', enter)
      list.removeEventListener('keydown', press)
      for (const button of all().flatMap(buttonsOf)) button.tabIndex = 0
    }
  }, [container, rows, back, on])
}

const buttonsOf = (row: Element | undefined): HTMLButtonElement[] =>
  (row instanceof HTMLButtonElement ? [row] : [...(row?.querySelectorAll('button') ?? [])]).filter(
    (button) => !button.disabled,
  )
