import { afterEach, expect, test, vi } from 'vitest'

import { serviceFetch } from '#lib/http/serviceFetch.ts'

import { GATEWAY_BASE, hostHas, unknownPaths } from './backend.ts'
import { build } from './profile.ts'

const buildWith = (VITE_BACKEND_PATHS?: string) => Object.assign(build, { VITE_BACKEND_PATHS })

afterEach(() => {
  buildWith()
  vi.unstubAllGlobals()
})

test.each([
  ['', '/earn', false],
  ['/earn', '/earn', true],
  ['/rpc, /swap/0x', '/swap/0x', true],
  ['/swap/0x', '/swap/0xcc', false],
  ['/swap', '/swap/0xcc', true],
  ['/swap/0x/', '/swap/0x', true],
  ['/', '/loops.json', true],
] as const)('a host with "%s" answers %s: %s', (named, path, has) => {
  buildWith(named)
  expect(hostHas(path)).toBe(has)
})

test('the build is told of each path that would switch nothing on', () => {
  expect(unknownPaths('/, /swap/,/loops.json, ')).toEqual([])
  const slips = ['/rcp', 'rpc', '/rpc/monad', '/intents/v1', 'https://wallet.example/rpc']
  expect(unknownPaths(['/rpc', ...slips].join())).toEqual(slips)
})

test('a host without a path is never asked for it, whatever service the request is for', async () => {
  buildWith('/rpc')
  const fetch = vi.fn<typeof globalThis.fetch>(async () => new Response('{}'))
  vi.stubGlobal('fetch', fetch)
  for (const left of ['/mlws/login', '/loops.json?new', '/swap/0x/quote']) {
    expect((await serviceFetch.node(GATEWAY_BASE + left)).status).toBe(404)
    expect((await serviceFetch.backend(new URL(GATEWAY_BASE + left))).status).toBe(404)
  }
  expect(fetch).not.toHaveBeenCalled()

  const asked = [
    `${GATEWAY_BASE}/rpc/monad`,
    `${GATEWAY_BASE}/icons/app-512.png`,
    'https://monero.example/mlws/login',
  ]
  for (const url of asked) await serviceFetch.node(url)
  expect(fetch.mock.calls.map(([url]) => url)).toEqual(asked)
})
