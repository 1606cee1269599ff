import { expect, test } from 'vitest'

import { CHAINS, type ChainDescriptor } from '#core/chains/chains.ts'
import type { ToSite } from '#extension/messages.ts'
import { NO_CONNECTION } from '#guard/core/routeSiteCall.ts'

import { askNode } from './askNode.ts'
import { type Platform, type Records, createDesk } from './desk.ts'

const SHOP = 'https://shop.example'
const ME = '0x00000000000000000000000000000000000a11ce'

/** A connected shop. Every step gets a new desk, as the browser may end the background between any two. */
function browser(more: Partial<Platform> = {}) {
  const records: Records = { sites: { [SHOP]: { ...NO_CONNECTION, evmAccounts: [ME] } }, pending: [] }
  const told: ToSite[] = []
  const windows: string[] = []
  const closed: number[] = []
  const raised: number[] = []
  const desk = () =>
    createDesk({
      read: async (name) => structuredClone(records[name]),
      write: async (name, value) => (records[name] = value),
      networks: async () => CHAINS,
      askNode: async ({ id }) => ({ result: id }),
      openWindow: async (path) => windows.push(path.split('=')[1] ?? '') - 1,
      raiseWindow: async (id) => raised.push(id) > 0 && !closed.includes(id),
      closeWindow: async (id) => closed.push(id),
      tell: (_, message) => void told.push(message),
      emit: async () => undefined,
      ...more,
    })
  const call = (method: string, fields: Record<string, unknown> = {}, origin = SHOP, at = desk()) =>
    at.fromSite(
      { origin, tabId: 1, documentId: `page of ${String(fields['id'])}` },
      JSON.stringify({ id: 'c', ns: 'evm', method, ...fields }),
    )
  const page = (type: string, fields: object = {}) => desk().fromWallet({ type, id: windows[0], ...fields })
  const answers = () => told.map((one) => ('error' in one ? one.error.code : 'result' in one && one.result))
  return { desk, call, page, answers, told, windows, closed, raised }
}

const working = (on: boolean) => ['zelvar-working', { on }] as const

test.each([
  ['untouched', [], 4001],
  ['after its answer', [working(true), ['zelvar-approve', { result: '0xhash' }]], '0xhash'],
  ['while it sends', [working(true)], -32603],
  ['after a try that sent nothing', [working(true), working(false)], 4001],
] as const)('a window closed %s gives the site one answer', async (_, messages, answer) => {
  const { desk, call, page, answers } = browser()
  await call('eth_sendTransaction')
  for (const [type, fields] of messages) await page(type, fields)
  await desk().windowClosed(0)
  await page('zelvar-reject')
  expect(answers()).toEqual([answer])
})

test('a close right behind the approval does not overtake it', async () => {
  const { desk, call, answers, windows } = browser()
  await call('personal_sign')
  const one = desk()
  await Promise.all([
    one.fromWallet({ type: 'zelvar-approve', id: windows[0], result: '0x5' }),
    one.windowClosed(0),
  ])
  expect(answers()).toEqual(['0x5'])
})

test('a window that is reloaded while it sends is not offered the request again', async () => {
  const { call, page, answers } = browser()
  await call('eth_sendTransaction')
  expect(await page('zelvar-get-approval')).toMatchObject({ origin: SHOP, granted: [ME], chainId: '0x1' })
  await page(...working(true))
  expect([await page('zelvar-get-approval'), answers()]).toEqual([null, [-32603]])
})

test('a page gets no window by naming another origin, by a wallet’s message, or by size', async () => {
  const { call, answers, windows } = browser()
  await call('personal_sign', { origin: SHOP, caller: { origin: SHOP } }, 'https://evil.example')
  await call('zelvar-list-conns', { type: 'zelvar-list-conns' })
  await call('sol_connect')
  await call('personal_sign', { params: ['a'.repeat(1_000_000)] })
  await call('personal_sign', { ns: 'constructor' })
  expect([answers(), windows.length]).toEqual([[4100, 4200, 4200, -32602], 0])
})

