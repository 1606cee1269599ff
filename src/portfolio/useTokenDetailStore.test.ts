import { expect, test } from 'vitest'

import { openTokenDetail, useTokenDetailStore } from './useTokenDetailStore.ts'

test('only the latest request is taken, and only once', () => {
  openTokenDetail('0x1', { buy: true })
  openTokenDetail('0x2')
  const { take, seq } = useTokenDetailStore.getState()
  expect([seq, take(), take()]).toEqual([2, { token: '0x2', buy: false }, { token: undefined, buy: false }])
})
