// Whatever covers the shell has one entry in the browser's history, however many screens followed one another: one step
// back leads to the shell. A step takes a moment, and much can be opened and closed meanwhile; so every change only says
// what is open now, and the history follows as soon as it stands still.

import { isRecord } from '#lib/isRecord.ts'

/** The part of the browser's window that is needed. */
export interface HistoryWindow {
  history: Pick<History, 'state' | 'pushState' | 'replaceState' | 'back'>
  addEventListener: (type: 'popstate', listener: () => void) => void
  removeEventListener: (type: 'popstate', listener: () => void) => void
}

export interface PanelHistory {
  /** Names what is open now, if anything. */
  follow: (open: string | undefined) => void
  stop: () => void
}

const TIMEOUT_MS = 1000

/** `mayClose` is asked when the person goes back; what is at work stays. `mark` keeps one kind of entry from another. */
export function keepPanelHistory(
  { mayClose, onBack, mark = 'zelvarPanel' }: { mayClose: () => boolean; onBack: () => void; mark?: string },
  page: HistoryWindow = window,
): PanelHistory {
  const entryOf = (state: unknown): unknown => (isRecord(state) ? state[mark] : undefined)
  let open: string | undefined
  let stepping: ReturnType<typeof setTimeout> | undefined

  const settle = () => {
    if (stepping !== undefined) return
    const entry = entryOf(page.history.state)
    if (open !== undefined && entry === undefined) page.history.pushState({ [mark]: open }, '')
    else if (open !== undefined && entry !== open) page.history.replaceState({ [mark]: open }, '')
    else if (open === undefined && entry !== undefined) {
      // A copied tab can have the entry without one before it: then there is no step to wait for.
      stepping = setTimeout(() => {
        page.history.replaceState(null, '')
        stepped()
      }, TIMEOUT_MS)
      page.history.back()
    }
  }
  const stepped = () => {
    clearTimeout(stepping)
    stepping = undefined
    settle()
  }
  const moved = () => {
    if (stepping !== undefined) stepped()
    else if (open !== undefined && entryOf(page.history.state) === undefined && mayClose()) onBack()
    else settle()
  }

  page.addEventListener('popstate', moved)
  return {
    follow: (now) => {
      open = now
      settle()
    },
    stop: () => {
      clearTimeout(stepping)
      page.removeEventListener('popstate', moved)
    },
  }
}
