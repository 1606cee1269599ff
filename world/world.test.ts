/*
 * Runs the local world through its own `fetch`, mostly with viem clients, and checks that its
 * chains, price feeds and failures behave as a wallet would meet them. Most tests share one world,
 * so they pay from fresh accounts, and a test that stops something has to start it again. Closing
 * a world throws if it has recorded problems, so an unanswered request in the shared one surfaces
 * in `afterAll`. Tests that cause such problems, or that close a world midway, create their own.
 */
import { subscribe, unsubscribe } from 'node:diagnostics_channel'
import { setTimeout } from 'node:timers/promises'

import { createPublicClient, erc20Abi, http, parseEther, parseUnits, type Hex } from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { arbitrum, mainnet } from 'viem/chains'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { createWorld, type World } from './world.ts'

let world: World
beforeAll(async () => {
  world = await createWorld()
})
afterAll(() => world.close())

/**
 * Requests go to the world's `fetch`, which looks only at the path. Without retries a failure
 * reaches the test at once instead of being sent again.
 */
const node = (path: string) => http(`http://world.local${path}`, { fetchFn: world.fetch, retryCount: 0 })
const someone = () => privateKeyToAccount(generatePrivateKey())

/** A signed payment of one coin on Monad, by somebody who has three, and the same with other fees. */
async function payment() {
  // Three coins cover two payments: each takes 1 coin and at most 21,000 × 100 gwei = 0.0021 in
  // fees at the default price, so 1.9979 is left after the first.
  const [payer, to] = [someone(), someone().address]
  await world.fund('monad', payer.address, '3')
  const payFor = (maxFeePerGas: bigint, maxPriorityFeePerGas: bigint, nonce = 0) => {
    const fees = { gas: 21_000n, maxFeePerGas, maxPriorityFeePerGas }
    return payer.signTransaction({ chainId: 143, to, value: parseEther('1'), nonce, ...fees })
  }
  // The fee cap is 100 gwei and the tip 1 gwei; the replacement test measures its higher fees
  // against these.
  return { payer, to, signed: await payFor(10n ** 11n, 10n ** 9n), payFor }
}

/**
 * Posts the raw call instead of using a viem client, so that the node's error message comes back
 * as data and can be compared word for word.
 */
async function send(path: string, signed: Hex): Promise<{ result?: string; error?: { message: string } }> {
  const body = JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'eth_sendRawTransaction', params: [signed] })
  return (await (await world.fetch(path, { method: 'POST', body })).json()) as { result?: string }
}

test('a signed payment moves money, once', async () => {
  const client = createPublicClient({ transport: node('/rpc/monad') })
  const { signed, to } = await payment()
  const hash = await client.sendRawTransaction({ serializedTransaction: signed })
  expect((await client.waitForTransactionReceipt({ hash })).status).toBe('success')
  // The same bytes go to another node name of the same chain. Nonce 0 is spent by then, so the
  // payment is refused and the balance below stays at exactly one coin.
  expect((await send('/x/monad-2', signed)).error?.message).toMatch(/nonce too low/)
  expect(await client.getBalance({ address: to })).toBe(parseEther('1'))
})

test('a payment can land although the connection broke', async () => {
  const client = createPublicClient({ transport: node('/rpc/monad') })
  const { signed, to } = await payment()
  // The node takes the transaction but the reply is lost, which the world's `fetch` turns into the
  // `TypeError` that a broken connection gives. Only the balance can tell that the payment went
  // through.
  world.fault('monad', { on: 'eth_sendRawTransaction', acceptThenDrop: true })
  await expect(send('/rpc/monad', signed)).rejects.toThrow('fetch failed')
  await expect.poll(() => client.getBalance({ address: to })).toBe(parseEther('1'))
})

