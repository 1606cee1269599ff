/*
 * Runs Monero sending from signing to relaying against a simulated world that holds the
 * light-wallet server and the node. `setUp` creates and funds that world and returns helpers to
 * sign, to relay by hash and to list the requests made. A test can then make a server fail, or put
 * another fetch in its place with `proveInProcess`, before the next step. The tests cover amounts
 * and fees, refusals, the fallback from server to node, and which server gets the access header.
 */
import { ed25519 } from '@noble/curves/ed25519.js'
import { keccak_256 } from '@noble/hashes/sha3.js'
import { base58xmr } from '@scure/base'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'

import { backendClient } from '#config/backendClient.ts'
import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import type { MoneroSendParams, MoneroViewCredentials } from '#keyring/core/signRequests.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'
import { fromLittleEndian } from '#lib/bytes/littleEndian.ts'
import { createBackendClient } from '#lib/http/createBackendClient.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { createWorld } from '#world/world.ts'

import { assertPlausibleFee } from './buildMoneroTransaction.ts'
import { getMoneroViewCredentials, relayMonero, signMonero } from './signers.ts'
import { proveInProcess } from './testing/proveInProcess.ts'

// The spy on `backendClient` changes an object that the whole module shares, so it must not
// outlive its test.
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const LWS = 'https://lws.test/mlws'
/**
 * The slash at the end is dropped by `askMoneroServer`, which adds its own before the method.
 */
const NODE = 'https://node.test/x/monero-node/'
const ME = 'hd:w1:0'

/**
 * An empty `fund` leaves the account without money. By default it gets 2 XMR, the figure on which
 * the expected totals rest.
 */
