/*
 * Plays whole payments through `ActionSheet` and `useFlow` the way a person would: fill in the
 * form, read the review, confirm, and see how it ended. `Send` is the sheet under test, and the
 * mocks `plan`, `action` and `checkStatus` stand for the work behind it. Each test bends one of
 * them and then looks at titles, buttons and calls. Time is faked, so waits and repeated checks
 * happen only when a test lets time pass.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { Unanswered } from '#app/i18n/Unanswered.ts'
import { isSheetBusy } from '#app/session/useBusyClose.ts'
import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { closeUpperSurface } from '#app/ui/useModalLock.ts'
import { UserError } from '#lib/UserError.ts'

import { ActionSheet } from './ActionSheet.tsx'
import { Declined, type Ending } from './flow.ts'
import { useFlow, type FlowWork } from './useFlow.ts'

type Work = FlowWork<{ sum: string }, string>

const closed = vi.fn<() => void>()
const plan = vi.fn<Work['plan']>()
const action = vi.fn<Work['act']>()
const checkStatus = vi.fn<NonNullable<Work['checkStatus']>>()
const hash = '0x9f31a0cbb9d0a1f7a2d3f1b6d6a1a1c0'

// These answers make a payment that succeeds. They are set before each test because `afterEach`
// resets the mocks, so a test states only what differs.
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => undefined) // where raw errors go
  plan.mockResolvedValue({ sum: '$50.00' })
  action.mockResolvedValue('0.8 s')
  checkStatus.mockResolvedValue(undefined)
})
afterEach(() => {
  // The sheet is taken down while the fake clock still runs, so its timers are cleared on the
  // clock that made them.
  cleanup()
  vi.useRealTimers()
  vi.resetAllMocks()
  vi.restoreAllMocks()
})

function Send({ goodForMs, warning }: { goodForMs?: number; warning?: string }) {
  const [to, setTo] = useState('')
  // Kept in state so that the deadline stays put. Read anew at each render, it would move on and
  // the plan would never run out.
  const [start] = useState(() => Date.now())
  const flow = useFlow<{ sum: string }, string>({
    plan,
    act: action,
    checkStatus,
    ...(goodForMs && { goodUntilMs: () => start + goodForMs }),
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={closed}
      form={{
        title: 'Who gets it?',
        button: 'Next',
        missing: to ? undefined : 'Name someone.',
        children: <TextField label="To" value={to} onChange={setTo} />,
      }}
      review={({ sum }) => ({
        title: `Send ${sum}`,
        ...(warning && {
          party: { label: 'To', name: 'Mira', address: hash, notes: [{ tone: 'wait', text: warning }] },
        }),
        facts: { Fee: '$0.01' },
        button: `Send ${sum}`,
        doing: 'Sending…',
        back: 'Change it',
      })}
      done={(time, { sum }) => ({ title: `Mira has ${sum}`, text: time })}
    />
  )
}

const title = () => screen.getByRole('heading').textContent
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })
/**
 * The async `act` also lets promises that are already settled run on, so the next screen is there
 * when this returns.
 */
const press = (name: string) => act(async () => void fireEvent.click(button(name)))
const write = (text: string) =>
  act(async () => void fireEvent.input(screen.getByLabelText('To'), { target: { value: text } }))
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

/**
 * Goes as far as pressing “Next”. Whether a review then stands there depends on what `plan`
 * answers.
 */
async function review() {
  render(<Send />)
  await write('mira')
  await press('Next')
}

test('where blocks are slow, it ends without a warning, and nobody has to wait', async () => {
  const later = vi.fn<() => Promise<undefined>>()
  const error = new Error('no block yet')
  // Unsure, but pending and on its way: this ends calmly instead of with the title “It may have
  // gone through”.
  action.mockResolvedValue({ is: 'unsure', hash, error, pending: true, onItsWay: true, checkStatus: later })
  await review()
  await confirmReview('Send $50.00')
  expect(title()).toBe('On its way')
  expect(document.body.textContent).not.toContain('Don’t')
  // A whole minute passes without a look at the status, although the ending brings its own
  // `checkStatus`.
  await pass(60_000)
  expect(later).not.toHaveBeenCalled()
  await press('Done')
  expect(closed).toHaveBeenCalledOnce()
})

