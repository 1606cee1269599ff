import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { avatarColors } from './avatarColors.ts'
import { Conversation } from './Conversation.tsx'
import { MessageComposer } from './MessageComposer.tsx'
import { PostCard } from './PostCard.tsx'

test.each([
  ['0', 53, 156],
  ['f', 165, 280],
  ['F', 165, 280],
])('the address of forty %s has the hues %i and %i', (digit, first, second) => {
  expect(avatarColors(`0x${digit.repeat(40)}`)).toEqual([`hsl(${first} 70% 55%)`, `hsl(${second} 65% 40%)`])
})

const composer = { label: 'Message', send: 'Send', value: ' hi ', onChange: () => undefined, earlier: [] }

test.each([
  ['sends the trimmed text', {}, {}, [['hi']]],
  ['with Shift sends nothing', {}, { shiftKey: true }, []],
  ['that confirms a Japanese word sends nothing', {}, { isComposing: true }, []],
  ['that confirms one in Safari sends nothing', {}, { keyCode: 229 }, []],
  ['sends no blanks', { value: ' \n' }, {}, []],
  ['waits for a send that runs', { busy: true }, {}, []],
])('Enter %s', (_name, state, key, sent) => {
  const onSend = vi.fn<(text: string) => void>()
  render(<MessageComposer {...composer} {...state} onSend={onSend} />)
  fireEvent.keyDown(screen.getByRole('textbox'), { key: 'Enter', ...key })
  expect(onSend.mock.calls).toEqual(sent)
})

test('the second half of a double tap does not stop the answer that the first began', () => {
  const onStop = vi.fn<() => void>()
  render(<MessageComposer {...composer} onSend={() => undefined} stop={{ label: 'Stop', onStop }} />)
  fireEvent.click(screen.getByRole('button', { name: 'Stop' }), { detail: 2 })
  fireEvent.click(screen.getByRole('button', { name: 'Stop' }), { detail: 1 })
  expect(onStop).toHaveBeenCalledOnce()
})

test('a conversation draws the newest messages of a late history, and announces no old ones', () => {
  const { rerender, container } = render(null)
  const show = (length: number) =>
    rerender(
      <Conversation label="Talk" messages={Array.from({ length }, (_, at) => at + 1)}>
        {(number) => <p key={number}>{number}</p>}
      </Conversation>,
    )
  const span = (place: Element) =>
    [...place.querySelectorAll('p')]
      .map((one) => one.textContent)
      .filter((_, at, all) => at === 0 || at === all.length - 1)
  show(1)
  show(5000)
  show(5001)
  fireEvent.click(screen.getByText('Earlier messages'))
  expect([span(container), span(screen.getByRole('log'))]).toEqual([
    ['4901', '5001'],
    ['4951', '5001'],
  ])
  show(3)
  expect(span(container)).toEqual(['1', '3'])
})

test('a press on the words of a post opens it, one on a button among them does not', () => {
  const onOpen = vi.fn<() => void>()
  render(
    <PostCard
      avatar={null}
      author="Noor"
      byline="2h"
      onOpen={onOpen}
      body={
        <p>
          Paid in <button type="button">$USDC</button>
        </p>
      }
    />,
  )
  fireEvent.click(screen.getByText('$USDC'))
  fireEvent.click(screen.getByText('Paid in'))
  expect(onOpen).toHaveBeenCalledOnce()
})
