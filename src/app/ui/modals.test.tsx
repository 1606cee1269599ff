/*
 * Renders panels and sheets and checks where the focus goes, what closes on Escape, on a press
 * beside a surface or on a step back, and which clicks count. Several tests share Page, whose
 * panel opens a sheet, and use `open` and `press` to act on it as a person would. Cleanup after
 * each test unmounts what is still open, so that no surface reaches into the next one.
 */
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'

import { BottomSheet } from './BottomSheet.tsx'
import { NumberField } from './NumberField.tsx'
import { Panel } from './Panel.tsx'
import { closePressedSurface, closeUpperSurface, useModalLock } from './useModalLock.ts'

afterEach(cleanup)

const focused = () => document.activeElement?.textContent
/**
 * Keys go to whatever has the focus now, so each press also depends on where the one before it has
 * led.
 */
const press = (key: string, shiftKey = false) =>
  fireEvent.keyDown(document.activeElement ?? document.body, { key, shiftKey })

function Page() {
  const [panel, setPanel] = useState(false)
  const [sheet, setSheet] = useState(false)
  return (
    <>
      <button onClick={() => setPanel(true)}>open panel</button>
      {panel && (
        <Panel label="panel" onClose={() => setPanel(false)}>
          <button onClick={() => setSheet(true)}>open sheet</button>
          <button>last of panel</button>
          {sheet && (
            <BottomSheet label="sheet" onClose={() => setSheet(false)}>
              <button>first of sheet</button>
              <button disabled>resting</button>
            </BottomSheet>
          )}
        </Panel>
      )}
    </>
  )
}

/**
 * A fired click moves no focus, unlike a real one. The button is focused first, so that there is a
 * place to come back to.
 */
function open(name: string) {
  const button = screen.getByText(name)
  button.focus()
  fireEvent.click(button)
}

test('the keyboard stays in the topmost surface and goes back to where it came from', () => {
  render(<Page />)
  open('open panel')
  expect(focused()).toBe('open sheet')
  // Backwards from the first button goes round to the last one, and not out to the page.
  press('Tab', true)
  expect(focused()).toBe('last of panel')
  press('Tab')
  expect(focused()).toBe('open sheet')

  open('open sheet')
  expect(focused()).toBe('first of sheet')
  // The sheet's own Dismiss comes before its first button, and the disabled one is passed over in
  // both directions.
  press('Tab', true)
  expect(focused()).toBe('Dismiss')
  press('Tab')
  expect(focused()).toBe('first of sheet')

  press('Escape')
  expect(screen.queryByRole('dialog', { name: 'sheet' })).toBeNull()
  expect(focused()).toBe('open sheet')
  press('Escape')
  expect(screen.queryByRole('dialog')).toBeNull()
  expect(focused()).toBe('open panel')
})

test('the keyboard finds its way back past a surface that has gone meanwhile', () => {
  function Loading() {
    const [shown, setShown] = useState<string>()
    // Each press goes one step on: loading, loaded, then undefined, which takes the panel away.
    // The step is also the key, so the second panel is a new one and not the first with another
    // label.
    const next = { loading: 'loaded', loaded: undefined }
    return (
      <>
        <button onClick={() => setShown('loading')}>open panel</button>
        {shown && (
          <Panel key={shown} label={shown}>
            <button onClick={() => setShown(next[shown as keyof typeof next])}>{shown}</button>
          </Panel>
        )}
      </>
    )
  }
  render(<Loading />)
  open('open panel')
  fireEvent.click(screen.getByText('loading'))
  expect(focused()).toBe('loaded')
  fireEvent.click(screen.getByText('loaded'))
  // The button that had the focus before the second panel went away with the first, so the place
  // before that one counts.
  expect(focused()).toBe('open panel')
})

test('the keyboard goes on at the page after a panel that nothing on it had opened', () => {
  const screens = (panel: boolean) => (
    <>
      <main>page</main>
      {panel && (
        <Panel label="panel">
          <button>first</button>
        </Panel>
      )}
    </>
  )
  // The panel is there from the first render, so no button has been pressed that the focus could
  // go back to.
  const { rerender } = render(screens(true))
  expect(focused()).toBe('first')
  rerender(screens(false))
  expect(focused()).toBe('page')
})

