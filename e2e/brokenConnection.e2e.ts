import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { visit } from './visit.ts'

test('a request whose connection breaks was made, although the browser heard nothing', async () => {
  const { page, world } = await visit()
  world.fault('monad-1', FAULTS.sentThenDropped)
  const send = () =>
    page.evaluate(() => {
      const call = { jsonrpc: '2.0', id: 1, method: 'eth_sendRawTransaction', params: ['0x'] }
      return fetch('/x/monad-1', { method: 'POST', body: JSON.stringify(call) }).then(
        () => 'answered',
        () => 'broken',
      )
    })
  expect(await send()).toBe('broken')
  expect(await send()).toBe('answered')
  expect(world.requests.at(0)?.ended).toBe('dropped')
})
