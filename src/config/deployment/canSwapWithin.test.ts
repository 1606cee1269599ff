import { expect, test } from 'vitest'

import { canSwapWithin } from './canSwapWithin.ts'
import { fees } from './fees.ts'
import { nativeRouters } from './nativeSwaps.ts'
import { routes } from './routes.ts'

test.each([
  ['algorand', routes.algorand, 'key'],
  ['aptos', nativeRouters.panora, 'key'],
  ['starknet', fees, 'starknet'],
  ['sui', fees.native, 'sui'],
] as const)('nothing is swapped within %s without what a build needs for it', (network, setting, name) => {
  const { [name]: value } = setting as Record<string, string>
  const offered = [value, ''].map((one) => {
    Object.assign(setting, { [name]: one })
    return canSwapWithin(network)
  })
  Object.assign(setting, { [name]: value })
  expect([...offered, canSwapWithin('ton')]).toEqual([true, false, true])
})