test('form, review, work and a good end, with the keyboard at each new title', async () => {
  render(<Send />)
  expect(button('Next').disabled).toBe(true)
  expect(screen.getByText('Name someone.')).toBeTruthy()
  await write('mira')
  await press('Next')
  expect(title()).toBe('Send $50.00')
  // The focus has to follow the title, so that keyboard and screen reader users land on the new
  // page.
  expect(document.activeElement?.textContent).toBe('Send $50.00')
  await confirmReview('Send $50.00')
  expect(title()).toBe('Mira has $50.00')
  await press('Done')
  expect(closed).toHaveBeenCalledOnce()
})

test('a review takes no press until it has been in sight for a moment, also when it comes anew', async () => {
  action.mockRejectedValueOnce(new Error('The node said no.'))
  await review()
  // Presses at 0 and 500 ms do nothing; the one at 600 ms counts.
  await press('Send $50.00')
  await pass(500)
  await press('Send $50.00')
  expect(action).not.toHaveBeenCalled()
  await pass(100)
  await press('Send $50.00')
  let answer = (_plan: { sum: string }) => {}
  plan.mockReturnValue(new Promise((done) => (answer = done)))
  await press('Try again')
  // The two seconds pass while the plan is still awaited. They must not count for the new review,
  // so the press right after the answer is ignored and `action` stays at one call.
  await pass(2000)
  await act(async () => answer({ sum: '$50.00' }))
  await press('Send $50.00')
  expect(action).toHaveBeenCalledOnce()
})

test.each([
  ['Back', () => fireEvent.click(button('Back'))],
  ['Escape', () => fireEvent.keyDown(window, { key: 'Escape' })],
  ['the browser’s Back', closeUpperSurface],
])('%s on a review returns to the filled form', async (_way, goBack) => {
  await review()
  act(() => void goBack())
  expect(screen.getByLabelText<HTMLInputElement>('To').value).toBe('mira')
  expect(closed).not.toHaveBeenCalled()
})

test('while it works it can neither be closed nor started twice', async () => {
  let finish = (_result: string) => {}
  action.mockReturnValue(new Promise((done) => (finish = done)))
  await review()
  await pass(600)
  await act(async () => {
    // Both clicks hit the same button before React can render it as busy, so a disabled state
    // alone would not stop the second one.
    const send = button('Send $50.00')
    send.click()
    send.click()
  })
  expect(action).toHaveBeenCalledOnce()
  expect(isSheetBusy()).toBe(true)
  // Nothing in the head moves: the arrow only rests.
  expect([title(), button('Back').disabled]).toEqual(['Send $50.00', true])
  fireEvent.keyDown(window, { key: 'Escape' })
  await press('Sending…')
  expect(action).toHaveBeenCalledOnce()
  expect(closed).not.toHaveBeenCalled()
  // Once the work is over, Escape closes the sheet instead of being ignored.
  await act(async () => finish('late'))
  expect(isSheetBusy()).toBe(false)
  fireEvent.keyDown(window, { key: 'Escape' })
  expect(closed).toHaveBeenCalledOnce()
})

test('a warning that the payment itself makes untrue stays until the end', async () => {
  let finish = (_result: string) => {}
  action.mockReturnValue(new Promise((done) => (finish = done)))
  const { rerender } = render(<Send warning="You pay them for the first time." />)
  await write('mira')
  await press('Next')
  await confirmReview('Send $50.00')
  // The new warning comes in while the payment is still running. The review must go on showing
  // what the person agreed to.
  rerender(<Send warning="Paid before." />)
  expect(screen.getByText('You pay them for the first time.')).toBeTruthy()
  await act(async () => finish('0.8 s'))
})