async function setUp(fund = '2') {
  const [world, context] = await Promise.all([createWorld(), testContext()])
  onTestFinished(world.close)
  const [account, friend] = context.accounts()
  if (fund) await world.fund('monero', account?.moneroAddress ?? '', fund)
  proveInProcess(world.fetch)
  // The destination has a space on either side, so every ordinary payment also relies on the
  // trimming in `buildMoneroTransaction`.
  const sign = (changed: Partial<MoneroSendParams> = {}) =>
    signMonero(context, ME, {
      destination: ` ${friend?.moneroAddress} `,
      amountXmr: '0.5',
      sweep: false,
      priority: 1,
      lws: LWS,
      ...changed,
    })
  // Without `monerod` there is no second try, and the light-wallet server's error comes through as
  // it is.
  const relay = async (hash: string, monerod?: string) =>
    relayMonero(context, ME, hash, { lws: LWS, monerod })
  // Keeps only the last part of each URL, which is the method's name.
  const asked = () => world.requests.map(({ url }) => url.replace(/^.*\//, ''))
  return { world, sign, relay, asked }
}

test('a sweep sends all, and its amount is not read', async () => {
  const { sign, asked } = await setUp()
  const { feeXmr, totalSentXmr } = await sign({ sweep: true, amountXmr: 'abc' })
  // The total includes the fee, so a sweep shows the full 2 XMR although less arrives.
  expect(totalSentXmr).toBe('2')
  expect(Number(feeXmr)).toBeGreaterThan(0.00002)
  expect(asked()).toEqual(['get_unspent_outs', 'get_random_outs'])
})

test.each<[string, Partial<MoneroSendParams>, string]>([
  ['an address of nobody', { destination: '4'.repeat(95) }, 'Invalid address'],
  ['nothing', { amountXmr: '0' }, 'Invalid XMR amount'],
  ['less than nothing', { amountXmr: '-1' }, 'Invalid XMR amount'],
  ['no amount', { amountXmr: 'abc' }, 'Invalid XMR amount'],
])('%s is refused before any server is asked', async (_, changed, refusal) => {
  const { sign, asked } = await setUp('')
  await expect(sign(changed)).rejects.toThrow(refusal)
  // An empty list proves the order: address and amount are checked before the outputs are fetched.
  expect(asked()).toEqual([])
})

test('says why there is nothing to spend, or too little', async () => {
  const { world, sign } = await setUp('')
  await expect(sign()).rejects.toThrow(/^No spendable Monero outputs found — .*~20 min after receipt\)\.$/)
  // The account is still empty, but a failed request must be reported as such and not as a lack of
  // outputs.
  world.fault('mlws', { status: 500 })
  await expect(sign()).rejects.toThrow('Light-wallet server rejected get_unspent_outs (500): ')
  const funded = await setUp()
  // Sending 2 out of 2 XMR leaves nothing for the fee.
  await expect(funded.sign({ amountXmr: '2' })).rejects.toThrow("isn't enough spendable XMR")
  // 1,000 times the usual fee.
  await expect(funded.sign({ priority: 4 })).rejects.toThrow(
    /^Refusing to send: the network fee this transaction would pay \(0\.03\d{4} XMR\) is implausibly large\./,
  )
})

const XMR = 10n ** 12n
// Totals and fees in base units: a total of 1 XMR allows 0.03 XMR, and a tenth of that total
// allows 0.02 XMR and not a tenth of the fee.
test.each([
  [XMR, 30_000_000_000n],
  [XMR / 10n, 20_000_000_000n],
])('of a total of %i a fee of %i is the most', (total, most) => {
  expect(() => assertPlausibleFee(most, total)).not.toThrow()
  // One unit above the limit is refused, while the limit itself passes.
  expect(() => assertPlausibleFee(most + 1n, total)).toThrow('implausibly large')
})

test('a subaddress gets the money, and the change comes back', async () => {
  const { world, sign, relay } = await setUp()
  const context = await testContext()
  const own = await getMoneroViewCredentials(context, ME)
  const theirs = await getMoneroViewCredentials(context, 'hd:w1:1')
  const destination = subaddressOf(theirs)
  const { txHash, feeXmr } = await sign({ destination })
  await relay(txHash)
  await world.advance(130_000)
  const receivedAt = async (address: string, viewKey: string) => {
    const body = JSON.stringify({ address, view_key: viewKey })
    const answer = await world.fetch(`${LWS}/get_address_info`, { method: 'POST', body })
    const info = (await answer.json()) as Record<string, string>
    // What the server counts as received includes change, so what was sent has to be subtracted to
    // get the balance.
    return (Number(info['total_received']) - Number(info['total_sent'])) / 1e12
  }
  expect(await receivedAt(destination, theirs.privateViewKey)).toBe(0.5)
  // Of the 2 XMR, 0.5 went to the friend and the fee to the network, which leaves 1.5 less the
  // fee. The comparison allows for rounding, as these are floating-point numbers.
  expect(await receivedAt(own.address, own.privateViewKey)).toBeCloseTo(1.5 - Number(feeXmr), 9)
})

/** The first one that other wallets would offer. */
function subaddressOf({ address, privateViewKey }: MoneroViewCredentials): string {
  const { Point } = ed25519
  const viewKey = Buffer.from(privateViewKey, 'hex')
  // Two 32-bit little-endian numbers: account 0, and address 1 within it. The pair 0 and 0 belongs
  // to the main address.
  const place = Buffer.from([0, 0, 0, 0, 1, 0, 0, 0])
  const offset = keccak_256(Buffer.concat([Buffer.from('SubAddr\0'), viewKey, place]))
  // The public spend key is bytes 1 to 32 of the decoded address, after the network byte. The hash
  // can exceed the group order, so `Fn.create` reduces it before the multiplication.
  const spendPoint = Point.fromBytes(base58xmr.decode(address).slice(1, 33)).add(
    Point.BASE.multiply(Point.Fn.create(fromLittleEndian(offset))),
  )
  // A subaddress has a view point of its own: its spend point multiplied by the account's private
  // view key. That lets the same view key find payments to it.
  const viewPoint = spendPoint.multiply(fromLittleEndian(viewKey))
  const body = Buffer.concat([Uint8Array.of(42), spendPoint.toBytes(), viewPoint.toBytes()])
  // The address ends with the first four bytes of the Keccak hash of all that precedes them, as a
  // checksum.
  return base58xmr.encode(Buffer.concat([body, keccak_256(body).subarray(0, 4)]))
}

test('the node gets what the light-wallet server didn’t take', async () => {
  const { world, sign, relay, asked } = await setUp()
  const { txHash } = await sign()
  world.fault('mlws', { status: 500 })
  await expect(relay(txHash)).rejects.toThrow('Broadcast via light-wallet server failed (500): ')
  // Status 502 counts as silence and 500 as a refusal, but the node would be asked after either.
  // Here it accepts, so `relay` resolves.
  world.fault('mlws', { status: 502 })
  await relay(txHash, NODE)
  expect(asked().slice(-2)).toEqual(['submit_raw_tx', 'sendrawtransaction'])
})

// Each response is read by a single request, since no node is named and a body can't be read
// twice.
test.each([
  ['a page that a network put in the way', new Response('<html>Log in</html>'), Error],
  ['null', Response.json(null), Error],
  [
    'a refusal under a good status',
    Response.json({ status: 'error', error: 'double spend' }),
    ServiceRefusal,
  ],
])('%s is not taken for a yes', async (_, answer, kind) => {
  const { sign, relay } = await setUp()
  const { txHash } = await sign()
  // Replaced only after signing, which still needs real answers about outputs and decoys.
  proveInProcess(async () => answer)
  const trouble = await relay(txHash).catch((error: unknown) => error)
  // Compares the constructor itself, because `instanceof Error` would accept a `ServiceRefusal`
  // too.
  expect((trouble as Error).constructor).toBe(kind)
})

test('a refusal counts only when nobody was silent before it', async () => {
  const { world, sign, relay } = await setUp()
  // Both are built before either is relayed, so they draw on the same money and the second becomes
  // a double spend once the first is out.
  const [first, second] = [await sign(), await sign()]
  await relay(first.txHash)
  const refused = await relay(second.txHash, NODE).catch((error: unknown) => error)
  expect(refused).toBeInstanceOf(ServiceRefusal)
  expect(refused).toMatchObject({ message: 'Node rejected the transaction: double spend' })
  // Now the server drops the connection and the node refuses. The server might have passed the
  // transaction on before it fell silent, so the outcome must not count as a definite refusal.
  world.fault('mlws', { drop: true })
  const unsure = await relay(second.txHash, NODE).catch((error: unknown) => error)
  expect(unsure).not.toBeInstanceOf(ServiceRefusal)
})

test('the access header goes to the backend alone', async () => {
  const { world, sign } = await setUp()
  const keys: (string | null)[] = []
  const watching: Fetch = (url, init) => {
    // `get` gives null when the header is absent, so the list shows requests without a key as
    // well.
    keys.push(new Headers(init?.headers).get('x-zelvar-key'))
    return world.fetch(url, init)
  }
  proveInProcess(watching)
  const withKey = createBackendClient({ base: GATEWAY_BASE, key: 'the-key' })
  // `askMoneroServer` looks up `headersFor` on the shared client at each call, so the spy takes
  // effect without loading the module again.
  vi.spyOn(backendClient, 'headersFor').mockImplementation(withKey.headersFor)
  await sign()
  await sign({ lws: `${GATEWAY_BASE}/mlws` })
  // Each signing asks twice, for outputs and for decoys. The first pair went to the other server
  // without a key, the second to the backend with it.
  expect(keys).toEqual([null, null, 'the-key', 'the-key'])
})
