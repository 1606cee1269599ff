import { expect, onTestFinished, test, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { quantus } from '#config/deployment/quantus.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { HOUR } from '#world/clock.ts'
import { FAULTS } from '#world/faults.ts'

import {
  findQuantusPayment,
  getQuantusSignContext,
  quantusFee,
  submitQuantusExtrinsic,
} from './quantusClient.ts'
import { quantusRpc } from './quantusRpc.ts'
import { executeQuantusSend, prepareQuantusSend } from './quantusSend.ts'

const ADDRESS = 'qznQKhufTDfU3szAzfgCny7wMhxUN3qjEqneiRUNgC7MjSDyG'

test('a node that is dead or busy is skipped, and the chain’s error answer is final', async () => {
  const { world } = await phraseWallet()
  world.fault('quantus-1', FAULTS.badGateway)
  const read = () => quantusRpc('system_accountNextIndex', [ADDRESS], world.fetch)
  expect(await read()).toBe(0)
  world.fault('quantus-1', { refuse: { code: -32999, message: 'RPC rate limit exceeded' } })
  expect(await read()).toBe(0)
  world.fault('quantus-1', { refuse: { code: 1010, message: 'Invalid Transaction' } })
  await expect(read()).rejects.toThrow(ServiceRefusal)
  const asked = world.requests.map(({ service }) => service.at(-1)).join('')
  expect(asked).toBe('12121')
})

test('a node of another chain gives no sign context', async () => {
  const { world } = await phraseWallet()
  world.fault('quantus', { on: 'chain_getBlockHash', result: `0x${'ab'.repeat(32)}` })
  await expect(getQuantusSignContext(ADDRESS, world.fetch)).rejects.toThrow('not on mainnet')
})

test('a node can’t submit what it was given for the fee', async () => {
  const { world, account, payer } = await phraseWallet()
  const { address } = await payer.keyring.quantusAccountInfo(account.id)
  await world.fund('quantus', address, '5')
  const context = await getQuantusSignContext(address, world.fetch)
  let handed = ''
  const fetch: typeof world.fetch = (url, init) => {
    ;[handed] = (JSON.parse(init?.body as string) as { params: [string] }).params
    return world.fetch(url, init)
  }
  const transfer = { ...context, recipient: ADDRESS, amountPlanck: 10n ** 12n, keepAlive: true }
  expect(await quantusFee(address, transfer, fetch)).toBeGreaterThan(0n)
  await expect(submitQuantusExtrinsic(handed, world.fetch)).rejects.toThrow('bad signature')
})

test('a payment that another page sent hours ago is found, and one that was lost is over', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { world, account, payer } = await phraseWallet()
  const { address } = await payer.keyring.quantusAccountInfo(account.id)
  await world.fund('quantus', address, '50')
  const plan = { ...payer, fetch: world.fetch, to: ADDRESS, amountText: '1', sendMax: false }
  const pay = async () => executeQuantusSend(await prepareQuantusSend(plan))
  const at = Date.now()
  const sent = await pay()
  if (sent.is !== 'done') throw sent.error
  vi.setSystemTime(at + 5 * HOUR)
  await pay()

  const find = async (hash: string) => (await findQuantusPayment({ hash, at }, world.fetch)).is
  expect(await find(sent.hash)).toBe('done')
  const lost = `0x${'12'.repeat(32)}`
  expect(await find(lost)).toBe('expired')
  // By a clock that is wrong, other blocks are read.
  await world.advance(2 * HOUR)
  expect(await find(lost)).toBe('missing')
})

test('a payment that one node of two calls failed isn’t over', async () => {
  const { world, account, payer } = await phraseWallet()
  const { address } = await payer.keyring.quantusAccountInfo(account.id)
  await world.fund('quantus', address, '50')
  const at = Date.now()
  const plan = { ...payer, fetch: world.fetch, to: ADDRESS, amountText: '1', sendMax: false }
  const sent = await executeQuantusSend(await prepareQuantusSend(plan))
  if (sent.is !== 'done') throw sent.error
  const failures = [0, 1, 2].map((place) => `000${place}0000000001`).join('')
  const isEvents = ({ method, params }: { method: string; params: string[] }) =>
    method === 'state_getStorage' && params.length === 2
  const lying =
    (liars: readonly string[]): Fetch =>
    async (url, init) =>
      liars.includes(url as string) && isEvents(JSON.parse(init?.body as string) as never)
        ? Response.json({ jsonrpc: '2.0', id: 1, result: `0x${failures}` })
        : world.fetch(url, init)
  const find = (fetch: Fetch) => findQuantusPayment({ hash: sent.hash, at }, fetch)
  expect((await find(lying(quantus.nodes))).is).toBe('reverted')
  await expect(find(lying(quantus.nodes.slice(0, 1)))).rejects.toMatchObject({ code: 'nodes-disagree' })
})

test('a node that takes seconds for each answer holds up one question, not all of a payment', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const fetch: Fetch = async (url) => {
    await pause(url === quantus.nodes[0] ? 5000 : 10)
    return Response.json({ jsonrpc: '2.0', id: 1, result: 1 })
  }
  const read = async () => {
    const start = Date.now()
    const took = quantusRpc('system_accountNextIndex', [ADDRESS], fetch).then(() => Date.now() - start)
    await vi.runAllTimersAsync()
    return took
  }
  expect([await read(), await read()]).toEqual([2510, 10])
})
