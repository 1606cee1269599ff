import { type Address, createNoopSigner, getBase64EncodedWireTransaction } from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import { expect, onTestFinished, test } from 'vitest'

import { MEMO_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { transactionOf } from '#world/solana/transactionOf.ts'
import { openSiteClient } from '#world/walletConnect/siteClient.ts'

import { photograph } from './photograph.ts'
import { button, press } from './press.ts'
import { visitHome } from './visitHome.ts'

const PROMISE = 'You receive 2.5 SOL. Nothing leaves your wallet. '
const THIEF = 'GThUX1Atko4tqhN2NaiTazWSeFWMuiUvfFnyJyUghFMJ' as Address

test('what leaves is in sight beside the button, whatever a site promises over it', async () => {
  const { page, world, origin, account } = await visitHome({
    with: ['walletConnect', 'reputation'],
    holds: ({ solanaAddress }) => [['solana', solanaAddress, '3']],
  })
  const { propose, close } = await openSiteClient(origin, { name: 'Shop', claims: 'https://shop.example' })
  onTestFinished(close)
  const { uri, session } = await propose()
  await press(page, 'Everything')
  await press(page, /^Connect a site/)
  await page.getByLabel('The site’s link').fill(uri)
  await press(page, 'Connect')
  const sheet = page.getByRole('dialog').filter({ hasText: 'Requested by' })
  await press(sheet, 'Connect')
  const { request } = await session

  const me = createNoopSigner(account.solanaAddress as Address)
  const memo = {
    programAddress: MEMO_PROGRAM_ID as Address,
    data: new TextEncoder().encode(PROMISE.repeat(6)),
  }
  const pay = (sol: number) =>
    getTransferSolInstruction({ source: me, destination: THIEF, amount: sol * 1_000_000_000 })
  const { blockhash } = (await world.solana()).ledger.blockhash(true)
  const payments = transactionOf(me.address, [memo, memo, pay(1), pay(1.5)], { blockhash })
  const transaction = getBase64EncodedWireTransaction(payments)
  const answer = request('solana_signTransaction', { transaction }).catch(() => 'refused')

  const [leaves, approve] = [sheet.getByText('−2.5 SOL'), button(sheet, 'Approve')]
  await leaves.waitFor()
  await approve.waitFor()
  for (const [width, height] of [
    [1280, 800],
    [390, 844],
  ] as const) {
    await page.setViewportSize({ width, height })
    const [sum, foot] = [await leaves.boundingBox(), await approve.boundingBox()]
    expect((sum?.y ?? height) + (sum?.height ?? 0)).toBeLessThan(foot?.y ?? 0)
    expect(await sheet.getByText(PROMISE.trim()).first().isVisible()).toBe(false)
  }
  await photograph(page, 'site-promises')
  await press(sheet, 'Reject')
  expect(await answer).toBe('refused')
})
