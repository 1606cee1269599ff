/// <reference lib="dom" />
import { ed25519 } from '@noble/curves/ed25519.js'
import { join } from 'node:path'

import type { Page } from 'playwright-core'
import { type Hex, verifyMessage } from 'viem'
import { type Rolldown, build as bundle } from 'vite'
import { expect, test } from 'vitest'

import { SOL, build, paySol, someone } from '#guard/solana/testing/transactions.ts'
import { base58ToBytes } from '#lib/encoding/base58.ts'
import { FAULTS } from '#world/faults.ts'

import { accountOf } from './accountOf.ts'
import { look } from './look.ts'
import { keepNewWallet, PASSWORD, unlock } from './newWallet.ts'
import { photograph } from './photograph.ts'
import { POWER } from './visitHome.ts'
import { hasFullChromium, loadExtension, pretendExtension } from './withExtension.ts'
import { keepSettings } from './withSettings.ts'

const SHOP = 'https://shop.site.example'
const libraries = bundle({
  configFile: false,
  logLevel: 'warn',
  publicDir: false,
  define: { 'process.env.NODE_ENV': '"production"' },
  build: {
    write: false,
    lib: { entry: join(import.meta.dirname, 'siteLibraries.ts'), name: 'site', formats: ['iife'] },
  },
}).then((built) => (built as Rolldown.RolldownOutput[]).map(({ output }) => output[0].code).join(''))

const TILL = '0x00000000000000000000000000000000000c0ffe'

/** Finds the three wallets as a site's own libraries do. */
const SITE = `<!doctype html><title>Shop</title><script>
  const heard = []
  let evm, solana, near
  addEventListener('eip6963:announceProvider', ({ detail }) => { evm = detail.provider })
  dispatchEvent(new Event('eip6963:requestProvider'))
  dispatchEvent(new CustomEvent('wallet-standard:app-ready', { detail: { register: (one) => { solana = one } } }))
  addEventListener('near-wallet-injected', ({ detail }) => { near = detail })
  dispatchEvent(new Event('near-selector-ready'))
  for (const event of ['accountsChanged', 'chainChanged']) evm.on(event, (data) => heard.push([event, data]))
</script>`

