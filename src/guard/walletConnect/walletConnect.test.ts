/*
 * Runs the wallet's side of WalletConnect against a simulated relay and simulated sites, from the
 * pasted link to the answer that the site hears. `propose` brings a site's proposal to the sheet,
 * `connect` also approves it and returns an `ask` for sending requests, and the tests then approve
 * or reject through the queue as the person would. The kit, the queue, the wallet store and the
 * stored records are shared by the tests, so a kit is started before each one and ended after it.
 * The fake IndexedDB is imported first, so that it is in place before another module looks for it.
 */
import 'fake-indexeddb/auto'

import { ed25519 } from '@noble/curves/ed25519.js'
import { getBase58Decoder, getBase58Encoder, getTransactionDecoder } from '@solana/kit'
import { type Hex, recoverMessageAddress, toHex } from 'viem'
import { createSiweMessage } from 'viem/siwe'
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { walletConnect } from '#config/deployment/connections.ts'
import { answerRequest, setConnectChoice } from '#guard/permissions/resolutions.ts'
import { grantOf } from '#guard/permissions/sitePermissions.ts'
import { approveSiteCall, rejectSiteCall } from '#guard/pipeline/sitePipeline.ts'
import { useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'
import { SOL, build, paySol, someone } from '#guard/solana/testing/transactions.ts'
import { nextOnSheet } from '#guard/testing/nextOnSheet.ts'
import { sitesWorld } from '#guard/testing/sitesWorld.ts'
import { kvStore } from '#lib/kvStore.ts'
import { readLocalFlag } from '#lib/localFlag.ts'
import { pause } from '#lib/pause.ts'
import type { TestRequest } from '#world/testSite/requests.ts'
import { type SiteIdentity, openSiteClient } from '#world/walletConnect/siteClient.ts'

import { openKit } from './openKit.ts'
import { parseWalletConnectLink } from './parseWalletConnectLink.ts'
import { useWalletConnect } from './useWalletConnect.ts'
import { wcPeerOf, wcSiteOrigin } from './wcPeer.ts'
import { disconnect, endAllSessions, init, listenForSites, pair } from './walletConnect.ts'

const here = sitesWorld(['walletConnect', 'testSite'])
const SHOP = 'https://shop.example'
const STRANGER = '0x1111111254EEB25477B68fb85Ed929f73A960582'

let worldOrigin = ''
beforeAll(async () => {
  worldOrigin = (await here.world.listen()).origin
  // Set before the first `init`, which runs in `beforeEach`, so that the kit finds the simulated
  // relay. Replacing "http" with "ws" also suits a secure origin: "https" becomes "wss".
  walletConnect.relayUrl = `${worldOrigin.replace('http', 'ws')}/x/wc-relay`
})
beforeEach(init)
afterEach(async () => {
  // The kit goes first, because ending it also stops its writing. Cleared the other way round, the
  // storage could receive records of this test again and hand them to the next.
  await endAllSessions()
  await kvStore.clear()
})

/**
 * A function, so that `expect.poll(queue)` reads the present queue at each try and not the one
 * from the start.
 */
const queue = () => useSiteQueue.getState().queue
/** What the site hears, also when that is an error. */
const settled = (asked: Promise<unknown>) => asked.catch((error: unknown) => error)

/**
 * Resolves once the proposal is on the sheet, still undecided. `session` is the site's raw promise
 * and rejects on a refusal, while `answer` turns the refusal into a value.
 */
async function propose(differences: Partial<SiteIdentity> = {}, chains = ['eip155:8453'], solana = true) {
  // A difference given as undefined still replaces the default: `{ verdict: undefined }` is a site
  // without a verdict. The same object goes to the client and back to the test, which can change
  // the verdict while the session lasts.
  const identity = { name: 'Shop', claims: SHOP, verdict: { origin: SHOP }, ...differences }
  const { client, propose, close } = await openSiteClient(worldOrigin, identity)
  onTestFinished(close)
  const { uri, session } = await propose(chains, solana)
  // Taken before anything is awaited, so that a refusal already has a handler and doesn't count as
  // an unhandled rejection.
  const answer = settled(session)
  // The spaces stand for a carelessly copied link; `pair` has to trim them.
  await pair(` ${uri} `)
  return { client, identity, session, answer, proposal: await nextOnSheet() }
}

async function connect(differences?: Partial<SiteIdentity>, chains?: string[]) {
  const { proposal, session, ...site } = await propose(differences, chains)
  // The choice must be in place before the approval, which makes the grant from it.
  setConnectChoice(proposal.id, {
    level: 'full',
    dailyCapUsd: 200,
    allowApprovals: true,
    onlyChain: undefined,
  })
  await approveSiteCall(proposal.id)
  // Can be awaited only after the approval: the site's promise stays open until the wallet has
  // decided.
  const { request, ...rest } = await session
  // Errors come back as values too, so a test compares `{ code, message }` with `toEqual` instead
  // of catching.
  return { ...site, ...rest, ask: (method: string, params: unknown) => settled(request(method, params)) }
}

/**
 * Approves without the second argument, so a request that demands an acknowledgement stays on the
 * sheet.
 */
const approveNext = async () => approveSiteCall((await nextOnSheet()).id)

test('a session stays with the account that opened it, also through a lock', async () => {
  const { account, other } = here
  const site = await connect()
  expect(useWalletConnect.getState().sessions).toMatchObject([
    { topic: site.topic, name: 'Shop', url: SHOP, evm: account.evmAddress, solana: account.solanaAddress },
  ])
  expect(grantOf(`wc|${site.topic}`)).toMatchObject({ origin: SHOP, originVerified: true, level: 'full' })
  expect(JSON.stringify(await kvStore.get('zelvar-wc:wc@2:client:0.3//session'))).toContain(site.topic)

  // Locking takes the accounts out of the store, so there is nothing to sign with when the request
  // arrives.
  useWalletStore.setState({ status: 'locked', accounts: [], account: null })
  const signature = site.ask('personal_sign', [account.evmAddress, toHex('hello')])
  // Waits until the kit has stored the request. Unlocking earlier would let the test pass without
  // a request ever having met a locked wallet.
  await expect
    .poll(async () => JSON.stringify(await kvStore.get('zelvar-wc:wc@2:client:0.3//request')))
    .toContain(toHex('hello'))
  // The wallet opens with the other account selected. The signature must still come from the
  // account that the session was opened with, not from the current one.
  useWalletStore.setState({ status: 'unlocked', accounts: [account, other], account: other })
  await approveNext()
  const signer = await recoverMessageAddress({ message: 'hello', signature: (await signature) as Hex })
  expect(signer).toBe(account.evmAddress)
})

test('beside a sealed answer the relay hears nothing of what was signed', async () => {
  const site = await connect()
  const answer = site.ask('personal_sign', [here.account.evmAddress, toHex('hello')])
  await approveNext()
  expect(await answer).toMatch(/^0x/)
  const heard = here.world.feature('walletConnect').overheard.at(-1)
  // `toEqual` fails on an additional field that has a value, so a hash or an address sent openly
  // beside the sealed message would be noticed here.
  expect(heard).toEqual({ topic: site.topic, tag: 1109, ttl: 300, prompt: false })
})

test('Solana’s messages and signatures travel in base58', async () => {
  const site = await connect()
  await here.world.fund('solana', site.solana, '2')
  const bytes = (text: string) => Uint8Array.from(getBase58Encoder().encode(text))
  // The request is already on its way when this is called, since `site.ask` runs while the
  // arguments are evaluated. The check is made with the raw key and signature, so a signature in
  // another encoding than base58 fails.
  const isSigned = async (answer: Promise<unknown>, message: Uint8Array) => {
    await approveNext()
    const { signature } = (await answer) as { signature: string }
    return ed25519.verify(bytes(signature), message, bytes(site.solana))
  }

  const hello = new TextEncoder().encode('hello')
  const message = getBase58Decoder().decode(hello)
  expect(await isSigned(site.ask('solana_signMessage', { message, pubkey: site.solana }), hello)).toBe(true)
  const owner = site.solana as ReturnType<typeof someone>
  const payment = build(owner, [paySol(owner, someone(), SOL / 10n)])
  const answer = site.ask('solana_signTransaction', { transaction: payment.transaction })
  expect(await isSigned(answer, payment.message)).toBe(true)
  const { transaction } = (await answer) as { transaction: string }
  // The transaction travels in base64, unlike the signature beside it. The decoder gives null for
  // a slot that isn't signed, so this shows that the returned transaction carries the owner's
  // signature itself.
  expect(getTransactionDecoder().decode(Buffer.from(transaction, 'base64')).signatures[owner]).not.toBeNull()
})

test('what the session doesn’t cover is refused without the person', async () => {
  const site = await connect()
  const refusals = [
    [
      'personal_sign',
      ['0x68', STRANGER],
      'The app asked to sign as 0x1111…0582, but this session is connected to',
    ],
    ['eth_signTypedData_v4', [STRANGER, '{}'], 'The app asked to sign as 0x1111…0582'],
    ['eth_sendTransaction', [{ from: ` ${site.evm}` }], "The app sent a malformed 'from' address."],
    ['solana_signMessage', { message: '2g', pubkey: 'Somebody' }, 'The app asked to sign as Somebo…, but'],
  ] as const
  // One after the other, because the store's `error` holds a single message and the next refusal
  // replaces it. The site and the person get the same reason. The space before the address in the
  // third case is enough to make it malformed.
  for (const [method, params, reason] of refusals) {
    expect(await site.ask(method, params)).toEqual({ code: 4100, message: expect.stringContaining(reason) })
    expect(useWalletConnect.getState().error).toContain(`from Shop. ${reason}`)
  }
  // Changes the verdict of a site that is already connected: the check is made for each request,
  // not just when connecting.
  site.identity.verdict = { origin: SHOP, isScam: true }
  expect(await site.ask('personal_sign', ['0x68', site.evm])).toEqual({
    code: 4100,
    message: "Refused: WalletConnect's Verify service lists this site as a scam.",
  })
  // An empty queue shows that none of the refused requests stayed on the sheet.
  expect(queue()).toEqual([])
})

test('requests wait side by side, and the site hears a rejection and a failure apart', async () => {
  const site = await connect()
  const first = site.ask('personal_sign', ['0x68', site.evm])
  const { id } = await nextOnSheet()
  const second = site.ask('eth_signTypedData_v4', [site.evm, '{}'])
  await expect.poll(() => queue().length).toBe(2)
  // Rejecting by `id` takes away the first request alone, so `approveNext` then meets the second.
  // That one is approved but fails, as `{}` is no readable typed data. Both answers have the code
  // 5000, and only the message tells them apart.
  await rejectSiteCall(id)
  await approveNext()
  expect(await first).toEqual({ code: 5000, message: 'User rejected.' })
  expect(await second).toEqual({ code: 5000, message: expect.stringContaining("can't be read") })
})

// 0x2105 is 8453, the network that `connect` asks for by default, so switching to it succeeds with
// null. 0x1 is network 1, outside what the site proposed, and 0x7e7 is 2023; both give 4902, but
// with different advice.
test.each([
  ['wallet_switchEthereumChain', '0x2105', null],
  ['wallet_switchEthereumChain', '0x1', { code: 4902, message: expect.stringContaining('Connect again') }],
  ['wallet_switchEthereumChain', '0x7e7', { code: 4902, message: expect.stringContaining('in Settings') }],
  ['wallet_addEthereumChain', '0x1', { code: 4200, message: expect.stringContaining('not from a site') }],
])('%s to %s is answered without the person', async (method, chainId, answer) => {
  const site = await connect()
  expect(await site.ask(method, [{ chainId }])).toEqual(answer)
  expect(queue()).toEqual([])
})

// Both rows sign in with the same message, whose domain fits the address that the site claims. The
// verdict alone makes the difference: without one, the claimed address proves nothing and the
// sheet warns.
test.each([
  ['a verified site', { origin: SHOP }, undefined],
  ['a site that nobody vouches for', undefined, [expect.stringContaining('can’t confirm')]],
])('a sign-in of %s', async (_, verdict, danger) => {
  const site = await connect({ verdict })
  const fields = {
    chainId: 8453,
    domain: 'shop.example',
    uri: SHOP,
    nonce: 'abcdefgh',
    version: '1',
  } as const
  // Left without an answer, since the test looks at the warning and not at the signature.
  void site.ask('personal_sign', [
    site.evm,
    toHex(createSiweMessage({ ...fields, address: site.evm as Hex })),
  ])
  expect((await nextOnSheet()).meta.danger).toEqual(danger)
})

test('an impersonator is judged by where it is, and connects only after the person’s tick', async () => {
  // Only the claim differs: the verdict still names the shop's address, and that is the origin the
  // wallet has to go by.
  const { proposal, session } = await propose({ claims: 'https://kuru.io' })
  expect(proposal.call).toMatchObject({ origin: SHOP, originVerified: true, peer: { badge: 'mismatch' } })
  expect(proposal.meta.danger).toEqual([expect.stringContaining(`the connection comes from ${SHOP}`)])
  await expect
    .poll(() =>
      queue()[0]
        ?.reputation?.findings.map(({ text }) => text)
        .join(),
    )
    .not.toMatch(/claims/)
  // An approval without the acknowledgement changes nothing and leaves the proposal on the sheet.
  // The second call passes true for the person's tick.
  await approveSiteCall(proposal.id)
  expect(queue()).toHaveLength(1)
  await approveSiteCall(proposal.id, true)
  expect(grantOf(`wc|${(await session).topic}`)).toMatchObject({ origin: SHOP, originVerified: true })
})

// A name that contains the wallet's own gives way to the site's host, while the same word in the
// path does no harm. A bare host is read as an https address. When the address can't be read
// either, the name becomes "dApp" and the origin stays empty.
test.each([
  ['Lantern shop', SHOP, 'Lantern shop', SHOP],
  ['ZELVAR Security', SHOP, 'shop.example', SHOP],
  ['ZELVAR', 'zelvar-help.example', 'zelvar-help.example', 'https://zelvar-help.example'],
  ['Lantern shop', `${SHOP}/ZELVAR?visit=2`, 'Lantern shop', SHOP],
  ['ZELVAR', 'ZELVAR Wallet', 'dApp', ''],
  ['', SHOP, 'shop.example', SHOP],
])('a site that calls itself "%s" at "%s" is called %s', (name, url, shown, origin) => {
  const peer = wcPeerOf({ name, url }, { verified: { validation: 'UNKNOWN', origin: url } })
  expect([peer.name, wcSiteOrigin(peer)]).toEqual([shown, origin])
})

// The site asks for an EVM network as well, yet an account with nothing but a Solana address can
// connect and be asked to sign.
test('an imported Solana account connects with what it has', async () => {
  const account = { ...here.account, id: 'imported:sol', evmAddress: '' }
  useWalletStore.setState({ accounts: [account], account })
  const site = await connect()
  expect([site.evm, site.solana]).toEqual(['', account.solanaAddress])
  const answer = site.ask('solana_signMessage', { message: '2g', pubkey: site.solana })
  expect((await nextOnSheet()).call.account?.id).toBe(account.id)
  await rejectSiteCall(queue()[0]?.id ?? '')
  expect(await answer).toMatchObject({ code: 5000 })
})

test('after a reload the sites are heard as soon as an account is open', async () => {
  const site = await connect()
  // Stops the kit and leaves its records, as a closed page does.
  here.world.feature('walletConnect').refusePublishing(true)
  await endAllSessions()
  here.world.feature('walletConnect').refusePublishing(false)
  // Sent while no kit runs in the wallet, so it has to be picked up by the one that
  // `listenForSites` starts.
  void site.ask('personal_sign', ['0x68', site.evm])
  expect(readLocalFlag('zelvar-wc-connected')).toBe(true)
  // The returned function ends the listening. Without it, a kit stopped at the end of this test
  // could be started again after `RESUME_MS`, in the middle of another one.
  onTestFinished(listenForSites())
  expect((await nextOnSheet()).call.origin).toBe(SHOP)
})

// The first row also decodes "%3A" to a colon, the second strips a doubled "/wc". The third has a
// `requestId` but not the path, so it is an ordinary address and gives null.
test.each([
  ['https://app.example/wc?uri=wc%3Aabc', 'wc:abc', 'https://app.example/'],
  ['https://app.example/wc/wc?requestId=1&sessionTopic=ab', '', 'https://app.example/'],
  ['https://app.example/?requestId=1', undefined, undefined],
])('the link %s leads to the connected sites', (link, uri, cleanUrl) => {
  const read = parseWalletConnectLink(new URL(link))
  expect([read?.uri, read?.cleanUrl]).toEqual([uri, cleanUrl])
})

test.each([
  ['is a known scam', { verdict: { origin: SHOP, isScam: true } }, 'eip155:1', 'known scam'],
  ['wants only a network that the wallet lacks', {}, 'eip155:987654', 'doesn’t offer'],
])('a site that %s is rejected through the kit, even when approved', async (_, identity, chain, notice) => {
  // Without Solana, the one chain in the row is all that the site asks for, so an unknown chain
  // leaves nothing to connect with.
  const { proposal, answer } = await propose(identity, [chain], false)
  // The person agrees to everything here, to show that no acknowledgement gets such a site
  // connected.
  answerRequest(proposal.id, { repAck: true })
  await approveSiteCall(proposal.id, true)
  expect(await answer).toMatchObject({ code: 5000 })
  expect(useSiteQueue.getState().notice?.why).toContain(notice)
  expect(useWalletConnect.getState().sessions).toEqual([])
})

test.each(['site', 'person', 'wipe'] as const)(
  'a session that the %s ends leaves nothing waiting',
  async (who) => {
    const site = await connect()
    void site.ask('personal_sign', ['0x68', site.evm])
    await nextOnSheet()
    // All three ways are expected to end alike: no request on the sheet, no session in the store,
    // and none left at the site's own client.
    const ends = {
      site: site.disconnect,
      person: () => disconnect(site.topic),
      wipe: () => sessionHooks.wipe.run(9000),
    }
    await ends[who]()
    await expect
      .poll(() => [queue(), useWalletConnect.getState().sessions, site.client.session.keys])
      .toEqual([[], [], []])
    // A wipe deletes the grants with everything else.
    expect(who === 'wipe' || grantOf(`wc|${site.topic}`) === undefined).toBe(true)
  },
)

test('a second goodbye, as after a double tap, is no error of either page', async () => {
  const [one, other] = [await connect(), await connect()]
  // Two sites, one ended twice from its side and one twice from the wallet's. The second call
  // starts before the first has finished, so it can still find the session active.
  const ends = [one.disconnect, one.disconnect, () => disconnect(other.topic), () => disconnect(other.topic)]
  const unheard = vi.fn<() => void>()
  process.on('unhandledRejection', unheard)
  onTestFinished(() => void process.off('unhandledRejection', unheard))
  // `allSettled` takes in the failures of these calls themselves. What the listener could still
  // hear are rejections inside the kit that nobody handles.
  await Promise.allSettled(ends.map((end) => end()))
  await expect
    .poll(() => [useWalletConnect.getState().sessions, one.client.session.keys, other.client.session.keys])
    .toEqual([[], [], []])
  expect(unheard).not.toHaveBeenCalled()
})

test('a message that the relay refuses again is no error of the page', async () => {
  const relay = here.world.feature('walletConnect')
  // A kit of its own, opened beside the one from `beforeEach`, because the test publishes through
  // the kit's relayer directly.
  const { kit, close } = await openKit(() => true)
  onTestFinished(close)
  const unheard = vi.fn<() => void>()
  process.on('unhandledRejection', unheard)
  onTestFinished(() => void process.off('unhandledRejection', unheard))
  relay.refusePublishing(true)
  onTestFinished(() => relay.refusePublishing(false))
  const before = relay.overheard.length
  void kit.core.relayer.publish('a topic', 'sealed')
  // Two more messages: the first attempt and one repeat. The relay lists them although it refuses
  // them.
  await expect.poll(() => relay.overheard.length).toBe(before + 2)
  // An unhandled rejection is reported a little after it happens; checking at once would miss it.
  await pause(100)
  expect(unheard).not.toHaveBeenCalled()
})

test('a request that was being carried out when the page closed comes back with a warning', async () => {
  const site = await connect()
  void site.ask('eth_sendTransaction', [{ from: site.evm, to: STRANGER, value: '0x1' }])
  const { id, meta } = await nextOnSheet()
  expect(meta.danger).toBeUndefined()
  // Being busy for a moment is what marks the request as begun; nothing is approved or paid here.
  // It is set free again so that the queue isn't blocked when the request returns.
  useSiteQueue.setState({ busyId: id })
  useSiteQueue.setState({ busyId: undefined })
  // Stops the kit and leaves its records, as a closed page does.
  here.world.feature('walletConnect').refusePublishing(true)
  await endAllSessions()
  here.world.feature('walletConnect').refusePublishing(false)
  await init()
  expect((await nextOnSheet()).meta.danger).toEqual([
    expect.stringContaining('You approved this request before'),
  ])
})

test('a proposal and a request leave the sheet when they expire', async () => {
  const site = await connect()
  void site.ask('personal_sign', ['0x68', site.evm])
  await nextOnSheet()
  await propose()
  await expect.poll(() => queue().length).toBe(2)
  // The clock jumps 20 minutes ahead and then stands still. Timers go on in real time, so the poll
  // waits for the expiry to be noticed.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 20 * 60_000)
  onTestFinished(() => clock.mockRestore())
  await expect.poll(queue).toEqual([])
})

test('a hurried Approve gives the test site every payment, allowance and sign-in, and nothing else', async () => {
  const site = await connect({}, ['eip155:143'])
  await here.world.fund('monad', site.evm, '25')
  await here.world.fund('monad', site.evm, '100', 'USDC')
  await here.world.fund('solana', site.solana, '2')
  const query = new URLSearchParams({ evm: site.evm, solana: site.solana, origin: SHOP })
  const requests = (await (await fetch(`/x/site/requests?${query}`)).json()) as TestRequest[]
  const unsubscribe = useSiteQueue.subscribe(({ queue: [entry], busyId }, before) => {
    // Acts only when a site's entry appears where there was none before. Later changes to that
    // entry, such as its reputation arriving, don't approve it a second time.
    if (!entry?.site || before.queue[0]?.site || busyId) return
    // One approval without an acknowledgement, as by someone who doesn't read. What is still
    // waiting after that gets rejected, so that the loop below receives an answer.
    void approveSiteCall(entry.id).then(() => rejectSiteCall(entry.id))
  })
  onTestFinished(unsubscribe)
  const signed: string[] = []
  for (const { title, method, params } of requests) {
    // A refusal is an object with a `code`. `Object()` lets the check work for strings and for
    // null too, which count as granted.
    if (!Object.hasOwn(Object(await site.ask(method, params)) as object, 'code')) signed.push(title)
    // The sheet has to be empty before the next request, or the subscription above wouldn't see it
    // as a new entry.
    await expect.poll(queue).toEqual([])
  }
  expect(signed).toEqual(
    requests
      .filter(({ truth, isPayment, takesPassword }) => (!truth || isPayment) && !takesPassword)
      .map(({ title }) => title),
  )
  // Fixes the number as well, since two empty lists would also be equal.
  expect(signed).toHaveLength(6)
})
