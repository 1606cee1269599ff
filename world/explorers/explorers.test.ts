import { encodeFunctionData, erc20Abi, parseEther, type Hex } from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { afterAll, beforeAll, expect, test } from 'vitest'

import { createWorld, type World } from '#world/world.ts'

const USDC = '0xB97EF9Ef8734C71904D8002F8b6Bc66Dd9c48a6E'
let world: World
beforeAll(async () => {
  world = await createWorld()
})
afterAll(() => world.close())

const read = async (path: string): Promise<unknown> => (await world.fetch(path)).json()

/** Somebody on Avalanche who has paid one coin and failed to move tokens that they don't have. */
async function busyPerson() {
  const person = privateKeyToAccount(generatePrivateKey())
  await world.fund('avalanche', person.address, '5')
  await world.fund('avalanche', person.address, '7.5', 'USDC')
  const send = async (nonce: number, to: Hex, value: bigint, data: Hex = '0x') => {
    const fees = { gas: 100_000n, maxFeePerGas: 10n ** 11n, maxPriorityFeePerGas: 0n }
    const signed = await person.signTransaction({ chainId: 43114, nonce, to, value, data, ...fees })
    const call = { jsonrpc: '2.0', id: 1, method: 'eth_sendRawTransaction', params: [signed] }
    const reply = await world.fetch('/x/avalanche-1', { method: 'POST', body: JSON.stringify(call) })
    return ((await reply.json()) as { result: Hex }).result
  }
  const friend = privateKeyToAccount(generatePrivateKey()).address
  const paid = await send(0, friend, parseEther('1'))
  const args = [friend, 10n ** 12n] as const
  const failed = await send(
    1,
    USDC,
    0n,
    encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args }),
  )
  return { address: person.address, friend, paid, failed }
}

test('what was just done shows in the history and holdings of every explorer', async () => {
  const { address, friend, paid, failed } = await busyPerson()
  const blockscout = `/x/blockscout/avalanche/api/v2/addresses/${address}`
  await expect
    .poll(() => read(`${blockscout}/transactions`))
    .toMatchObject({
      items: [
        { hash: failed, status: 'error', to: { hash: USDC } },
        { hash: paid, status: 'ok', value: '1000000000000000000', to: { hash: friend } },
        { value: '5000000000000000000', to: { hash: address } },
      ],
    })
  expect(await read(`${blockscout}/token-balances`)).toMatchObject([
    { value: '7500000', token: { symbol: 'USDC', decimals: '6', address_hash: USDC } },
  ])
  const routescan = `/x/routescan/v2/network/mainnet/evm/43114/address/${address}`
  expect(await read(`${routescan}/transactions?limit=2`)).toMatchObject({
    items: [
      { id: failed, status: 'failed' },
      { id: paid, status: 'success' },
    ],
  })
  expect(await read(`${routescan}/erc20-holdings`)).toMatchObject({ items: [{ tokenQuantity: '7500000' }] })
  const etherscan = '/x/etherscan/v2/api?chainid=43114&module=account&action=tokentx&apikey=k'
  expect(await read(`${etherscan}&address=${address}`)).toMatchObject({
    status: '1',
    result: [{ contractAddress: USDC.toLowerCase(), tokenDecimal: '6', value: '7500000' }],
  })
})

test('an explorer of a network where nothing happened knows of nothing', async () => {
  const address = privateKeyToAccount(generatePrivateKey()).address
  expect(await read(`/x/blockscout/polygon/api/v2/addresses/${address}/transactions`)).toMatchObject({
    items: [],
  })
  expect(await read(`/x/blockscout/polygon/api/v2/addresses/${address}/token-balances`)).toEqual([])
})
