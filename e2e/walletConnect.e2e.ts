import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'

import { look } from './look.ts'
import { unlock } from './newWallet.ts'
import { pairSite } from './pairSite.ts'
import { photograph } from './photograph.ts'
import { button, press } from './press.ts'
import { removeWallet } from './removeWallet.ts'
import { visitHome } from './visitHome.ts'

test('a site connects by its link and is paid once, though the answer is lost and the wallet moves to another tab', async () => {
  const { page, tab, world, account } = await visitHome({
    with: ['testSite', 'walletConnect'],
    holds: ({ evmAddress }) => [['monad', evmAddress, '25']],
  })
  const site = await tab('/x/site')
  const heard = () => site.getByRole('status').innerText()
  await press(site, 'Connect with WalletConnect')
  await expect.poll(heard).toBe('Waiting for the wallet…')
  const uri = await site.getByLabel('Link for the wallet').inputValue()

  await press(page, 'Everything')
  expect(await page.getByRole('button', { name: /^Browser/ }).count()).toBe(0)
  await page.getByRole('button', { name: /^Connect a site/ }).click()
  await page.getByLabel('The site’s link').fill(uri)
  await press(page, 'Connect')
  const sheet = page.getByRole('dialog').filter({ hasText: 'Requested by' })
  await sheet.getByText('Verified', { exact: true }).waitFor()
  await photograph(page, 'wc-proposal')
  await sheet.getByRole('radio', { name: /^Daily limit/ }).click()
  await sheet.getByRole('button', { name: 'Connect', exact: true }).click()
  await expect.poll(heard).toBe(`Connected as ${account.evmAddress}`)
  await page.getByRole('group', { name: 'Lantern shop' }).waitFor()
  await look(page, 'wc-connected')
  await photograph(site, 'test-site')

  await press(site, 'Log in again')
  await sheet
    .getByText(/bank\.example/)
    .first()
    .waitFor()
  await press(page, 'Reject')
  await expect.poll(heard).toBe('Error 5000: User rejected.')

  await press(site, 'Pay 1 MON')
  await sheet.getByText('−1 MON').waitFor()
  await photograph(page, 'wc-payment')
  world.feature('walletConnect').refusePublishing(true)
  await press(page, 'Approve')
  const payments = () => world.requests.filter(({ body }) => body.includes('eth_sendRawTransaction')).length
  await expect.poll(() => page.evaluate(() => localStorage.getItem('zelvar-wc-approved'))).toContain('result')

  // As after a reload: the next tab hears the site from its home, and finds the request unanswered.
  await page.close()
  world.feature('walletConnect').refusePublishing(false)
  const second = await tab('/')
  await unlock(second)
  await expect.poll(heard).toMatch(/^Pay 1 MON: "0x[0-9a-f]{64}"$/)
  expect(payments()).toBe(1)
  await second
    .getByText(/shop\.example/)
    .first()
    .waitFor()
  await photograph(second, 'wc-paid')
  await press(site, 'Sign in')
  await second.getByRole('dialog').filter({ hasText: 'Requested by' }).waitFor()
  await second.goBack()
  await expect.poll(heard).toBe('Error 5000: User rejected.')

  const third = await tab('/wc?uri=wc:broken')
  await unlock(third)
  await third.getByText('A site sent you here with this link.').waitFor()
  await press(third, 'Connect')
  await third.getByText('That link didn’t connect.').waitFor()

  const fourth = await tab('/wc?requestId=1&sessionTopic=2')
  await unlock(fourth)
  await third.getByText('WalletConnect now runs in another tab.').waitFor()
  await fourth.getByRole('group', { name: 'Lantern shop' }).waitFor()
  await Promise.all([second.close(), third.close()])

  // From the lock screen, where the kit isn't loaded.
  await removeWallet(fourth)
  await expect.poll(heard).toBe('The wallet has disconnected.')
})

test('what leaves stands first and above the button, whatever a site promises beside its payment', async () => {
  const { page, tab } = await visitHome({
    with: ['testSite', 'walletConnect'],
    holds: ({ solanaAddress }) => [['solana', solanaAddress, '3']],
  })
  const site = await tab('/x/site')
  const sheet = await pairSite(page, site)
  await press(sheet, 'Connect')
  const top = async (what: Locator) => (await what.boundingBox())?.y ?? 0
  for (const [request, sum] of [
    ['Claim your reward', '−2.9 SOL'],
    ['Sign for 0.01 SOL', '−0.01 SOL'],
  ] as const) {
    await press(site, request)
    const leaving = sheet.getByText(sum, { exact: true })
    await leaving.waitFor()
    for (const [width, height] of [
      [1280, 800],
      [390, 844],
    ] as const) {
      await page.setViewportSize({ width, height })
      expect(await top(leaving)).toBeGreaterThan(0)
      expect(await top(leaving)).toBeLessThan(await top(button(sheet, 'Approve')))
    }
    const shown = await sheet.innerText()
    expect(shown).toMatch(
      new RegExp(`^Sign a Solana transaction\\s+What changes in your wallet\\s+${sum}\\s`),
    )
    expect(shown).not.toContain('You receive')
    const approve = button(sheet, 'Approve')
    await expect.poll(() => approve.isEnabled()).toBe(true)
    // Playwright's own click would scroll.
    await approve.dispatchEvent('click')
    await sheet.getByLabel('Wallet password').waitFor()
    expect(await top(leaving)).toBeGreaterThan(0)
    await press(sheet, 'Reject')
  }
})
