import 'fake-indexeddb/auto'

import { type Hex, erc20Abi, getAbiItem, parseAbi, parseTransaction, toFunctionSelector } from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { getBlockNumber, getCode } from 'viem/actions'
import { expect, onTestFinished, test } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { readPayments } from '#chains/payments.ts'
import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { someone, testWallet } from '#chains/testing/testWallet.ts'
import { type OnProgress, orThrow } from '#lib/outcome.ts'

import { evmClient } from './evmClient.ts'
import type { EvmSigner } from './evmSigner.ts'
import type { GasPolicy } from './examineCall.ts'
import { tokenTransfer } from './prepareEvmTransfer.ts'
import { readLogs } from './readLogs.ts'
import { sendCall } from './sendCall.ts'
import { sendCalls } from './sendCalls.ts'
import { sentRecords } from './sentLedger.ts'
import { readTokenBalance } from './tokenReads.ts'

const USDC = '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913'

const net = await listeningWorld()

/** A key beside an account, such as a persona's, with ETH and five USDC on Base. */
async function otherKey() {
  const { chain, account } = await testWallet(net, { coins: '0' })
  const key = privateKeyToAccount(generatePrivateKey())
  await net.world.fund('base', key.address, '1')
  await net.world.fund('base', key.address, '5', 'USDC')
  const signed: ReturnType<typeof parseTransaction>[] = []
  const signer: EvmSigner = {
    address: key.address,
    sign: async (transaction) => {
      const bytes = await key.signTransaction(transaction)
      signed.push(parseTransaction(bytes))
      return bytes
    },
  }
  return { sender: { chain, account, signer }, chain, key, signed }
}

test('another key deploys a contract, whose custom error then comes by name', async () => {
  const { sender } = await otherKey()
  // Reverts with TooEarly(7).
  const runtime = `63${toFunctionSelector('TooEarly(uint256)').slice(2)}60e01b5f52600760045260245ffd`
  const { receipt } = orThrow(await sendCall({ ...sender, call: { data: `0x72${runtime}5f526013600df3` } }))
  const outcome = await sendCall({
    ...sender,
    call: { to: receipt.contractAddress as Hex, data: '0x01' },
    errorAbi: parseAbi(['error TooEarly(uint256 days)']),
    wouldRevert: (reason, [days]) => (reason === 'TooEarly' ? `Wait ${String(days)} days.` : undefined),
  })
  expect(outcome).toMatchObject({ is: 'unsent', error: { name: 'UserError', message: 'Wait 7 days.' } })
})

test('its own authorisation takes the nonce after the transaction’s, which can’t be sped up', async () => {
  const { sender, chain, key, signed } = await otherKey()
  const delegated = await sendCall({
    ...sender,
    call: { to: someone() },
    record: { to: '', coin: { address: 'native', symbol: 'ETH' }, amount: 0 },
    authorizationList: async (nonce) => {
      const authorization = await key.signAuthorization({ address: USDC, chainId: 8453, nonce })
      return { ...authorization, yParity: authorization.yParity ?? 0 }
    },
  })
  expect(delegated.is).toBe('done')
  expect(await getCode(evmClient(chain), key)).toBe(`0xef0100${USDC.slice(2).toLowerCase()}`)
  expect((await sentRecords()).find(({ from }) => from === key.address)?.replaceable).toBe(false)
  onTestFinished(net.world.fault('base', { on: 'eth_getTransactionCount', result: '0x0' }))
  expect((await sendCall({ ...sender, call: { to: someone() } })).is).toBe('done')
  expect(signed.map(({ nonce }) => nonce)).toEqual([0, 2])
})

test.each([
  ['nowhere', true],
  ['broadcasting', false],
  ['waiting', false],
])('whoever locks the wallet at "%s" has seen the end: %s', async (at, seen) => {
  const wallet = await testWallet(net)
  const record = { to: '', coin: { address: 'native', symbol: 'ETH' }, amount: 0 }
  const onProgress: OnProgress = ({ step }) => step === at && void sessionHooks.lock.run(0)
  orThrow(await sendCall({ ...wallet, call: { to: someone(), value: 1n }, record, onProgress }))
  const payment = (await readPayments()).find(({ payer }) => payer === wallet.address)
  expect([payment?.end?.is, payment?.seen ?? false]).toEqual(['done', seen])
})

test.each<[string, GasPolicy, object, bigint | undefined]>([
  ['a margin and an extra', { marginPercent: 50, extra: 7n }, { result: '0x186a0' }, 150_007n],
  ['a margin that is cut to the most', { max: 110_000n }, { result: '0x186a0' }, 110_000n],
  ['an estimate above the most', { max: 90_000n }, { result: '0x186a0' }, undefined],
  ['a fallback for a silent node', { fallback: 300_000n }, { status: 400 }, 300_000n],
  [
    'no fallback for a revert',
    { fallback: 300_000n },
    { refuse: { code: 3, message: 'execution reverted' } },
    undefined,
  ],
])('the gas limit with %s', async (_, gas, fault, limit) => {
  const { sender, signed } = await otherKey()
  onTestFinished(net.world.fault('base', { on: 'eth_estimateGas', times: Infinity, ...fault }))
  await sendCall({ ...sender, call: tokenTransfer(USDC, someone(), 1n), gas })
  expect(signed[0]?.gas).toBe(limit)
})

test('a job whose last step fails is partial, and finishes without repeating the others', async () => {
  const { sender, chain, signed } = await otherKey()
  const to = someone()
  const quotes = [() => Promise.reject(new Error('no quote')), async () => tokenTransfer(USDC, to, 20n)]
  const stopped = await sendCalls({
    ...sender,
    steps: [
      { approve: { token: USDC, spender: to, amount: 3n } },
      { label: 'Deposit', leaves: 'It is deposited.', call: tokenTransfer(USDC, to, 100n) },
      { label: 'Top up', call: async () => quotes.shift()?.() },
    ],
  })
  expect(stopped).toMatchObject({ is: 'partial', leaves: 'It is deposited.', canStartOver: false })
  expect(stopped.is === 'partial' && (await stopped.resume()).is).toBe('done')
  expect(signed).toHaveLength(3)
  expect(await readTokenBalance(chain, to, USDC)).toBe(120n)
})

test('logs are read in windows that shrink when the node asks for it, and never with a hole', async () => {
  const { sender, chain, key } = await otherKey()
  const fromBlock = await getBlockNumber(evmClient(chain))
  for (const amount of [1n, 2n, 3n]) {
    await sendCall({ ...sender, call: tokenTransfer(USDC, someone(), amount) })
    await net.world.mine('base', 2)
  }
  const event = getAbiItem({ abi: erc20Abi, name: 'Transfer' })
  const amounts = async (more: object) => {
    const logs = await readLogs(chain, {
      address: USDC,
      event,
      args: { from: key.address },
      fromBlock,
      ...more,
    })
    return logs.map(({ args }) => args.value)
  }
  expect(await amounts({ windowBlocks: 1n })).toEqual([1n, 2n, 3n])
  expect(await amounts({ windowBlocks: 4n, limit: 2 })).toEqual([1n, 2n])
  const refuse = { code: -32602, message: 'eth_getLogs is limited to a 4 block range' }
  net.world.fault('base', { on: 'eth_getLogs', refuse })
  expect(await amounts({})).toEqual([1n, 2n, 3n])
  onTestFinished(net.world.fault('base', { on: 'eth_getLogs', status: 400, times: Infinity }))
  await expect(amounts({})).rejects.toThrow('HTTP')
})