test.for([
  ['on a stand-in for the browser’s runtime', pretendExtension],
  ['as a real extension, from its package', loadExtension],
] as const)('a site connects, is paid and is revoked, %s', async ([, start], { skip }) => {
  skip(start === loadExtension && !hasFullChromium, 'needs a full Chromium')
  const { world, context, home } = await start({ with: ['reputation', 'near'] })
  const open = async (address: string) => {
    const page = await context.newPage()
    await page.goto(address)
    return page
  }
  const wallet = await open(`${home}/terms.html`)
  const { evmAddress, solanaAddress, nearAddress } = await accountOf(await keepNewWallet(wallet))
  await Promise.all([keepSettings(wallet, POWER), world.fund('monad', evmAddress, '50')])
  await context.route(/^https:\/\/\w+\.site\.example\/$/, (route) =>
    route.fulfill({ contentType: 'text/html', body: SITE }),
  )
  const [shop, otherTab, stranger] = [
    await open(SHOP),
    await open(SHOP),
    await open('https://stranger.site.example'),
  ]

  await shop.addScriptTag({ content: await libraries })

  const run = (code: string, page = shop) =>
    page.evaluate(`(${code}).catch((error) => error.code ?? error.message)`)
  const rpc = (method: string, ...params: unknown[]) => `evm.request(${JSON.stringify({ method, params })})`
  const press = (name: string) => (window: Page) => window.getByRole('button', { name, exact: true }).click()
  /** The site's answer, once the person has dealt with the window and it has closed. */
  async function asking(code: string, person: (window: Page) => Promise<unknown>) {
    const opened = context.waitForEvent('page')
    const dealtWith = opened.then((window) => Promise.all([window.waitForEvent('close'), person(window)]))
    const [answer] = await Promise.all([run(code), dealtWith])
    return answer
  }

  expect(await run(rpc('personal_sign', '0x68', evmAddress))).toBe(4100)
  expect(await run(rpc('wallet_switchEthereumChain', { chainId: '0x8f' }))).toBeNull()
  const connected = await asking('site.connectEvm()', async (window) => {
    await window.getByText('shop.site.example has a request').waitFor()
    await photograph(window, 'extension-unlock')
    await unlock(window)
    await window.getByRole('radio', { name: /^Daily limit/ }).click()
    await photograph(window, 'extension-connect')
    await press('Connect')(window)
  })
  const address = evmAddress.toLowerCase()
  expect(connected).toEqual([evmAddress])
  await expect
    .poll(() => otherTab.evaluate('heard'))
    .toEqual([
      ['chainChanged', '0x8f'],
      ['accountsChanged', [address]],
    ])
  expect([await run(rpc('eth_accounts'), stranger), await stranger.evaluate('heard')]).toEqual([[], []])

  const pay = rpc('eth_sendTransaction', { from: evmAddress, to: TILL, value: '0xde0b6b3a7640000' })
  const closed = await asking(pay, async (window) => {
    await window.getByText(SHOP).waitFor()
    await window.close()
  })
  expect(closed).toBe(4001)
  const opened = context.waitForEvent('page')
  void run(pay, otherTab).catch(() => undefined)
  const forgotten = await opened
  await forgotten.getByText(SHOP).waitFor()
  const next = asking(rpc('personal_sign', '0x4869', evmAddress), press('Reject'))
  await otherTab.close()
  expect([await next, forgotten.isClosed()]).toEqual([4001, true])
  // The site moves to another network while the person reads: the payment stays on the one that is shown.
  const hash = await asking(pay, async (window) => {
    await run(rpc('wallet_switchEthereumChain', { chainId: '0x1' }))
    await window.getByText('What changes in your wallet').waitFor()
    await photograph(window, 'extension-pay')
    await press('Approve')(window)
  })
  expect(hash).toMatch(/^0x[\da-f]{64}$/)
  await run(rpc('wallet_switchEthereumChain', { chainId: '0x8f' }))
  await expect.poll(() => run(rpc('eth_getBalance', TILL, 'latest'))).toBe('0xde0b6b3a7640000')

  await asking(`site.pay('${TILL}', '2')`, press('Approve'))
  await expect.poll(() => run(rpc('eth_getBalance', TILL, 'latest'))).toBe('0x29a2241af62c0000')

  const signature = (await asking(rpc('personal_sign', evmAddress, '0x4869'), press('Approve'))) as Hex
  expect(await verifyMessage({ address: evmAddress as Hex, message: 'Hi', signature })).toBe(true)

  const connect = `solana.features['standard:connect'].connect`
  expect(await run(`${connect}({ silent: true })`)).toEqual({ accounts: [] })
  expect(await asking(`${connect}().then(({ accounts }) => accounts[0].address)`, press('Connect'))).toBe(
    solanaAddress,
  )
  const signed = await asking(
    `solana.features['solana:signMessage']
      .signMessage({ account: solana.accounts[0], message: new TextEncoder().encode('Hi') })
      .then(([{ signature }]) => [...signature])`,
    press('Approve'),
  )
  expect(
    ed25519.verify(Uint8Array.from(signed as number[]), Buffer.from('Hi'), base58ToBytes(solanaAddress)),
  ).toBe(true)

  const nearAccounts = 'site.connectNear().then((wallet) => (near = wallet).getAccounts())'
  expect(await asking(nearAccounts, press('Connect'))).toMatchObject([{ accountId: nearAddress }])
  const signIn = `near.signMessage({ message: 'Hi', recipient: 'shop.site.example', nonce: new Uint8Array(32) })`
  expect(await asking(signIn, press('Reject'))).toBe(4001)
  expect(await asking(signIn, press('Approve'))).toMatchObject({ accountId: nearAddress })

  // Two payments whose broadcasts get no answer.
  await Promise.all([world.fund('near', nearAddress, '5'), world.fund('near', 'till.near', '1')])
  world.fault('near', { on: 'broadcast_tx_commit', acceptThenDrop: true })
  const actions = [{ type: 'Transfer', params: { deposit: String(10n ** 24n) } }]
  const outcome = await asking(
    `near.signAndSendTransaction(${JSON.stringify({ receiverId: 'till.near', actions })})`,
    async (window) => {
      await press('Approve')(window)
      await window.getByLabel('Wallet password').fill(PASSWORD)
      await look(window, 'extension-near')
      await press('Approve')(window)
    },
  )
  expect(outcome).toMatchObject({ status: { SuccessValue: '' } })
  expect(world.feature('near').balance('till.near')).toBe(2n * 10n ** 24n)

  await world.fund('solana', solanaAddress, '1')
  world.fault('solana', FAULTS.sentThenDropped)
  const { ledger } = await world.solana()
  const [me, till] = [solanaAddress as never, someone()]
  const { transaction } = build(me, [paySol(me, till, SOL / 100n)], ledger.blockhash(true))
  const sent = await asking(
    `solana.features['solana:signAndSendTransaction']
      .signAndSendTransaction({
        account: solana.accounts[0],
        transaction: Uint8Array.from(atob('${transaction}'), (byte) => byte.charCodeAt(0)),
      })
      .then(([{ signature }]) => signature.length)`,
    press('Approve'),
  )
  expect(sent).toBe(64)
  expect(ledger.svm.getBalance(till)).toBe(SOL / 100n)

  await run('site.disconnectEvm()')
  expect(await run(rpc('eth_accounts'))).toEqual([])

  await wallet.goto(`${home}/index.html`)
  await wallet.getByRole('button', { name: 'Settings' }).first().click()
  const line = wallet.getByRole('group', { name: SHOP })
  await line.scrollIntoViewIfNeeded()
  await expect.poll(() => line.innerText()).toMatch(/^(?!.*0x).*NEAR\s.* · Solana\s/s)
  await photograph(wallet, 'extension-sites')
  await wallet.getByRole('button', { name: /^shop\.site/ }).click()
  await wallet.getByRole('button', { name: 'Revoke', exact: true }).first().click()
  await wallet.getByText('No site is connected through the extension.').waitFor()
  await expect
    .poll(() => shop.evaluate('[heard.at(-1), solana.accounts]'))
    .toEqual([['accountsChanged', []], []])
  expect(await run(pay)).toBe(4100)

  await wallet.goto(`${home}/index.html?zelvarApprove=gone`)
  await wallet.getByText('This request no longer waits.').waitFor()
})
