/*
 * Tests two rows that show secrets: one reveals its value only while it is held, the other shows a
 * one-time code in groups. The checks read the markup and the accessible names, since a secret
 * could stay behind in either.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import { HoldToShow } from './HoldToShow.tsx'
import { OneTimeCode } from './OneTimeCode.tsx'

const finger = (button: Element) => fireEvent.pointerDown(button)
const space = (button: Element) => fireEvent.keyDown(button, { key: ' ' })

// Each row pairs a way of holding with a way of letting go. The first release happens on the body,
// so the button itself never receives that event.
test.each([
  ['the pointer is released anywhere', finger, () => fireEvent.pointerUp(document.body)],
  ['the pointer leaves', finger, fireEvent.pointerLeave],
  ['the pointer is cancelled', finger, fireEvent.pointerCancel],
  ['the window loses the focus', finger, () => fireEvent.blur(window)],
  ['the key is released', space, (button: Element) => fireEvent.keyUp(button, { key: ' ' })],
  ['the button loses the focus', space, fireEvent.blur],
])('a held secret leaves the page when %s', (_name, hold, release) => {
  const { container } = render(<HoldToShow label="PIN" value="73021" />)
  const button = screen.getByRole('button', { name: 'Hold to show PIN' })
  hold(button)
  expect(container.innerHTML).toContain('73021')
  release(button)
  // A key that is still down goes on sending repeated events; they must not show the secret again
  // after a release.
  fireEvent.keyDown(button, { key: ' ', repeat: true })
  // `innerHTML` includes attributes, so the value has to be gone from them too, not just from the
  // visible text.
  expect(container.innerHTML).not.toContain('73021')
  // `getByText` throws when nothing matches, which makes it the check. Eight dots stand for five
  // digits, so they don't give away the length.
  screen.getByText('••••••••')
})

// The code is a string because a number would lose its leading zero. The spaces in the accessible
// name keep the digits apart, while the copied text has none.
test('a code of seven digits shows as four and three, is read digit by digit and copied whole', () => {
  const copied: string[] = []
  render(
    <OneTimeCode
      code="0482913"
      secondsLeft={19}
      periodSeconds={30}
      copy={async (code) => copied.push(code) < 0}
    />,
  )
  expect(screen.getByRole('img', { name: 'One-time code 0 4 8 2 9 1 3' }).textContent).toBe('0482 913')
  fireEvent.click(screen.getByRole('button', { name: 'Copy one-time code' }))
  expect(copied).toEqual(['0482913'])
})

// Translation swaps text nodes for `font` elements. React would go on writing to the removed node,
// and the page would keep the old code.
test('a page that the browser translates goes on showing the present code', () => {
  const row = (code: string) => <OneTimeCode code={code} secondsLeft={19} periodSeconds={30} />
  const { container, rerender } = render(row('482913'))
  // Each text is replaced by one of the browser's own.
  for (const element of container.querySelectorAll('*'))
    for (const text of element.closest('[translate=no]') ? [] : element.childNodes)
      if (text instanceof Text)
        text.replaceWith(Object.assign(document.createElement('font'), { textContent: text.data }))
  rerender(row('736150'))
  expect(screen.getByRole('img').textContent).toBe('736 150')
})
