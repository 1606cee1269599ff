/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { agentKeys } from '#config/storageKeys/agent.ts'
import { MANUAL_HASH } from '#receipts/core/manualHash.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { receiptHash } from '#receipts/core/receiptHash.ts'
import { FAULTS } from '#world/faults.ts'

import { copiedBy } from './copiedBy.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { button } from './press.ts'
import { storedReceipts } from './storedReceipts.ts'
import { visit } from './visit.ts'
import { POWER, visitHome } from './visitHome.ts'

const SECRET = 'send 40 MON to my lawyer'

function decided(
  nonce: number,
  status: 'approved' | 'declined',
  prev: AgentReceipt | undefined,
): AgentReceipt {
  const at = Date.UTC(2026, 2, 5, 14, nonce)
  return {
    v: 1,
    id: `receipt ${nonce}`,
    proposedAt: at,
    nonce,
    prev: prev ? receiptHash(prev) : null,
    prompt: SECRET,
    agent: {
      provider: 'local',
      model: 'demo',
      manualHash: MANUAL_HASH,
      permissions: { maxTradeUsd: 50, disabledTools: ['perps'], privacyEnabled: true },
    },
    action: { tool: 'send', args: { to: 'lawyer.eth', amount: '40', token: 'MON' } },
    decision: { status, decidedAt: at + 1000 },
  }
}
const first = decided(1, 'declined', undefined)
const second = decided(2, 'approved', first)

const keepReceipts = (page: Page, receipts: readonly AgentReceipt[]) =>
  page.evaluate(
    ([key, value]) =>
      new Promise<void>((resolve) => {
        const opening = indexedDB.open('zelvar')
        opening.onsuccess = () => {
          const change = opening.result.transaction('kv', 'readwrite')
          change.objectStore('kv').put(value, key)
          change.oncomplete = () => resolve()
          opening.result.close()
        }
      }),
    [agentKeys.receipts, receipts] as const,
  )

test('a receipt is anchored once, and a stranger checks its proof without learning what it was about', async () => {
  const home = await visitHome({
    with: ['agentIdentity'],
    holds: ({ evmAddress }) => [['monad', evmAddress, '20']],
    settings: POWER,
    before: ({ page }) => keepReceipts(page, [second, first]),
  })
  const { page, world, account } = home
  await page.getByRole('button', { name: 'Agent' }).first().click()
  await page.getByRole('button', { name: 'Receipts' }).click()
  await expect.poll(() => page.getByText('2 signed').isVisible()).toBe(true)
  await photograph(page, 'receipts')

  // The node takes the transaction, and its answer is lost.
  world.fault('monad', { ...FAULTS.sentThenDropped, times: 1 })
  const row = page.getByRole('button', { name: /^Send 40 MON/ }).first()
  await row.click()
  await page.getByRole('button', { name: 'Record on Monad' }).click()
  await page.getByText(/^Monad, agent \d+, no\. 1,/).waitFor()
  await look(page, 'receipt-anchored')
  const [anchored] = await storedReceipts(page)
  expect(anchored?.anchor).toMatchObject({ client: account.evmAddress, feedbackIndex: '1' })

  await page.getByRole('button', { name: 'Prove a run' }).click()
  await page.getByRole('textbox', { name: 'From no.' }).fill('2')
  await photograph(page, 'receipts-proof')
  await page.getByRole('button', { name: 'Prove 1 receipt' }).click()
  await page.getByText(/Proven: receipts 2 to 2/).waitFor({ timeout: 120_000 })
  const bundle = await copiedBy(button(page, 'Copy').first())
  expect(bundle).not.toContain('lawyer')

  const { page: stranger } = await visit({ beside: home, path: '/verify' })
  const check = async (text: string) => {
    await stranger.getByRole('textbox').fill(text)
    await stranger.getByRole('button', { name: 'Check' }).click()
  }
  await check(bundle)
  await stranger.getByText('1 of 1 proofs hold.').waitFor()
  await photograph(stranger, 'verify-proof')
  await check(bundle.replace('"approved"', '"declined"'))
  await stranger.getByText('The proof of this receipt doesn’t hold: #2').waitFor()

  // The whole receipt is the owner's to show.
  await stranger.goto(await copiedBy(button(page, 'Copy link')))
  await stranger.getByText(/^Recorded on Monad for agent 8004/).waitFor()
  await look(stranger, 'verify-receipt')
  await stranger.goto(`${home.origin}/agent`)
  await stranger.getByText('13 recorded receipts', { exact: false }).waitFor()
  await look(stranger, 'agent-identity')
})
