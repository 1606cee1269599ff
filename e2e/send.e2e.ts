/// <reference lib="dom" />
import type { Locator, Page } from 'playwright-core'
import encodeQR from 'qr'
import { createPublicClient, erc20Abi, http } from 'viem'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'
import type { World } from '#world/world.ts'

import { confirmReview } from './confirmReview.ts'
import { unlock } from './newWallet.ts'
import { passTime } from './passTime.ts'
import { openFeature } from './simpleHome.ts'
import { visitHome } from './visitHome.ts'

const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
/** The same beginning and end as Mira’s. */
const NOT_MIRA = '0x71c7000000000000000000000000000000d8976f'
const SAM = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV'
const USDC = '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'

test('money goes to an address, a contact, a name and a scanned code', async () => {
  const { page, world, origin } = await visitHome({
    holds: ({ evmAddress, solanaAddress }) => [
      ['monad', evmAddress, '5'],
      ['monad', evmAddress, '250', 'USDC'],
      ['solana', solanaAddress, '2'],
    ],
    // It moves around a dollar, and fifty dollars are sometimes more than 50 and sometimes less.
    before: ({ world }) => world.price('USDC', 0.999),
  })
  await world.name('sam.sol', SAM)

  await (await review(page, '1.5', 'MON', MIRA)).click()
  await page.getByText('1.5 MON reached').waitFor()
  await page.getByLabel('Pay them by name next time?').fill('Mira')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await page.getByRole('button', { name: 'Done' }).click()

  await choose(page, /^USDC/)
  await page.getByLabel('To', { exact: true }).fill(NOT_MIRA)
  await page.getByText('looks like an address you know, but it isn’t').waitFor()
  await page.getByRole('button', { name: 'Pay a contact' }).click()
  await page.getByRole('button', { name: /^Mira/ }).click()
  await page.getByText('Saved as Mira').waitFor()
  await page.getByRole('button', { name: 'Type the amount in dollars' }).click()
  await page.getByLabel('Amount in dollars').fill('50')
  await page.getByRole('button', { name: 'Review' }).click()
  await confirmReview(page, /^Send 50\.\d+ USDC$/)
  await page.getByText(/^50\.\d+\sUSDC reached Mira$/).waitFor()
  await page.getByRole('button', { name: 'Done' }).click()

  const toSam = await review(page, '0.25', 'SOL', 'sam.sol')
  await page.getByRole('dialog').getByText(SAM).waitFor()
  await toSam.click()
  await page.getByText('0.25 SOL reached sam.sol').waitFor()
  await page.getByRole('button', { name: 'Done' }).click()

  await choose(page, /^MON/)
  const scan = page.getByRole('button', { name: 'Scan a QR code' })
  await scan.click()
  await page.getByText('This page can’t use the camera').waitFor()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await showToCamera(page, `ethereum:${MIRA}@8453?value=0.25e18`)
  await scan.click()
  await page.getByText('The request is for another network').waitFor()
  await page.getByLabel('Amount in MON').fill('1')
  await page.getByRole('button', { name: 'Review' }).click()
  const confirm = page.getByRole('button', { name: 'Send 1 MON' })
  await confirm.waitFor()
  await expect.poll(() => confirm.getAttribute('disabled')).toBe('')
  await page.getByLabel('They can receive MON on Monad').check()
  await expect.poll(() => confirm.isDisabled()).toBe(false)
  await page.getByRole('button', { name: 'Change it' }).click()

  await showToCamera(page, `ethereum:${MIRA}@143?value=0.25e18`)
  await scan.click()
  await page.getByRole('button', { name: 'Review' }).click()
  await confirmReview(page, 'Send 0.25 MON')
  await page.getByText('0.25 MON reached Mira').waitFor()
  await page.getByRole('button', { name: 'Done' }).click()
  await choose(page, /^MON.* 3\.2\d* MON$/)

  const monad = createPublicClient({ transport: http(`${origin}/rpc/monad`) })
  expect(await monad.getBalance({ address: MIRA })).toBe(1_750_000_000_000_000_000n)
  const usdc = { address: USDC, abi: erc20Abi, functionName: 'balanceOf', args: [MIRA] } as const
  expect(Number(await monad.readContract(usdc)) / 1e6).toBeCloseTo(50, 0)

  // Who was saved is paid from the list of friends, where only the sum is asked.
  await page.getByRole('button', { name: 'Close' }).click()
  await page.getByRole('button', { name: 'Friends' }).click()
  await page.getByRole('button', { name: /^Mira/ }).click()
  await page.getByText(/^Balance .*, in USDC on Monad/).waitFor()
})

test('a payment whose fate nobody knows is looked for until it is known, and never made twice', async () => {
  const { page, world, origin } = await visitHome({
    holds: ({ evmAddress }) => [['monad', evmAddress, '5']],
  })
  const confirm = await review(page, '1', 'MON', MIRA)
  await page.clock.install()
  world.fault('monad', { ...FAULTS.sentThenDropped, times: Infinity })
  const endSilence = world.fault('monad', {
    on: /getTransaction(Receipt|ByHash)/,
    status: 503,
    times: Infinity,
  })
  await confirm.click()
  await passTime(page, 'It may have arrived')
  expect(await page.getByRole('button', { name: 'Try again' }).count()).toBe(0)
  await page.getByRole('dialog').locator('a[href*="/tx/0x"]').waitFor()

  endSilence()
  await passTime(page, '1 MON reached')
  const monad = createPublicClient({ transport: http(`${origin}/x/monad-1`) })
  expect(await monad.getBalance({ address: MIRA })).toBe(10n ** 18n)
})