test('while no blocks are made a payment waits, and the node knows it', async () => {
  const client = createPublicClient({ transport: node('/rpc/monad') })
  const { signed, to, payFor } = await payment()
  // Without blocks the payment stays in the pool, where a repeat or a replacement with the same
  // nonce is judged against it.
  await world.mining('monad', false)
  await send('/rpc/monad', signed)
  expect((await send('/rpc/monad', signed)).error?.message).toBe('already known')
  // A replacement has to raise both fees by at least 10%. The tip doubles here, so only the cap
  // decides: 109 gwei falls short of 110, and the next try meets it exactly.
  const tooLittleMore = await send('/rpc/monad', await payFor(109n * 10n ** 9n, 2n * 10n ** 9n))
  expect(tooLittleMore.error?.message).toBe('replacement transaction underpriced')
  expect((await send('/rpc/monad', await payFor(110n * 10n ** 9n, 2n * 10n ** 9n))).result).toMatch(/^0x/)
  expect(await client.getBalance({ address: to })).toBe(0n)
  // The world is shared, so block making has to be on again for later tests.
  await world.mining('monad', true)
  await world.mine('monad')
  // Original and replacement share nonce 0, so one coin arrives, not two.
  await expect.poll(() => client.getBalance({ address: to })).toBe(parseEther('1'))
})

test('Monad reverts what empties an account that runs code, or one that has just paid', async () => {
  const { ask } = await world.evm('monad')
  const pay = async ({ signed }: { signed: Hex }) => {
    const { result } = await send('/rpc/monad', signed)
    // The receipt is read without waiting, so the block has to exist once `send` has answered; a
    // null receipt would throw here.
    return (await ask<{ status: Hex }>('eth_getTransactionReceipt', [result])).status
  }
  const [plain, delegated] = [await payment(), await payment()]
  // `0xef0100` followed by a 20-byte address is the EIP-7702 mark of an account that delegates to
  // that address's code.
  await ask('anvil_setCode', [delegated.payer.address, `0xef0100${'12'.repeat(20)}`])
  expect([await pay(plain), await pay(delegated)]).toEqual(['0x1', '0x0'])
  // The payer still has about 1.9979 coins, enough for the amount and the fee, so the revert comes
  // from having just paid and not from a lack of money.
  expect(await pay({ signed: await plain.payFor(10n ** 11n, 10n ** 9n, 1) })).toBe('0x0')
  // The revert must leave no code behind at the recipient.
  expect(await ask('eth_getCode', [plain.to, 'latest'])).toBe('0x')
})

test('the base fee stays where it is, however many blocks are made', async () => {
  // Under the usual EIP-1559 rule, three nearly empty blocks would lower a base fee of 100 gwei to
  // about 67.
  for (let count = 0; count < 3; count++) await send('/rpc/monad', (await payment()).signed)
  const block = await createPublicClient({ transport: node('/rpc/monad') }).getBlock()
  expect(block.baseFeePerGas).toBe(10n ** 11n)
})

test('tokens stand at their real addresses and can be read many at once', async () => {
  const owner = someone().address
  await world.fund('ethereum', owner, '12.5', 'USDC')
  await world.fund('ethereum', owner, '7', 'USDT')
  const client = createPublicClient({ chain: mainnet, transport: node('/rpc/ethereum') })
  const balanceOf = (address: Hex) =>
    ({ abi: erc20Abi, address, functionName: 'balanceOf', args: [owner] }) as const
  const contracts = [
    balanceOf('0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'),
    balanceOf('0xdAC17F958D2ee523a2206206994597C13D831ec7'),
  ]
  // `chain: mainnet` tells viem where the multicall contract is, so that has to stand at its real
  // address too. With `allowFailure` off, one failed read rejects the whole call.
  const read = await client.multicall({ contracts, allowFailure: false })
  expect(read).toEqual([parseUnits('12.5', 6), parseUnits('7', 6)])
})

test('a network where nobody has anything answers as its chain, and becomes real when money comes', async () => {
  const owner = someone().address
  const client = createPublicClient({ chain: arbitrum, transport: node('/rpc/arbitrum') })
  const usdc = {
    abi: erc20Abi,
    address: '0xaf88d065e77c8cC2239327C5EDb3A432268e5831',
    functionName: 'balanceOf',
    args: [owner],
  } as const
  expect(await client.getChainId()).toBe(42161)
  // Has to come before the funding, while the chain is still empty. An empty `0x` reply instead of
  // an encoded zero would make viem reject.
  expect(await client.multicall({ contracts: [usdc], allowFailure: false })).toEqual([0n])
  await world.fund('arbitrum', owner, '5', 'USDC')
  expect(await client.readContract(usdc)).toBe(parseUnits('5', 6))
})

