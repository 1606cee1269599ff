import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { keepPanelHistory, type HistoryWindow } from './panelHistory.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A browser's history: what is changed is changed at once, a step takes a moment. */
function tab(entries: unknown[] = [null]) {
  let at = entries.length - 1
  let listener: (() => void) | undefined
  const walk = (by: number): void => {
    setTimeout(() => {
      if (at + by < 0) entries.unshift('the page before')
      if (entries[at + by] === undefined) return
      at += by
      listener?.()
    }, 5)
  }
  const page: HistoryWindow = {
    history: {
      get state() {
        return entries[at]
      },
      pushState: (state: unknown) => {
        entries.splice(++at, Infinity, state)
      },
      replaceState: (state: unknown) => {
        entries[at] = state
      },
      back: () => walk(-1),
    },
    addEventListener: (_, added) => (listener = added),
    removeEventListener: () => (listener = undefined),
  }
  return {
    page,
    back: () => walk(-1),
    forward: () => walk(1),
    path: () => entries.slice(0, at + 1),
  }
}

function shell(browser = tab()) {
  const state = { open: undefined as string | undefined, busy: false }
  const show = (open: string | undefined) => {
    state.open = open
    history.follow(open)
  }
  const history = keepPanelHistory(
    { mayClose: () => !state.busy, onBack: () => show(undefined) },
    browser.page,
  )
  history.follow(undefined)
  return { ...browser, state, show }
}

test('going back closes what is open, unless it is at work', () => {
  const { show, back, path, state } = shell()
  show('send')
  state.busy = true
  back()
  vi.runAllTimers()
  expect([state.open, path()]).toEqual(['send', [null, { zelvarPanel: 'send' }]])
  state.busy = false
  back()
  vi.runAllTimers()
  expect([state.open, path()]).toEqual([undefined, [null]])
})

test('an entry that an earlier visit left is dropped, also where nothing stands before it', () => {
  const left = { zelvarPanel: 'send' }
  const { path } = shell(tab([null, left]))
  vi.runAllTimers()
  expect(path()).toEqual([null])
  const alone = tab([left])
  alone.page.history.back = () => undefined
  shell(alone)
  vi.runAllTimers()
  expect(alone.path()).toEqual([null])
})

test('a page that opens as a sheet closes stays: the sheet’s own step back is not the person’s', () => {
  const { show, page, path, back } = shell()
  const left = vi.fn<() => void>()
  const thread = keepPanelHistory({ mark: 'zelvarPage', mayClose: () => true, onBack: left }, page)
  show('sheet')
  show(undefined)
  thread.follow('open')
  vi.runAllTimers()
  expect(left).not.toHaveBeenCalled()
  expect(path()).toEqual([null, { zelvarPage: 'open' }])
  back()
  vi.runAllTimers()
  expect(left).toHaveBeenCalledOnce()
})

test('whatever is opened, closed and stepped through, and however fast, one entry stands for what is open', () => {
  for (let seed = 1; seed <= 300; seed++) {
    let chance = seed
    const pick = <T>(items: readonly T[]): T => {
      chance = (chance * 48_271) % 2_147_483_647
      return items[chance % items.length] as T
    }
    const { show, back, forward, path, state } = shell()
    // Who is on the shell would leave the page.
    const goBack = () => {
      vi.runAllTimers()
      if (state.open !== undefined) back()
      vi.runAllTimers()
    }
    const moves: [name: string, act: () => unknown][] = [
      ['open send', () => show('send')],
      ['open receive', () => show('receive')],
      ['close', () => show(undefined)],
      ['forward', forward],
      ['wait', () => vi.runAllTimers()],
      ['wait a little', () => vi.advanceTimersByTime(2)],
      ['back', goBack],
    ]
    const done: string[] = []
    for (let step = 0; step < 12; step++) {
      const [name, act] = pick(moves)
      done.push(name)
      act()
    }
    vi.runAllTimers()
    expect(path(), `seed ${seed}: ${done.join(', ')}`).toEqual(
      state.open === undefined ? [null] : [null, { zelvarPanel: state.open }],
    )
  }
})