test('the steps of a job stand at the button, below all that was read', async () => {
  action.mockImplementation((_plan, onProgress) => {
    onProgress({
      job: [
        { label: 'Allow it', state: 'running' },
        { label: 'Pay', state: 'waiting' },
      ],
    })
    // Never settles, so the sheet stays at work and the steps can be looked at.
    return new Promise(() => {})
  })
  await review()
  const before = document.querySelector('.z-flow__page')?.textContent ?? ''
  // Cuts after the fee, whose “$0.01” is five characters long. What was read up to there must stay
  // the same, with the first step right behind it.
  const read = before.slice(0, before.indexOf('$0.01') + 5)
  await confirmReview('Send $50.00')
  const now = document.querySelector('.z-flow__page')?.textContent ?? ''
  expect(read).toContain('Fee')
  expect(now.startsWith(`${read}Allow it`)).toBe(true)
  expect(now).toContain('Pay')
})

test('what may have landed is looked for, never repeated', async () => {
  action.mockImplementation(async (_plan, onProgress) => {
    // The hash is told before the failure, which gives `checkStatus` something to look for.
    onProgress({ hash })
    throw fated('unsure')
  })
  await review()
  await confirmReview('Send $50.00')
  expect(title()).toBe('It may have gone through')
  expect(screen.queryByRole('button', { name: 'Try again' })).toBeNull()
  expect(checkStatus).toHaveBeenCalledWith(hash, { sum: '$50.00' }, expect.anything())
  // A check that fails proves nothing either way: the title stays and the next check comes four
  // seconds later.
  checkStatus.mockRejectedValueOnce(new Error('offline'))
  await pass(4000)
  expect(title()).toBe('It may have gone through')
  checkStatus.mockResolvedValueOnce({ is: 'done', result: 'after all' })
  await pass(4000)
  expect(title()).toBe('Mira has $50.00')
  await pass(20_000)
  // One check at once, one that failed, one that found the payment. After that the checks stop,
  // even over 20 more seconds.
  expect(checkStatus).toHaveBeenCalledTimes(3)
})

const fated = (fate: string, more = {}) => Object.assign(new Error('The node said no.'), { fate, ...more })

// Each row gives the error, the hash told beforehand if any, and the ending expected. A hash alone
// doesn't decide: with the fate “unsent” it still counts as never sent. The last row has neither
// fate nor hash, only its message.
test.each<[string, Error, string | undefined, Ending<string>['is']]>([
  ['fails before there is a hash', new Error('The node said no.'), undefined, 'unsent'],
  ['surely never left, although there was a hash', fated('unsent'), hash, 'unsent'],
  ['is in a block without effect', fated('reverted', { hash }), hash, 'reverted'],
  ['got no answer', fated('unsure', { hash }), undefined, 'unsure'],
  ['says itself that it may still land', new Error('Sent. It may still land.'), undefined, 'unsure'],
])('a payment that %s', async (_how, error, told, ending) => {
  action.mockImplementation(async (_plan, onProgress) => {
    if (told) onProgress({ hash: told })
    throw error
  })
  await review()
  await confirmReview('Send $50.00')
  const titles = {
    unsent: 'Nothing was sent',
    reverted: 'It didn’t go through',
    unsure: 'It may have gone through',
  }
  expect(title()).toBe(titles[ending as keyof typeof titles])
  // “Try again” is offered for each ending but “unsure”, where a second try could pay twice.
  expect(screen.queryByRole('button', { name: 'Try again' }) !== null).toBe(ending !== 'unsure')
})

test.each([
  ['earlier-landed', 'Your earlier payment arrived.'],
  ['earlier-open', 'Your last transaction may still go through.'],
])('what is said of an earlier payment (%s) isn’t said of this one', async (code, why) => {
  // The code marks the error as being about an earlier payment, so the title says that nothing new
  // was sent.
  action.mockRejectedValueOnce(new UserError(why, { code }))
  await review()
  await confirmReview('Send $50.00')
  expect(title()).toBe('Nothing new was sent')
  expect(screen.queryByRole('button', { name: 'Try again' })).not.toBeNull()
})