test('an ENS name leads to its owner, an unknown one nowhere', async () => {
  const owner = someone().address
  await world.name('alice.eth', owner)
  const client = createPublicClient({ chain: mainnet, transport: node('/x/ethereum-1') })
  expect(await client.getEnsAddress({ name: 'alice.eth' })).toBe(owner)
  expect(await client.getEnsAddress({ name: 'nobody.eth' })).toBeNull()
})

test('every price feed tells the same price, also when it moves', async () => {
  world.price('MON', 0.5)
  const read = async (path: string) => JSON.stringify(await (await world.fetch(path)).json())
  const wrapped = '0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A'
  expect(await read(`/x/dexscreener/tokens/v1/monad/${wrapped}`)).toContain('"priceUsd":"0.5"')
  const pools = `/x/geckoterminal/api/v2/networks/monad/tokens/multi/${wrapped}?include=top_pools`
  // The first two feeds give the price as a string and the last as a number, hence the different
  // quotes.
  expect(await read(pools)).toContain('"base_token_price_usd":"0.5"')
  expect(await read('/x/coingecko/api/v3/coins/markets?ids=monad')).toContain('"current_price":0.5')
})

test('what nobody answers fails the one who asked', async () => {
  const other = await createWorld()
  expect((await other.fetch('/x/no-such-service/v1')).status).toBe(501)
  expect(() => other.close()).toThrow('GET /x/no-such-service/v1')
})

test('a service that throws fails the one who asked', async () => {
  const other = await createWorld()
  // The body can't be parsed, so the service throws; the world answers 500 and keeps the error for
  // `close`.
  const reply = await other.fetch('/monad-sponsor/backup', { method: 'POST', body: 'no JSON' })
  expect(reply.status).toBe(500)
  expect(() => other.close()).toThrow('POST /monad-sponsor/backup threw SyntaxError')
})

test('a transaction below the calldata gas floor is refused, not dropped', async () => {
  const payer = someone()
  await world.fund('monad', payer.address, '3')
  const fees = { maxFeePerGas: 10n ** 12n, maxPriorityFeePerGas: 1n }
  const call = {
    chainId: 143,
    to: someone().address,
    nonce: 0,
    data: `0x00${'ff'.repeat(100)}`,
    ...fees,
  } as const
  const withGas = async (gas: bigint) => send('/rpc/monad', await payer.signTransaction({ ...call, gas }))
  // The calldata has 100 non-zero bytes at 4 tokens and one zero byte at 1, so 401 tokens. The
  // floor is 21,000 + 401 × 10 = 25,010 gas, one more than offered here. The refused try leaves
  // nonce 0 free for the next.
  expect((await withGas(25_009n)).error?.message).toMatch(/floor data gas/)
  const hash = (await withGas(25_010n)).result as Hex
  const client = createPublicClient({ transport: node('/rpc/monad'), pollingInterval: 20 })
  expect((await client.waitForTransactionReceipt({ hash })).status).toBe('success')
})

test('a given-up request ends, whatever the node does', async () => {
  world.fault('monad', { silent: true })
  // The signal's own reason is what rejects, after 50 ms.
  await expect(
    world.fetch('/rpc/monad', { method: 'POST', body: '{}', signal: AbortSignal.timeout(50) }),
  ).rejects.toThrow(/timeout/)
})

test('what is under way when a world ends fails nobody, nor the world that has its chain’s port next', async () => {
  const other = await createWorld()
  const { ask } = await other.evm('monad')
  const [failed, sent] = [vi.fn<(error: Error) => void>(), vi.fn<() => void>()]
  // All twenty start at once, so closing after the first can catch others midway; a rejection of
  // any would reach `failed`.
  const asked = Array.from({ length: 20 }, () => other.mine('monad').catch(failed))
  await asked[0]
  other.close()
  await setTimeout(50)
  // The channel reports HTTP requests of the whole process, so listening starts only after the old
  // work has had time to end.
  subscribe('http.client.request.start', sent)
  // On a closed world this must neither reject nor send a request, as another world's chain may
  // have the port by then.
  ask('eth_chainId').catch(failed)
  await setTimeout(50)
  unsubscribe('http.client.request.start', sent)
  expect([failed, sent].map(({ mock }) => mock.calls)).toEqual([[], []])
})