test('a payment that no network ever took ends as not sent, and can be tried again', async () => {
  const { page, world } = await visitHome({
    holds: ({ solanaAddress }) => [['solana', solanaAddress, '2']],
  })
  const confirm = await review(page, '1', 'SOL', SAM)
  await page.clock.install()
  const endDropping = world.fault('solana', { on: 'sendTransaction', drop: true, times: Infinity })
  await confirm.click()
  await passTime(page, 'It may have arrived')

  endDropping()
  await world.advance(120_000)
  await passTime(page, 'Nothing was sent')
  await page.getByRole('button', { name: 'Try again' }).click()
  await confirm.click()
  await passTime(page, '1 SOL reached')
  expect(await lamportsOf(world, SAM)).toBe(1_000_000_000)
})

test('a slow payment on Solana can be left, and is not made twice after a reload', async () => {
  const { page, world } = await visitHome({
    holds: ({ solanaAddress }) => [['solana', solanaAddress, '5']],
  })
  const sendUnheard = async () => {
    const confirm = await review(page, '1', 'SOL', SAM)
    const endSilence = world.fault('solana', { on: 'getSignatureStatuses', status: 503, times: Infinity })
    await confirm.click()
    await page.getByText('You can close this').waitFor()
    return endSilence
  }
  let endSilence = await sendUnheard()
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).first().click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  endSilence()
  // Home has followed it to its end.
  await page.getByRole('link', { name: 'Arrived' }).waitFor()
  await page.getByRole('button', { name: 'Clear', exact: true }).click()

  endSilence = await sendUnheard()
  await page.reload()
  await unlock(page)
  await choose(page, /^SOL/)
  await page.getByLabel('To', { exact: true }).fill(SAM)
  await page.getByLabel('Amount in SOL').fill('1')
  await page.getByRole('button', { name: 'Review' }).click()
  await page.getByText('may still arrive').waitFor()
  endSilence()
  await page.getByRole('button', { name: 'Review' }).click()
  await page.getByText('This is another payment of 1 SOL.').waitFor()
  expect(await lamportsOf(world, SAM)).toBe(2_000_000_000)
})

