import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { barriersOn } from './barriers.ts'
import { confirmReview } from './confirmReview.ts'
import { passTime } from './passTime.ts'
import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'

const MIRA = '44AFFq5kSiGBoZ4NMDwYtN18obc8AemS33DBLWs3H7otXft3XjrpDtQGv7SqSsaBYBb98uNbr2VBBEt7f2wfn3RVGQBEP3A'

test('Monero is sent once, though no server says that it took it', async () => {
  const { page, world } = await visitHome({
    settings: POWER,
    holds: ({ moneroAddress }) => [['monero', moneroAddress, '2']],
    before: (home) => home.page.clock.install(),
  })
  await page.getByRole('button', { name: /^Monero/ }).click()
  await page.getByLabel('To', { exact: true }).fill(MIRA)
  await page.getByLabel('Amount in XMR').fill('0,5')
  await look(page, 'monero-form')
  await page.getByRole('button', { name: 'Review' }).click()
  await look(page, 'monero-review')
  const mends = [
    world.fault('mlws', { on: /submit_raw_tx/, acceptThenDrop: true, times: Infinity }),
    world.fault('mlws', { on: /get_address_txs/, status: 503, times: Infinity }),
    world.fault('monero-node', { status: 503, times: Infinity }),
  ]
  await confirmReview(page, 'Send 0.5 XMR')
  await passTime(page, 'It may have arrived')
  await look(page, 'monero-unsure')
  for (const mend of mends) mend()
  await passTime(page, 'Sent 0.5 XMR')
  await look(page, 'monero-sent')
  expect(world.requests.length).toBeGreaterThan(0)
})

async function look(page: Page, name: string) {
  await photograph(page, name)
  expect(await barriersOn(page), name).toEqual([])
}