test('a forgotten window comes to the front for the site’s next request, which follows in its own', async () => {
  const { desk, call, page, answers, windows, raised } = browser()
  await call('personal_sign')
  await call('personal_sign')
  await call('sol_connect', { ns: 'solana', method: 'connect' }, 'https://other.example')
  expect([windows.length, raised]).toEqual([2, [0]])
  await page('zelvar-approve', { result: '0x1' })
  expect([answers(), windows.length]).toEqual([['0x1'], 3])
  for (let more = 0; more < 20; more++) await call('personal_sign')
  expect(answers()).toEqual(['0x1', -32002])
  await desk().windowClosed(2)
  expect([answers().slice(2), windows.length]).toEqual([Array.from({ length: 20 }, () => 4001), 3])
})

test('a site can’t fill the storage with waiting requests', async () => {
  const { call, answers } = browser()
  for (let more = 0; more < 3; more++) await call('personal_sign', { params: ['a'.repeat(900_000)] })
  expect(answers()).toEqual([-32002])
})

test.each([
  ['zelvar-approve', [ME]],
  ['zelvar-reject', 4001],
])('a site that asks to connect three times hears %s three times from one window', async (type, answer) => {
  const { call, page, answers, windows } = browser()
  for (let press = 0; press < 3; press++) await call('eth_requestAccounts', {}, 'https://new.example')
  await page(type, { accounts: [ME.toUpperCase().replace('X', 'x')] })
  expect([answers(), windows.length]).toEqual([[answer, answer, answer], 1])
})

test('a page that is left takes its requests along, but not what is being sent', async () => {
  const { desk, call, page, told, windows, closed } = browser()
  for (const id of ['left', 'left', 'open']) await call('personal_sign', { id })
  await desk().pageGone('page of left')
  expect([closed, windows.length]).toEqual([[0], 2])
  const [, id] = windows
  await page('zelvar-working', { id, on: true })
  await desk().pageGone('page of open')
  await page('zelvar-approve', { id, result: '0x1' })
  expect([closed, told.at(-1)]).toEqual([[0], { id: 'open', result: '0x1' }])
})

test.each(['zelvar-revoke-conn', 'zelvar-wiped'])(
  '%s closes a waiting window, but lets a send end',
  async (type) => {
    for (const isWorking of [false, true]) {
      const { call, page, answers, closed } = browser()
      await call('eth_sendTransaction')
      await page(...working(isWorking))
      await page(type, { origin: SHOP })
      await page('zelvar-approve', { result: '0xhash' })
      expect([answers(), closed]).toEqual(isWorking ? [['0xhash'], []] : [[4001], [0]])
    }
  },
)

test('a silent node holds up no other call, and a window that can’t open is an answer', async () => {
  const { desk, call, answers } = browser({
    askNode: () => new Promise(() => undefined),
    openWindow: () => Promise.reject(new Error('No display')),
  })
  const one = desk()
  void call('eth_call', {}, SHOP, one)
  await call('personal_sign', {}, SHOP, one)
  await call('eth_chainId', {}, SHOP, one)
  expect(answers()).toEqual([-32603, '0x1'])
})

test('a site reads a node’s revert data, and never an endpoint’s address', async () => {
  const chain = {
    id: 'base',
    rpcs: ['https://node.example/v2/secret'] as readonly string[],
  } as ChainDescriptor
  const error = { code: 3, message: 'execution reverted', data: '0x08c379a0' }
  expect(await askNode(chain, 'eth_call', [], async () => Response.json({ error }))).toEqual({ error })
  const dead = await askNode(chain, 'eth_call', [], () => Promise.reject(new Error(chain.rpcs[0])))
  expect(JSON.stringify(dead)).toMatch(/^(?!.*secret).*-32603/)
})

test('a site’s next read doesn’t wait for a node that gave no answer in time', async () => {
  const [silent, honest] = ['https://silent.example', 'https://honest.example']
  const chain = { id: 'base', rpcs: [silent, honest] as readonly string[] } as ChainDescriptor
  const asked: unknown[] = []
  const ask = async (url: unknown) => {
    asked.push(url)
    if (url === silent) throw new DOMException('', 'TimeoutError')
    return Response.json({ result: '0x1' })
  }
  for (let read = 0; read < 2; read++) await askNode(chain, 'eth_blockNumber', [], ask)
  expect(asked).toEqual([silent, honest, honest])
})