test('the keyboard goes on where a step has changed, and in a sheet that came empty', async () => {
  function Steps() {
    const [step, setStep] = useState(0)
    return (
      <BottomSheet label="sheet" onClose={() => setStep(1)}>
        <div data-testid="steps">
          {step > 0 && (
            <button key={step} onClick={() => setStep(step + 1)}>
              step {step}
            </button>
          )}
        </div>
      </BottomSheet>
    )
  }
  render(<Steps />)
  expect(document.activeElement).toBe(screen.getByRole('dialog'))
  // Closing doesn't close here: onClose brings the first step into the empty sheet.
  press('Escape')
  await waitFor(() => expect(focused()).toBe('step 1'))
  // The key changes with the step, so React takes the pressed button away instead of changing its
  // text. The div around it is what remains.
  fireEvent.click(screen.getByText('step 1'))
  await waitFor(() => expect(document.activeElement).toBe(screen.getByTestId('steps')))
  press('Tab', true) // nothing of the sheet stands before this place, but the page does
  expect(focused()).toBe('Dismiss')
})

test('a panel inside a panel keeps its own keyboard', () => {
  render(
    <Panel label="outer">
      <Panel label="inner">
        <button>first</button>
        <button>last</button>
      </Panel>
      <button>behind</button>
    </Panel>,
  )
  screen.getByText('last').focus()
  // From the last button of the inner panel, Tab goes round to its first, and not on to `behind`,
  // which belongs to the outer one.
  press('Tab')
  expect(focused()).toBe('first')
  press('Tab', true)
  expect(focused()).toBe('last')
})

test('the page behind rests until the last surface is gone', () => {
  // A value of its own shows that the page gets back what it had, and not just an empty style.
  document.body.style.overflow = 'scroll'
  render(<Page />)
  open('open panel')
  open('open sheet')
  // This closes only the sheet. The panel is still open, so the page has to stay hidden.
  press('Escape')
  expect(document.body.style.overflow).toBe('hidden')
  press('Escape')
  expect(document.body.style.overflow).toBe('scroll')
  // Cleanup takes away what was rendered, but not a style on the body, which would stay for the
  // next test.
  document.body.style.overflow = ''
})

test('a press beside a sheet closes it at once, one on it does not', () => {
  render(<Page />)
  open('open panel')
  open('open sheet')
  const sheet = screen.getByRole('dialog', { name: 'sheet' })
  fireEvent.pointerDown(screen.getByText('first of sheet'))
  expect(sheet.isConnected).toBe(true)
  // The sheet's parent stands for the place beside it. Nothing is awaited before the check, so the
  // sheet has to be gone at once.
  fireEvent.pointerDown(sheet.parentElement as HTMLElement)
  expect(sheet.isConnected).toBe(false)
})

test('the second half of a double tap closes nothing, however late a busy page hears of it', () => {
  const close = vi.fn<() => void>()
  renderHook(() => useModalLock(close))
  const opened = performance.now()
  const pressBeside = (after: number) => closePressedSurface({ isTrusted: true, timeStamp: opened + after })
  // The clock stands at 900 ms after the opening for both presses. The one stamped 150 ms is
  // ignored although it is heard late, and the one stamped 800 ms closes: the time of the press
  // counts, not that of its handling.
  const now = vi.spyOn(performance, 'now').mockReturnValue(opened + 900)
  pressBeside(150)
  expect(close).not.toHaveBeenCalled()
  pressBeside(800)
  expect(close).toHaveBeenCalledOnce()
  now.mockRestore()
})

