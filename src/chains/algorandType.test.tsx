import { expect, test } from 'vitest'

import {
  ALGORAND_TYPE_STORAGE_KEY as KEY,
  algorandTypeOf,
  setAlgorandType,
  useAlgorandTypeStore,
} from './algorandType.ts'

test('the older address is remembered for an account until the newer one is chosen again', () => {
  localStorage.setItem(KEY, JSON.stringify({ a: 'classic', b: 'pera', c: 5 }))
  useAlgorandTypeStore.getState().reload()
  expect(['a', 'b', 'c'].map(algorandTypeOf)).toEqual(['classic', 'pera', 'pera'])
  setAlgorandType('b', 'classic')
  expect(localStorage.getItem(KEY)).toBe('{"a":"classic","b":"classic"}')
  setAlgorandType('a', 'pera')
  setAlgorandType('b', 'pera')
  expect(localStorage.getItem(KEY)).toBeNull()
})
