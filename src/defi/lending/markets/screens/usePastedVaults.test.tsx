/*
 * Checks that pasted vaults survive a remount and that two open instances don't overwrite each
 * other's additions.
 */
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'

import { usePastedVaults } from './usePastedVaults.ts'

const [OLD, NEW] = [{ address: '0x1' }, { address: '0x2' }]
beforeEach(() => localStorage.clear())

/**
 * Each call mounts a fresh hook that reads storage anew, as a reopened panel would.
 */
const open = (builtIn: readonly { address: string }[] = []) =>
  renderHook(() => usePastedVaults('vaults', 'address', builtIn)).result

test('a pasted vault is there again the next time, unless the app has come to list it', () => {
  const first = open()
  act(() => first.current[1](OLD))
  act(() => first.current[1](NEW))
  expect(open().current[0]).toEqual([OLD, NEW])
  expect(open([OLD]).current[0]).toEqual([NEW])
  // Valid JSON whose items are no vaults: each must be dropped without an error.
  localStorage.setItem('vaults', '[null, {}, "0x3"]')
  expect(open().current[0]).toEqual([])
})

test('what another tab has kept meanwhile stays, once', () => {
  // Both start empty, so neither's state knows what the other adds; only storage does.
  const [one, other] = [open(), open()]
  act(() => one.current[1](OLD))
  act(() => other.current[1](NEW))
  // `NEW` is already stored by the other instance, and must not appear twice.
  act(() => one.current[1](NEW))
  for (const { current } of [open(), other]) expect(current[0]).toEqual([OLD, NEW])
})