test('a double click presses nothing on a surface that its first half has opened or uncovered', () => {
  render(<Page />)
  // `detail` is the browser's count of clicks in quick succession: 1 starts a new row, and 2 or
  // more goes on with it.
  const click = (name: string, detail: number) => fireEvent.click(screen.getByText(name), { detail })
  const shown = () => screen.queryAllByRole('dialog').map((surface) => surface.getAttribute('aria-label'))
  click('open panel', 1)
  // The panel came with click 1, so clicks 2 and 3 of the same row don't press its button. Only
  // the next click with 1 opens the sheet.
  click('open sheet', 2)
  click('open sheet', 3)
  expect(shown()).toEqual(['panel'])
  click('open sheet', 1)
  click('Dismiss', 2)
  expect(shown()).toEqual(['panel', 'sheet'])
  click('Dismiss', 1)
  // Dismiss has just uncovered the panel, so the second half of that double click must not open
  // the sheet again.
  click('open sheet', 2)
  expect(shown()).toEqual(['panel'])
})

test('quick clicks on one surface all count', () => {
  const pressed = vi.fn<() => void>()
  render(
    <BottomSheet onClose={() => undefined}>
      <button onClick={pressed}>+</button>
    </BottomSheet>,
  )
  // The sheet was there before the row began, so clicks 2 to 4 count like the first.
  for (const detail of [1, 2, 3, 4]) fireEvent.click(screen.getByText('+'), { detail })
  expect(pressed).toHaveBeenCalledTimes(4)
})

test('a step back leaves the sheet, and not yet the panel under it', () => {
  render(<Page />)
  open('open panel')
  open('open sheet')
  const goBack = () => {
    let closed = false
    // `act` lets React finish the update before the test looks at the screen.
    act(() => void (closed = closeUpperSurface()))
    return closed
  }
  expect(goBack()).toBe(true)
  expect(screen.queryByRole('dialog', { name: 'sheet' })).toBeNull()
  expect(goBack()).toBe(false)
  // getByRole throws when it finds nothing, so this line checks that the panel is still there.
  screen.getByRole('dialog', { name: 'panel' })
})

test.each([
  ['panel', Panel, '.z-beside-panel'],
  ['sheet', BottomSheet, '.modal-scrim'],
] as const)(
  'a press beside a %s closes it, but not over something that was written',
  (_, Surface, beside) => {
    render(<Written surface={Surface} />)
    const pressBeside = () => fireEvent.pointerDown(document.querySelector(beside) as Element)
    const field = () => screen.getByRole('textbox', { name: 'size' })
    fireEvent.change(field(), { target: { value: '12.5' } })
    pressBeside()
    expect(screen.queryByRole('dialog')).not.toBeNull()
    // A review has no field any more.
    fireEvent.click(screen.getByText('review'))
    // The lock of Review lies on top now, so this press calls onBack. The form returns with its
    // 12.5 and isn't closed.
    pressBeside()
    expect(field()).toHaveProperty('value', '12.5')
    // What the app proposes is left with it.
    fireEvent.change(field(), { target: { value: '' } })
    // With the size empty, only the price of 0.04 is left, and that is marked as proposed. It
    // doesn't hold the form open.
    pressBeside()
    expect(screen.queryByRole('dialog')).toBeNull()
  },
)

/**
 * The text is kept here and not in the field, so it outlasts a review, during which the field is
 * gone.
 */
function Written({ surface: Surface }: { surface: typeof Panel | typeof BottomSheet }) {
  const [open, setOpen] = useState(true)
  const [text, setText] = useState('')
  const [reviews, setReviews] = useState(false)
  if (!open) return null
  return (
    <Surface label="form" onClose={() => setOpen(false)}>
      {reviews ? (
        <Review onBack={() => setReviews(false)} />
      ) : (
        <>
          <input
            aria-label="size"
            value={text}
            onChange={({ currentTarget }) => setText(currentTarget.value)}
          />
          <NumberField label="price" value="0.04" proposed={text === ''} onChange={() => undefined} />
        </>
      )}
      <button onClick={() => setReviews(true)}>review</button>
    </Surface>
  )
}

function Review({ onBack }: { onBack: () => void }) {
  useModalLock(onBack)
  return null
}
