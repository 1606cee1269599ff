// Whatever covers the shell has one entry in the browser's history, however many screens followed one another. A step
// takes a moment, and much can open and close meanwhile: every change only says what is open now, and the history
// follows once it stands still.

import { isRecord } from '#lib/isRecord.ts'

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

/** What several keepers of one page share: a step that one of them makes is not the person's for the others. */
interface Steps {
  readonly keepers: Set<() => void>
  /** Called once the step under way is over. */
  readonly waiting: Set<() => void>
  underway?: ReturnType<typeof setTimeout> | undefined
  readonly moved: () => void
}
const stepsOf = new WeakMap<HistoryWindow, Steps>()

/** `mayClose` is asked when the person goes back; what is at work stays. `mark` keeps one kind of entry from another. */
export function keepPanelHistory(
  { mayClose, onBack, mark = 'zelvarPanel' }: { mayClose: () => boolean; onBack: () => void; mark?: string },
  page: HistoryWindow = window,
): PanelHistory {
  const entryOf = (state: unknown): unknown => (isRecord(state) ? state[mark] : undefined)
  const steps = stepsOf.get(page) ?? newSteps()
  stepsOf.set(page, steps)
  let open: string | undefined

  const settle = () => {
    if (steps.underway !== undefined) {
      steps.waiting.add(settle)
      return
    }
    const entry = entryOf(page.history.state)
    if (open !== undefined && entry === undefined) page.history.pushState({ [mark]: open }, '')
    else if (open !== undefined && entry !== open) page.history.replaceState({ [mark]: open }, '')
    else if (open === undefined && entry !== undefined) {
      steps.waiting.add(settle)
      // A copied tab can have the entry without one before it: then there is no step to wait for.
      steps.underway = setTimeout(() => {
        page.history.replaceState(null, '')
        steps.moved()
      }, TIMEOUT_MS)
      page.history.back()
    }
  }
  const stepped = () => {
    if (open !== undefined && entryOf(page.history.state) === undefined && mayClose()) onBack()
    else settle()
  }

  if (steps.keepers.size === 0) page.addEventListener('popstate', steps.moved)
  steps.keepers.add(stepped)
  return {
    follow: (now) => {
      open = now
      settle()
    },
    stop: () => {
      steps.keepers.delete(stepped)
      steps.waiting.delete(settle)
      if (steps.keepers.size > 0) return
      clearTimeout(steps.underway)
      steps.underway = undefined
      page.removeEventListener('popstate', steps.moved)
    },
  }
}

function newSteps(): Steps {
  const steps: Steps = {
    keepers: new Set(),
    waiting: new Set(),
    moved: () => {
      const isOurs = steps.underway !== undefined
      clearTimeout(steps.underway)
      steps.underway = undefined
      const concerned = [...(isOurs ? steps.waiting : steps.keepers)]
      steps.waiting.clear()
      for (const act of concerned) act()
    },
  }
  return steps
}
