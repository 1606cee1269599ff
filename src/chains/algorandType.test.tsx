import { expect, test } from 'vitest'

import { ALGORAND_TYPE_STORAGE_KEY as KEY, setAlgorandType, useAlgorandTypeStore } from './algorandType.ts'

test('the older address is remembered for an account until the newer one is chosen again', () => {
  localStorage.setItem(KEY, JSON.stringify({ a: 'classic', b: 'pera', c: 5 }))
  useAlgorandTypeStore.getState().reload()
  expect(useAlgorandTypeStore.getState().byAccount).toEqual({ a: 'classic' })
  setAlgorandType('b', 'classic')
  expect(localStorage.getItem(KEY)).toBe('{"a":"classic","b":"classic"}')
  setAlgorandType('a', 'pera')
  setAlgorandType('b', 'pera')
  expect(localStorage.getItem(KEY)).toBeNull()
})
