import { expect, test } from 'vitest'

import { takeGuidePictures } from './guidePictures.ts'
import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'

test('the guide opens from the head of the wallet, and its chips lead to their sections', async () => {
  const { page } = await visitHome({
    settings: POWER,
    holds: ({ evmAddress, solanaAddress }) => [
      ['monad', evmAddress, '64000'],
      ['monad', evmAddress, '120', 'USDC'],
      ['ethereum', evmAddress, '0.4'],
      ['solana', solanaAddress, '3'],
    ],
  })
  // A picture that doesn't load leaves no gap.
  await page.route('**/guide/swap.png', (route) => route.abort())
  await page.getByRole('button', { name: 'Guide', exact: true }).click()
  const guide = page.getByRole('dialog', { name: 'Guide' })
  await guide.getByRole('heading', { name: 'What it is' }).waitFor()
  await photograph(page, 'guide')

  await guide.getByRole('button', { name: 'Swap', exact: true }).click()
  await guide.getByRole('img', { name: 'The Trade section with its tiles' }).scrollIntoViewIfNeeded()
  await expect
    .poll(() => guide.getByRole('img', { name: 'A swap: what you pay and what you get' }).count())
    .toBe(0)

  await guide.getByRole('button', { name: 'Accounts', exact: true }).click()
  const below = async () => {
    const bar = await guide.getByRole('navigation').boundingBox()
    const heading = await guide.getByRole('heading', { name: 'Several accounts' }).boundingBox()
    return (heading?.y ?? 0) - (bar ? bar.y + bar.height : 0)
  }
  await expect.poll(below).toBeGreaterThan(0)
  await expect.poll(below).toBeLessThan(90)

  await photograph(page, 'guide-section')

  await page.goBack()
  await guide.waitFor({ state: 'detached' })
  await takeGuidePictures(page)
})