test('a payment that is stuck is sped up, or canceled', async () => {
  const { page, world, origin } = await visitHome({
    holds: ({ evmAddress }) => [['base', evmAddress, '5']],
  })
  await page.clock.install()
  await world.mining('base', false)

  const sendAndLeave = async (whenItSays: string) => {
    await (await review(page, '1', 'ETH', MIRA)).click()
    await passTime(page, whenItSays)
    await page.getByRole('dialog').getByRole('button', { name: 'Close' }).first().click()
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    await page.getByText('Waiting').waitFor()
  }
  await sendAndLeave('On its way…')
  await page.getByRole('button', { name: 'Speed up', exact: true }).click()
  await page.getByRole('button', { name: 'Speed it up' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await world.mining('base', true)
  await passTime(page, 'Arrived, sped up')
  await page.getByRole('button', { name: 'Clear', exact: true }).click()

  await world.mining('base', false)
  await sendAndLeave('It’s waiting for the network')
  await page.getByRole('button', { name: 'Cancel', exact: true }).click()
  await page.getByRole('button', { name: 'Cancel the payment' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await world.mining('base', true)
  await passTime(page, page.getByRole('link', { name: 'Canceled' }))
  const base = createPublicClient({ transport: http(`${origin}/x/base-1`) })
  expect(await base.getBalance({ address: MIRA })).toBe(10n ** 18n)
})

test('two tabs that pay at the same moment pay both, and the same sum again only after a tick', async () => {
  const { page, tab, world, origin } = await visitHome({
    holds: ({ evmAddress, solanaAddress }) => [
      ['monad', evmAddress, '5'],
      ['solana', solanaAddress, '2'],
    ],
  })
  const other = await tab()
  await unlock(other)
  const tabs = [page, other]
  const pay = [await review(page, '1', 'MON', MIRA), await review(other, '2', 'MON', MIRA)]
  await world.mining('monad', false)
  await Promise.all(pay.map((button) => button.click()))
  for (const one of tabs) await one.getByText('On its way…').waitFor()
  await world.mining('monad', true)
  await page.getByText('1 MON reached').waitFor()
  await other.getByText('2 MON reached').waitFor()
  const monad = createPublicClient({ transport: http(`${origin}/x/monad-1`) })
  expect(await monad.getBalance({ address: MIRA })).toBe(3n * 10n ** 18n)

  for (const one of tabs) await one.getByRole('button', { name: 'Done' }).click()
  const first = await review(page, '0.5', 'SOL', SAM)
  const second = await review(other, '0.5', 'SOL', SAM)
  // Both name the same block, without which no two payments are alike.
  const result = await askSolana(world, 'getLatestBlockhash')
  world.fault('solana', { on: 'getLatestBlockhash', result, times: 3 })
  await first.click()
  await page.getByText('0.5 SOL reached').waitFor()
  await second.click()
  await other.getByText('The same payment was started elsewhere in the meantime').waitFor()
  await other.getByRole('button', { name: 'Try again' }).click()
  await other.getByRole('checkbox', { name: 'This is another payment of 0.5 SOL.' }).check()
  await confirmReview(other, 'Send 0.5 SOL')
  await other.getByText('0.5 SOL reached').waitFor()
  expect(await lamportsOf(world, SAM)).toBe(1_000_000_000)
})

test('three questions lead to a payment that stands ready for review', async () => {
  const { page, world } = await visitHome({
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '5'],
      ['monad', evmAddress, '30', 'USDC'],
    ],
  })
  await world.name('mira.eth', MIRA)
  // One dead node of a network keeps nobody from paying by name.
  world.fault('ethereum-1', { ...FAULTS.silent, times: Infinity })

  await page.getByRole('button', { name: 'Send', exact: true }).click()
  const who = page.getByRole('textbox', { name: 'Name or address' })
  await who.fill(MIRA.replace('C', 'c'))
  await page.getByText('A letter in this address is wrong').waitFor()
  await who.fill('nobody.eth')
  await page.getByText('Nobody has this ENS name').waitFor()
  await expect.poll(() => page.getByRole('button', { name: 'Next' }).isDisabled()).toBe(true)
  await who.fill('mira.eth')
  await page.getByText('You haven’t paid mira.eth before').waitFor()
  await page.getByRole('button', { name: 'Next' }).click()
  await page.getByText('Balance $30.00, in USDC on Monad').waitFor()
  await page.getByRole('button', { name: '$50' }).click()
  await page.getByText('You have $30.00 in USDC on Monad').waitFor()
  await page.getByRole('button', { name: '$20' }).click()
  await page.getByRole('button', { name: 'Next' }).click()
  await page.getByRole('button', { name: 'Review and sign' }).click()

  await page.getByRole('button', { name: 'Send 20 USDC' }).waitFor()
  await page.getByRole('dialog').getByText('mira.eth', { exact: true }).waitFor()
  await page.getByText(MIRA).waitFor()
  await page.getByRole('button', { name: 'Change it' }).click()
  await expect.poll(() => page.getByLabel('To', { exact: true }).inputValue()).toBe('mira.eth')
  await expect.poll(() => page.getByLabel('Amount in USDC').inputValue()).toBe('20')

  // Twenty dollars are not twenty of any other coin.
  await page.getByRole('button', { name: /Change/ }).click()
  await page.getByRole('dialog').getByRole('button', { name: /^MON/ }).click()
  await expect.poll(() => page.getByLabel('To', { exact: true }).inputValue()).toBe('mira.eth')
  await expect.poll(() => page.getByLabel('Amount in MON').inputValue()).toBe('')
})

async function lamportsOf(world: World, address: string): Promise<unknown> {
  return ((await askSolana(world, 'getBalance', address)) as { value: unknown }).value
}

async function askSolana(world: World, method: string, ...params: string[]): Promise<unknown> {
  const body = JSON.stringify({ jsonrpc: '2.0', id: 1, method, params })
  const answer = await world.fetch('/x/solana-1', { method: 'POST', body })
  return ((await answer.json()) as { result: unknown }).result
}

async function choose(page: Page, coin: RegExp): Promise<void> {
  await openFeature(page, 'Send')
  await page.getByRole('dialog', { name: 'Send what?' }).getByRole('button', { name: coin }).click()
}

/** Fills in the send panel, and answers with the button that pays. */
async function review(page: Page, amount: string, coin: string, to: string): Promise<Locator> {
  await choose(page, new RegExp(`^${coin}`))
  await page.getByLabel('To', { exact: true }).fill(to)
  await page.getByLabel(`Amount in ${coin}`).fill(amount)
  await page.getByRole('button', { name: 'Review' }).click()
  const pay = page.getByRole('button', { name: `Send ${amount} ${coin}` })
  await pay.waitFor()
  return pay
}

async function showToCamera(page: Page, text: string): Promise<void> {
  const rows = encodeQR(text, 'raw', { border: 4 })
  await page.evaluate((code) => {
    const scale = 8
    const canvas = document.createElement('canvas')
    canvas.width = canvas.height = code.length * scale
    const pen = canvas.getContext('2d')
    const draw = () => {
      if (!pen) return
      pen.fillStyle = '#fff'
      pen.fillRect(0, 0, canvas.width, canvas.height)
      pen.fillStyle = '#000'
      code.forEach((row, y) =>
        row.forEach((dark, x) => dark && pen.fillRect(x * scale, y * scale, scale, scale)),
      )
    }
    setInterval(draw, 100)
    navigator.mediaDevices.getUserMedia = () => Promise.resolve(canvas.captureStream(10))
  }, rows)
}
