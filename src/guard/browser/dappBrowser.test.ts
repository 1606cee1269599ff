/*
 * Plays a web page against the browser code, with a fake native shell underneath. `call` fires the
 * shell's request event, the request runs through routing and the approval queue, and the answer
 * comes back through the fake `resolve` to the promise that `call` returned. `approved` does the
 * same and also plays the person who agrees. The tests share the listeners, the waiting replies
 * and the log of plugin calls, and before each one the session is wiped and the shop's page opened
 * again.
 */
import 'fake-indexeddb/auto'

import { type Hex, createWalletClient, custom, parseEther, recoverMessageAddress, toHex } from 'viem'
import { base } from 'viem/chains'
import { beforeEach, expect, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { setConnectChoice } from '#guard/permissions/resolutions.ts'
import { grantOf } from '#guard/permissions/sitePermissions.ts'
import { approveSiteCall, rejectSiteCall } from '#guard/pipeline/sitePipeline.ts'
import { useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'
import { nextOnSheet } from '#guard/testing/nextOnSheet.ts'
import { sitesWorld } from '#guard/testing/sitesWorld.ts'
import { asRecord } from '#lib/asValue.ts'
import { FAULTS } from '#world/faults.ts'

import type { BrowserReply } from './browserPlugin.ts'
import { openBrowser } from './dappBrowser.ts'
import { disconnectOrigin } from './disconnectOrigin.ts'
import { useDappBrowser } from './useDappBrowser.ts'

const here = sitesWorld()
const SHOP = 'https://shop.example'
const STRANGER = '0x1111111254EEB25477B68fb85Ed929f73A960582'

const listeners = new Map<string, (data: unknown) => void>()
const replies = new Map<string, (reply: unknown) => void>()
/**
 * `calls` logs what the app asks of the shell, apart from `resolve`; `losesReplies` makes
 * `resolve` fail.
 */
const plugin = { calls: [] as string[], losesReplies: false }
vi.stubGlobal('Capacitor', {
  isNativePlatform: () => true,
  getPlatform: () => 'android',
  isPluginAvailable: () => true,
  // The browser code registers its listeners once for the whole run, so this map must not be
  // cleared between tests.
  nativeCallback: (_: string, __: string, { eventName }: { eventName: string }, hear: () => void) =>
    listeners.set(eventName, hear),
  nativePromise: async (_: string, method: string, options: BrowserReply) => {
    // Logged as plain text: an emit with namespace evm, event accountsChanged and data [] reads
    // "emit evm accountsChanged []".
    if (method !== 'resolve') return plugin.calls.push([method, ...Object.values(options)].join(' '))
    // Throws before the page's promise is touched, so a later try can still settle it.
    if (plugin.losesReplies) throw new Error('The web view is busy.')
    // An error settles the promise like a result does, so tests compare errors with `toEqual` and
    // don't catch them.
    return replies.get(options.id)?.(JSON.parse(options.errorJson ?? options.resultJson ?? ''))
  },
})

beforeEach(async () => {
  // The wipe goes first because it also closes the browser, and the log is emptied last so that
  // this setup doesn't show up in it.
  await sessionHooks.wipe.run(1000)
  openBrowser(`${SHOP}/cart`, 8453)
  Object.assign(plugin, { calls: [], losesReplies: false })
})

/** A call of the page, by "namespace method"; gives its result or its error. */
function call(name: string, params: unknown = [], origin: unknown = SHOP): Promise<unknown> {
  const [ns, method] = name.split(' ')
  const id = crypto.randomUUID()
  return new Promise((resolve) => {
    // The reply is looked up by this id, so it has to be in the map before the event goes out.
    replies.set(id, resolve)
    listeners.get('request')?.({ id, origin, ns, method, paramsJson: JSON.stringify(params) })
  })
}

async function approved(name: string, params?: unknown): Promise<unknown> {
  // Not awaited yet: the answer comes after the approval below, so waiting here would hang.
  const answer = call(name, params)
  const { id } = await nextOnSheet()
  setConnectChoice(id, { level: 'full', dailyCapUsd: 200, allowApprovals: true, onlyChain: undefined })
  await approveSiteCall(id)
  return answer
}

const queue = () => useSiteQueue.getState().queue

// None of the three origins starts with https, which is checked before the namespace, so the call
// is refused without reaching the sheet.
test.each(['http://shop.example', '', null])('a page at %j gets nothing', async (origin) => {
  expect(await call('evm eth_requestAccounts', [], origin)).toEqual({
    code: 4100,
    message: 'ZELVAR only connects to secure (https) sites.',
  })
})

test('each namespace connects by itself, and a disconnect ends all three and what still waits', async () => {
  const { evmAddress, solanaAddress, nearAddress } = here.account
  expect(await approved('evm eth_requestAccounts')).toEqual([evmAddress.toLowerCase()])
  // The EVM connection gives Solana nothing: this is refused at once, with nobody asked.
  expect(await call('solana signMessage', 'aGk=')).toMatchObject({ code: 4100 })
  expect(await approved('solana connect')).toEqual({ publicKey: solanaAddress })
  expect(await approved('near signIn')).toMatchObject([{ accountId: nearAddress }])
  expect(await approved('solana signMessage', 'aGk=')).toMatchObject({ publicKey: solanaAddress })
  // The page was told the EVM address in lower case, but the stored record keeps the wallet's own
  // spelling.
  expect(JSON.parse(localStorage.getItem('zelvar-dapp-conns') ?? '')).toEqual({
    [SHOP]: {
      evmAccounts: [evmAddress],
      solanaAccount: solanaAddress,
      nearAccount: nearAddress,
      chainId: 8453,
    },
  })

  // The request is parked before `call` returns, as nothing on the way there waits, so the
  // disconnect finds it.
  const waiting = call('evm personal_sign', ['0x68', evmAddress])
  disconnectOrigin(SHOP)
  expect(await waiting).toMatchObject({ code: 4100 })
  expect(plugin.calls.slice(-2)).toEqual(['emit evm accountsChanged []', 'emit solana disconnect null'])
  expect([queue(), grantOf(`app|${SHOP}`), await call('near getAccounts')]).toEqual([[], undefined, []])
})

test('whoever leaves with one namespace stays with the others, and the grant goes with the last', async () => {
  const { solanaAddress } = here.account
  // One after the other, because `approved` takes whatever is next on the sheet.
  for (const name of ['evm eth_requestAccounts', 'solana connect', 'near signIn']) await approved(name)
  await call('evm wallet_revokePermissions', [{ eth_accounts: {} }])
  expect(plugin.calls.at(-1)).toBe('emit evm accountsChanged []')
  // Solana connects again through `call`, without an approval, which shows that its connection
  // outlived the EVM one.
  expect([await call('evm eth_accounts'), await call('solana connect')]).toEqual([
    [],
    { publicKey: solanaAddress },
  ])
  // Solana is still connected after this, so the grant stays until its own disconnect.
  await call('near signOut')
  expect(grantOf(`app|${SHOP}`)).toBeDefined()
  await call('solana disconnect')
  expect(grantOf(`app|${SHOP}`)).toBeUndefined()
})

test('a payment keeps its account and network, and is made once when its answer is lost', async () => {
  const { account, other, world } = here
  await approved('evm eth_requestAccounts')
  const hash = call('evm eth_sendTransaction', [{ to: STRANGER, value: toHex(parseEther('0.01')) }])
  // Both the wallet's account and the site's network change while the payment waits; it must use
  // neither of the new values.
  useWalletStore.setState({ account: other })
  await call('evm wallet_switchEthereumChain', [{ chainId: '0x1' }])
  const { id } = await nextOnSheet()
  // The first approval makes the payment but can't deliver the answer, so the reply stays parked.
  // The second has just the answer left to send.
  plugin.losesReplies = true
  await approveSiteCall(id)
  plugin.losesReplies = false
  await approveSiteCall(id)

  // 0x2105 is 8453, the network the payment was made on; the read by hash goes to the site's
  // current network, so it has to be switched back.
  await call('evm wallet_switchEthereumChain', [{ chainId: '0x2105' }])
  expect(await call('evm eth_getTransactionByHash', [await hash])).toMatchObject({
    from: account.evmAddress.toLowerCase(),
    chainId: '0x2105',
  })
  expect(world.requests.filter(({ body }) => body.includes('eth_sendRawTransaction'))).toHaveLength(1)
})

test('viem pays in single transactions, as the wallet has no batches', async () => {
  const request = async ({ method, params }: { method: string; params?: unknown }) => {
    const done = call(`evm ${method}`, params)
    if (method === 'eth_sendTransaction') await approveSiteCall((await nextOnSheet()).id)
    const answer = await done
    // viem expects a provider to throw, while `call` returns errors as values. The code must
    // survive, since viem decides by the error whether to fall back to single transactions.
    if (asRecord(answer)['code']) throw Object.assign(new Error(), answer)
    return answer
  }
  await approved('evm eth_requestAccounts')
  const site = createWalletClient({
    account: here.account.evmAddress as Hex,
    chain: base,
    transport: custom({ request }),
  })
  const calls = [{ to: STRANGER, value: 1n }] as const
  expect((await site.sendCalls({ calls, experimental_fallback: true })).id).toMatch(/^0x/)
})

test('a failed read tells the page the node’s reason, and never the node’s address', async () => {
  expect(await call('evm eth_sendRawTransaction', ['0x00'])).toEqual({
    code: 4001,
    message: expect.stringMatching(/^(?!.*http).*transaction/is),
  })
  // Both endpoints stay busy for many requests, so neither a retry nor the second node can rescue
  // the read.
  const ends = ['base', 'rpc/base'].map((node) => here.world.fault(node, { ...FAULTS.busy, times: 100 }))
  expect(JSON.stringify(await call('evm eth_blockNumber'))).toMatch(/^(?!.*http).*4001/)
  // Ends the faults so that they don't reach the tests that follow.
  for (const end of ends) end()
})

test('another account than the connected one never signs', async () => {
  const { account, other } = here
  await approved('evm eth_requestAccounts')
  // The request does get to the sheet, and approving it gives the refusal instead of a signature.
  expect(await approved('evm personal_sign', ['0x68', other.evmAddress])).toEqual({
    code: 4001,
    message: "That address isn't connected to this site.",
  })
  // Now the connected account itself has left the wallet, so the message names the first ten
  // characters of its address.
  useWalletStore.setState({ accounts: [other], account: other })
  expect(await approved('evm personal_sign', ['0x68'])).toMatchObject({
    message: expect.stringContaining(
      `connected to ${account.evmAddress.slice(0, 10)}…, which is not in this wallet`,
    ),
  })
})

test('the browser steps aside once for two requests, and closing it answers what waits', async () => {
  const rejected = call('evm eth_requestAccounts')
  const closed = call('solana connect')
  // The second request still waits after this, so the browser stays hidden and no "show" is
  // logged.
  await rejectSiteCall((await nextOnSheet()).id)
  expect(await rejected).toEqual({ code: 4001, message: 'User rejected the request' })
  // The page counts as closed before its requests leave the queue, so emptying the queue doesn't
  // show the browser again.
  listeners.get('closed')?.(undefined)
  expect(await closed).toEqual({ code: 4900, message: 'The browser was closed' })
  expect([plugin.calls, queue()]).toEqual([['hide'], []])
})

test('a request to a locked wallet uncovers the lock screen and waits', async () => {
  const { account, other } = here
  await approved('evm eth_requestAccounts')
  plugin.calls = []
  useWalletStore.setState({ status: 'locked', accounts: [], account: null })
  const signature = approved('evm personal_sign', ['hello']) as Promise<Hex>
  expect([plugin.calls, queue()]).toEqual([['hide'], []])
  // Another account is active after the unlock, yet the signature must come from the one the site
  // is connected to.
  useWalletStore.setState({ status: 'unlocked', accounts: [account, other], account: other })
  expect(await recoverMessageAddress({ message: 'hello', signature: await signature })).toBe(
    account.evmAddress,
  )
  // One hide and one show: the view doesn't flash up between the unlock and the approval sheet.
  expect(plugin.calls).toEqual(['hide', 'show'])
})

test('a page that was opened meanwhile doesn’t hear the address that another site got', async () => {
  const connected = approved('evm eth_requestAccounts')
  // The person moves on before approving. The first site's event is then held back, as the open
  // origin no longer matches.
  listeners.get('navigation')?.({ url: 'https://other.example/', origin: 'https://other.example' })
  await connected
  expect(plugin.calls).toEqual(['hide', 'show'])
})

test('a wipe closes the browser and forgets every site', async () => {
  await approved('evm eth_requestAccounts')
  await sessionHooks.wipe.run(1000)
  expect(plugin.calls.at(-1)).toBe('close')
  expect(useDappBrowser.getState()).toMatchObject({ open: false, origin: '' })
  expect(await call('evm eth_accounts')).toEqual([])
})
