/// <reference lib="dom" />
import { createHash } from 'node:crypto'

import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { agentKeys } from '#config/storageKeys/agent.ts'
import { verifyReceiptSignature } from '#receipts/verify/verifyReceiptSignature.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { unlock } from './newWallet.ts'
import { photograph } from './photograph.ts'
import { button, press } from './press.ts'
import { storedReceipts } from './storedReceipts.ts'
import { visit } from './visit.ts'
import { POWER, visitHome } from './visitHome.ts'

const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const TINY_ANSWER = 'This is a tiny test model: it runs on your device, and knows only these words.'

test('a question becomes a look-up, a proposal, a payment and a signed receipt', async () => {
  const { page, account, origin } = await visitHome({
    with: ['models'],
    holds: ({ evmAddress }) => [['monad', evmAddress, '5']],
  })
  const request = `Send 1.5 MON to ${MIRA}`
  const withKey = new Set<string>()
  page.context().on('request', (sent) => {
    if (JSON.stringify([sent.url(), sent.headers(), sent.postData()]).includes('good-key'))
      withKey.add(sent.url())
  })
  page.on('console', (line) => line.text().includes('good-key') && withKey.add('the console'))
  await page.getByRole('button', { name: /^Mon/i }).first().waitFor()
  await press(page, 'Ask')
  await page.getByLabel('API key').fill('bad-key')
  await look(page, 'agent-picker-sheet')
  await press(page, 'Use the cloud model')
  await page.getByRole('textbox', { name: 'Ask the agent' }).waitFor()
  await look(page, 'agent-empty')
  await ask(page, request)
  await page.getByText(/^Model error 401/).waitFor()
  await press(page, 'Change model')
  await page.getByLabel('API key').fill('good-key')
  await press(page, 'Use the cloud model')

  await ask(page, request)
  await page.getByText('Looked up portfolio').waitFor()
  await look(page, 'agent-proposal')
  await confirmReview(page, 'Review the payment')
  await page.getByRole('button', { name: 'Send 1.5 MON' }).waitFor()
  await press(page, 'Close')
  await expect.poll(() => signedDecisions(page)).toEqual(['declined'])

  await press(page, 'Ask')
  await press(page, 'Use the cloud model')
  await ask(page, request)
  await confirmReview(page, 'Review the payment')
  await confirmReview(page, 'Send 1.5 MON')
  await page.getByText('1.5 MON reached').waitFor()
  await press(page, 'Done')
  await expect.poll(() => signedDecisions(page)).toEqual(['approved', 'declined'])
  const [receipt] = await storedReceipts(page)
  expect(receipt).toMatchObject({
    nonce: 2,
    prompt: request,
    agent: { provider: 'cloud' },
    action: { tool: 'send', args: { token: 'MON', amount: '1.5', to: MIRA } },
    execution: { chainId: 'monad' },
  })
  expect(verifyReceiptSignature(receipt)).toMatchObject({ ok: true, address: account.evmAddress })
  expect(JSON.stringify(receipt)).not.toContain('good-key')
  const manual = await (await fetch(`${origin}/agent/manual`)).text()
  expect(receipt?.agent.manualHash).toBe(`0x${createHash('sha256').update(manual).digest('hex')}`)
  const altered = { ...receipt, action: { tool: 'send', args: { ...receipt?.action.args, amount: '15' } } }
  expect(verifyReceiptSignature(altered)).toMatchObject({ ok: false })
  expect(withKey.size).toBe(1)
  expect([...withKey][0]).toMatch(/openrouter.*\/chat\/completions$/)
})

test('a model is downloaded when asked for, checked, and answers in the tab and on the light page', async () => {
  const fetched: string[] = []
  const { page, world } = await visitHome({
    with: ['models'],
    settings: POWER,
    holds: ({ evmAddress }) => [['monad', evmAddress, '5']],
    before: ({ context }) =>
      context.on(
        'request',
        (request) => /wllama.*\.wasm$|\.gguf$/.test(request.url()) && fetched.push(request.url()),
      ),
  })
  await press(page, 'Agent')
  await page.getByText('No CPU model downloaded').waitFor()
  await page.getByRole('radio', { name: /^DUSKEL/ }).check()
  await look(page, 'agent-picker')
  expect(fetched).toEqual([])

  world.feature('models').tamper(true)
  await press(page, 'Start DUSKEL')
  await page.getByText('does not match its published checksum').waitFor()
  await photograph(page, 'agent-refused')
  world.feature('models').tamper(false)
  await press(page, 'Start DUSKEL')
  // Compiling the engine takes a busy machine longer than any press.
  await page.getByRole('textbox', { name: 'Ask the agent' }).waitFor()
  await ask(page, 'What is my balance?')
  await page.getByText('Looked up portfolio').waitFor()
  await page.getByText(TINY_ANSWER).waitFor()
  await page.locator('html[data-lean-memory]').waitFor()
  await look(page, 'agent-local')
  await page.getByText('What the agent may do').click()
  await page.getByText(/^Tools · /).click()
  await look(page, 'agent-powers')

  await press(page, 'Change model')
  await page.getByText(/· DUSKEL — \d+ KB$/).waitFor()
  // A hub that lies from now on would show if the light page downloaded the model again.
  world.feature('models').tamper(true)
  await page.getByRole('button', { name: /^Open the light agent/ }).click()
  await page.getByText(/^Ready\. Ask about your holdings/).waitFor()
  await ask(page, 'What is my balance?')
  await page.getByText(TINY_ANSWER).waitFor()
  await look(page, 'agent-lite')

  // The tiny model proposes nothing, so this is put where the page's button would put it.
  const action = { tool: 'send', token: 'MON', amount: '2', to: MIRA }
  await page.evaluate(
    ([key, proposed]) =>
      sessionStorage.setItem(key, JSON.stringify({ v: 1, createdAt: Date.now(), action: proposed })),
    [agentKeys.liteProposal, action] as const,
  )
  await press(page, '← Wallet')
  await unlock(page)
  await page.getByRole('button', { name: 'Send 2 MON' }).waitFor()
  await press(page, 'Close')

  await press(page, 'Agent')
  await press(page, 'Delete')
  await press(page, 'Delete the models')
  await page.getByText(/^The models are deleted, and \d+ KB is free again/).waitFor()
  await page.getByText('No CPU model downloaded').waitFor()
})

test('the lab loads one model after another and runs its probes', async () => {
  const { page } = await visit({ with: ['models'], path: '/llmtest' })
  await page.getByRole('button', { name: /^LFM2.5-350M/ }).click()
  // A model is compiled on one thread, and the page answers afterwards.
  await button(page, '← Pick another model').click()
  await photograph(page, 'agent-lab-home')
  await page.getByRole('button', { name: /^Qwen/ }).click()
  await page.getByText(/LOADED in .*layers 1, vocab \d+/).waitFor()
  await press(page, 'Run chat (measures tok/s)')
  await page.getByText(/these words\.\s+\[\d+ chunks in/).waitFor()
  await press(page, 'Run tool-call probe')
  await expect.poll(() => page.locator('output').last().textContent()).toContain('schema-valid but tool=none')
  await photograph(page, 'agent-lab')
})

async function ask(page: Page, question: string): Promise<void> {
  const field = page.getByRole('textbox', { name: 'Ask the agent' })
  await field.fill(question)
  await field.press('Enter')
}

const signedDecisions = async (page: Page) =>
  (await storedReceipts(page)).map(({ signer, decision }) => signer && decision.status)
