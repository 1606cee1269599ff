import { expect, onTestFinished, test } from 'vitest'

import { accountOf } from './accountOf.ts'
import { confirmReview } from './confirmReview.ts'
import { copiedBy } from './copiedBy.ts'
import { acceptTerms, unlock, walkToPassword } from './newWallet.ts'
import { photograph } from './photograph.ts'
import { button, press } from './press.ts'
import { tokensOf } from './tokensOf.ts'
import { visitHome } from './visitHome.ts'

test('a link waits while somebody without a wallet makes one, and is claimed into it', async () => {
  const { page, world, context } = await visitHome({
    with: ['sponsor'],
    holds: ({ evmAddress }) => [['monad', evmAddress, '100', 'AUSD']],
  })
  await press(page, 'Send')
  await press(page, 'Make a pay link instead')
  await page.getByLabel('Amount in aUSD').fill('12,5')
  await press(page, 'Make the link')
  await confirmReview(page, 'Put 12.5 aUSD in the link')
  const link = await copiedBy(button(page, 'Copy').last())

  const profile = await context.browser()?.newContext({
    viewport: { width: 390, height: 844 },
    reducedMotion: 'reduce',
    serviceWorkers: 'block',
  })
  if (!profile) throw new Error('The browser is gone.')
  onTestFinished(() => profile.close())
  const guest = await profile.newPage()
  await guest.goto(link)
  await press(guest, 'Open in ZELVAR')
  await guest.getByRole('checkbox').waitFor()
  await guest.reload()
  await acceptTerms(guest)
  const words = await walkToPassword(guest)
  await press(guest, 'Create the wallet')
  await press(guest, /^Claim to 0x/)
  await guest.getByText('12.5 aUSD arrived. ZELVAR paid the fee.').waitFor()
  await photograph(guest, 'newcomer-claimed')
  const { evmAddress } = await accountOf(words)
  expect(await tokensOf(world, evmAddress, 'AUSD')).toBe(12_500_000n)
})

test('somebody is paid on Solana', async () => {
  const { page, world } = await visitHome({
    with: ['sponsor', 'routes'],
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '100', 'AUSD'],
      ['monad', evmAddress, '20'],
    ],
  })
  const payee = '9WzDXwBbmkg8ZTbNMqUxvQRAyrZzDsGYdLVL9zYtAWWM'
  const to = { solana: payee }
  const request = Buffer.from(JSON.stringify({ v: 1, kind: 'request', amount: '50', to }))
  await page.goto(new URL(`/pay#${request.toString('base64url')}`, page.url()).href)
  await press(page, 'Pay with ZELVAR')
  await unlock(page)
  await press(page, 'Review')
  await confirmReview(page, 'Pay 50.00 aUSD')
  await page.getByText('USDC is on its way to Solana').waitFor()
  await photograph(page, 'solana-done')
  await world.advance(60_000)
  const usdc = async () => {
    const params = [
      payee,
      { mint: 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v' },
      { encoding: 'jsonParsed' },
    ]
    const body = JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'getTokenAccountsByOwner', params })
    const answer = await world.fetch('/x/solana-1', { method: 'POST', body })
    return Number(/"amount":"(\d+)"/.exec(await answer.text())?.[1])
  }
  await expect.poll(usdc).toBeGreaterThan(48_000_000)
})