test('“Try again” asks for a fresh plan before anything is sent', async () => {
  action.mockRejectedValueOnce(new Error('The node said no.'))
  await review()
  await confirmReview('Send $50.00')
  // The second plan differs from the first, so the title shows whether the old one was used again.
  plan.mockResolvedValue({ sum: '$49.00' })
  await press('Try again')
  expect(title()).toBe('Send $49.00')
  expect(action).toHaveBeenCalledOnce()
})

test('a “no” stands where the person can do something about it', async () => {
  // `Declined` is returned, not thrown. From `plan` it leads back to the form, where the sum can
  // be changed.
  plan.mockResolvedValueOnce(new Declined('You’re 3 MON short.'))
  await review()
  expect(title()).toBe('Who gets it?')
  expect(screen.getByRole('alert').textContent).toBe('You’re 3 MON short.')
  await press('Next')
  // The error a browser gives when a passkey prompt is dismissed. The review stays open with a
  // message, and no failed ending is shown.
  action.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
  await confirmReview('Send $50.00')
  expect(title()).toBe('Send $50.00')
  expect(screen.getByRole('alert').textContent).toBeTruthy()
})

test('why it failed is brought into sight: a long review begins at its top again', async () => {
  const shown: string[] = []
  // A plain function, because `this` has to be the element that is scrolled to.
  Element.prototype.scrollIntoView = function (this: Element) {
    shown.push(this.textContent)
  }
  action.mockResolvedValue(new Declined('The passkey was refused.'))
  await review()
  await confirmReview('Send $50.00')
  expect(shown).toEqual(['The passkey was refused.'])
})

test('whoever changes the form takes the question back', async () => {
  let answer = (_plan: { sum: string }) => {}
  plan.mockReturnValue(new Promise((done) => (answer = done)))
  await review()
  expect(button('Next').getAttribute('aria-busy')).toBe('true')
  await write('mirabel')
  // Typing alone ends the wait: the button is free again before the first plan has answered.
  expect(button('Next').getAttribute('aria-busy')).toBeNull()
  plan.mockReturnValue(new Promise(() => {}))
  await press('Next')
  await act(async () => answer({ sum: '$50.00' })) // the late answer to the first question
  expect(title()).toBe('Who gets it?')
  // The first argument of `plan` is an abort signal, and that of the outdated question has been
  // set off.
  expect(plan.mock.calls[0]?.[0].aborted).toBe(true)
})

test('a plan that takes long is the network’s fault only where nobody says what it waits for', async () => {
  plan.mockReturnValueOnce(new Promise(() => {}))
  await review()
  await pass(30_000)
  expect(document.body.textContent).toContain('slow to answer')
  await write('mirabel')
  // `Unanswered` brings its own words for the wait, and its second promise never settles. After
  // the same 30 seconds those words stand there instead of the remark about a slow network.
  plan.mockRejectedValueOnce(new Unanswered('It ends in a minute.', () => new Promise(() => {})))
  await press('Next')
  await pass(30_000)
  expect(document.body.textContent).toContain('It ends in a minute.')
  expect(document.body.textContent).not.toContain('slow to answer')
})

test('a plan that ran out is asked for anew, not confirmed', async () => {
  render(<Send goodForMs={30_000} />)
  await write('mira')
  await press('Next')
  // Of the 30 seconds 20 are left, which the pattern for the timer allows. The next 20 use them
  // up.
  await pass(10_000)
  expect(screen.getByRole('timer').textContent).toMatch(/holds for 2\d s/)
  await pass(20_000)
  await confirmReview('Get a new quote')
  // The button now fetches a second plan, and the outdated one never reaches `action`.
  expect(action).not.toHaveBeenCalled()
  expect(plan).toHaveBeenCalledTimes(2)
})
