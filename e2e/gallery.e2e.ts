import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'

test('NFTs stand on home and in the gallery, spam stays folded, and a dead source is named', async () => {
  let mend = () => {}
  const { page } = await visitHome({
    with: ['nfts'],
    settings: { ordiscanApiKey: 'key' },
    before: ({ world, account }) => {
      const nfts = world.feature('nfts')
      nfts.giveEvm(account.evmAddress)
      nfts.giveSolana(account.solanaAddress)
      nfts.giveBitcoin(account.bitcoinAddress)
      nfts.mint('monad', account.evmAddress, [{ name: '<img src=x onerror=alert(1)>' }])
      mend = world.fault('ordiscan', { ...FAULTS.busy, times: Infinity })
    },
  })
  const owl = page.getByRole('button', { name: 'Night Owl #2041' })
  await owl.scrollIntoViewIfNeeded()
  expect(await page.getByText('Nothing here yet').count()).toBe(0)
  await photograph(page, 'shelf')
  await owl.click()

  const gallery = page.getByRole('dialog', { name: 'Collectibles' })
  await gallery.getByText('No answer from Bitcoin.').waitFor()
  await gallery.getByText('<img src=x onerror=alert(1)>').waitFor()
  mend()
  await gallery.getByRole('button', { name: 'Try again' }).click()
  await gallery.getByText('UNCOMMON · PIZZA').waitFor()
  await expect.poll(() => gallery.getByRole('listitem').count()).toBe(9)
  await photograph(page, 'gallery')

  expect(await page.locator('img[src*=QmBait]').count()).toBe(0)
  await gallery.getByRole('button', { name: '3 likely spam' }).click()
  await gallery.getByText('The sites they name can empty your wallet').waitFor()
  await gallery.getByText('Claim 5,000 USDC').waitFor()
  await look(page, 'spam')
})

test('of 500 NFTs only the pictures near the window are loaded', async () => {
  const many = (network: string, length: number) =>
    Array.from({ length }, (_, at) => ({ name: `Moon ${network} ${at}`, image: `ipfs://${network}${at}` }))
  const { page } = await visitHome({
    with: ['nfts'],
    settings: POWER,
    before: ({ world, account }) => {
      const { mint } = world.feature('nfts')
      for (const network of ['monad', 'ethereum', 'robinhood', 'base', 'arbitrum', 'stable'])
        mint(network, account.evmAddress, many(network, 50))
      mint('solana', account.solanaAddress, many('solana', 200))
    },
  })
  await page.getByRole('navigation').getByRole('button', { name: 'NFTs' }).click()
  const tiles = page.getByRole('list', { name: 'Collectibles' }).getByRole('listitem')
  await tiles.first().locator('img.is-there').waitFor()
  await expect.poll(() => tiles.count()).toBe(500)
  expect(await tiles.locator('img.is-there').count()).toBeLessThan(100)
  await tiles.last().scrollIntoViewIfNeeded()
  await tiles.last().locator('img.is-there').waitFor()
})
