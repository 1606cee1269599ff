import { expect, test } from 'vitest'

import { withoutSentence } from './withoutSentence.ts'

test.each([
  ['Nothing was sent', 'The price moved 2.5%. Nothing was sent.', 'The price moved 2.5%.'],
  ['Nothing was sent', 'Nothing was sent. Your 5 MON is where it was.', 'Your 5 MON is where it was.'],
  ['Nothing was sent', 'Nothing was sent.', ''],
  ['没有转出', '价格变动太大。没有转出。', '价格变动太大。'],
  [
    '보내지 않았어요',
    '가격이 바뀌어서 아무것도 보내지 않았어요.',
    '가격이 바뀌어서 아무것도 보내지 않았어요.',
  ],
])('under the title “%s”, “%s” reads “%s”', (title, text, left) => {
  expect(withoutSentence(text, title)).toBe(left)
})
