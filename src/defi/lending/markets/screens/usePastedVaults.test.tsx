import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'

import { usePastedVaults } from './usePastedVaults.ts'

const [OLD, NEW] = [{ address: '0x1' }, { address: '0x2' }]
beforeEach(() => localStorage.clear())

test('a pasted vault is there again the next time, unless the app has come to list it', () => {
  const open = (builtIn: readonly { address: string }[] = []) =>
    renderHook(() => usePastedVaults('vaults', 'address', builtIn)).result
  const first = open()
  act(() => first.current[1](OLD))
  act(() => first.current[1](NEW))
  expect(open().current[0]).toEqual([OLD, NEW])
  expect(open([OLD]).current[0]).toEqual([NEW])
  localStorage.setItem('vaults', '[null, {}, "0x3"]')
  expect(open().current[0]).toEqual([])
})
