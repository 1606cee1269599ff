/*
 * Checks the initials for names in several scripts; a closing number counts only after a space or
 * a CJK character, so "mira42" gives MI.
 */
import { render } from '@testing-library/react'
import { expect, test } from 'vitest'

import { Face } from './Face.tsx'

test.each([
  ['Account 1', '1'],
  ['账户 12', '12'],
  ['アカウント2', '2'],
  ['계정 3', '3'],
  ['Mira', 'MI'],
  ['mira42', 'MI'],
  ['Mara’s wallet', 'MW'],
  ['佐藤 美咲', '佐'],
])('the face of %s says %s', (name, letters) => {
  expect(render(<Face name={name} />).container.textContent).toBe(letters)
})
