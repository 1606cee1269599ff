import { afterEach, expect, test, vi } from 'vitest'

import { DIZEDORU_NETWORKS, type DizedoruNetwork, dizedoruDomain } from '#config/deployment/dizedoru.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'

import { dizedoruFetch, isDizedoruHost } from './dizedoruFetch.ts'
import { dizedoruRpc, guardRequest } from './dizedoruRpc.ts'
import { fetchDizedoruTokens } from './poolReads.ts'
import { assertNotSanctioned, loadSanctionsList } from './sanctions.ts'

const [monad] = DIZEDORU_NETWORKS as [DizedoruNetwork]
const HOST = `proxy-monad.${dizedoruDomain}`

/** Answers everything the same, and keeps what was asked. */
function answering(status: number, answer: unknown) {
  const body = typeof answer === 'string' ? answer : JSON.stringify(answer)
  const fetch = vi.fn<(url: string, init?: RequestInit) => Promise<Response>>(() =>
    Promise.resolve(new Response(body, { status })),
  )
  vi.stubGlobal('fetch', fetch)
  return fetch
}
afterEach(() => vi.unstubAllGlobals())

test.each([
  [`https://${HOST}`, true],
  [`https://${HOST.toUpperCase()}:443/v1`, true],
  [`https://guard.${dizedoruDomain}`, true],
  [`http://${HOST}`, false],
  [`https://${HOST}:8443`, false],
  [`https://me@${HOST}`, false],
  [`https://proxy.${dizedoruDomain}.evil.example`, false],
  [`https://proxy-monad.evil.example`, false],
  [`https://a.proxy.${dizedoruDomain}`, false],
  ['nonsense', false],
])('%s is a host of the service: %s', (url, isHost) => {
  expect(isDizedoruHost(url)).toBe(isHost)
})

test.each([
  [500, { error: { message: 'x', code: 3 } }, { message: 'x', code: 3, isFinal: true }],
  // The relay's no says nothing about what the proxy has already taken.
  [503, { error: 'busy' }, { message: 'busy', isFinal: false }],
  [200, { error: {} }, { message: 'Dizedoru refused the request' }],
  [502, 'Bad gateway', { message: 'Dizedoru answered HTTP 502 with something that isn’t JSON' }],
  [404, { result: 1 }, { message: 'Dizedoru answered HTTP 404' }],
])('HTTP %i with %o fails', async (status, answer, error) => {
  answering(status, answer)
  await expect(dizedoruRpc(monad, 'any')).rejects.toMatchObject(error)
})

test('a page asks through its own origin, the extension and the phone ask the service', async () => {
  const fetch = answering(200, '{"verdict":"ok"}')
  await guardRequest(monad, '/v1/check', {})
  expect(fetch.mock.lastCall).toMatchObject([
    `/dizedoru/guard-monad.${dizedoruDomain}/v1/check`,
    { credentials: 'same-origin', redirect: 'error', method: 'POST' },
  ])

  vi.stubGlobal('chrome', { storage: { session: {} } })
  await dizedoruFetch(`https://${HOST}`)
  expect(fetch.mock.lastCall).toMatchObject([
    `https://${HOST}`,
    { credentials: 'include', redirect: 'error' },
  ])

  const nativePromise = vi.fn<(plugin: string, method: string, options: object) => Promise<unknown>>(() =>
    Promise.resolve({ status: 200, body: '{"result":true}' }),
  )
  const shell = { isNativePlatform: () => true, getPlatform: () => 'android', nativePromise }
  vi.stubGlobal('Capacitor', shell)
  expect(await dizedoruRpc(monad, 'dizedoru_hasAccess')).toBe(true)
  expect(nativePromise.mock.lastCall).toMatchObject([
    'DizedoruHttp',
    'post',
    { url: `https://${HOST}`, headers: {} },
  ])
  expect(fetch).toHaveBeenCalledTimes(2)
})

test('a token is what its address says, and one that the wallet doesn’t know is left out', async () => {
  const [, , usdc, ausd] = tokensForChain('monad')
  const listed = (ticker: string, address: string | undefined, decimals: number) => ({
    ticker,
    dizedoru: { address, decimals },
  })
  const tokens = [
    listed('USDC', `0x${'ab'.repeat(20)}`, 6),
    listed('AUSD', usdc?.address, 6),
    listed('USDC', usdc?.address.toLowerCase(), 6),
    listed('AUSD', ausd?.address, 18),
    listed('USDC', `0x${'0'.repeat(40)}`, 6),
    listed('USDC', `0x${'0'.repeat(40)}`, 18),
  ]
  answering(200, { result: { tokens } })
  const found = await fetchDizedoruTokens(monad)
  expect(found.map(({ symbol, isNative }) => [symbol, isNative])).toEqual([
    ['MON', true],
    ['USDC', false],
  ])
})

test('an old sanctions list is better than none, but a refused region stays refused', async () => {
  const HOUR = 3_600_000
  const list = Array.from({ length: 50 }, (_, at) => `0x${String(at).padStart(40, 'A')}`)
  answering(200, { evm: list.slice(1) })
  await expect(loadSanctionsList(0)).rejects.toMatchObject({ code: 'no-sanctions-list' })
  answering(200, { evm: [...list.slice(1), list[1]] })
  await expect(loadSanctionsList(0)).rejects.toMatchObject({ code: 'no-sanctions-list' })

  const fetch = answering(200, { evm: list })
  await loadSanctionsList(Date.now())
  await expect(
    assertNotSanctioned(undefined, monad.swapRouter, list[7]?.toLowerCase()),
  ).rejects.toMatchObject({
    name: 'SanctionedAddressError',
    address: list[7]?.toLowerCase(),
  })
  expect(fetch).toHaveBeenCalledTimes(1)

  answering(503, {})
  expect((await loadSanctionsList(Date.now() + 7 * HOUR)).size).toBe(50)
  answering(451, { error: { message: 'Not here' } })
  await expect(loadSanctionsList(Date.now() + 7 * HOUR)).rejects.toThrow('Not here')
})
