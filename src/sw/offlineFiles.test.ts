/*
 * Runs `offlineFiles` against in-memory caches and a pretend host, without a service worker.
 * `browser` holds the state that outlives a version: the caches, the host's files, and whether the
 * network works. Each call of `version` makes a new instance over that same state, as a newly
 * deployed worker would find it. The tests follow the worker's order, `keepFirst` before
 * `dropOld`, and then ask for files through `ask`.
 */
import { expect, test } from 'vitest'

import { offlineFiles } from './offlineFiles.ts'

const ORIGIN = 'https://zelvar.test'

/** A browser's caches, and a host that answers with its files; a missing one gets the page, as many hosts do. */
function browser(host: Record<string, string>) {
  const stores = new Map<string, Map<string, Response>>()
  const open = (name: string) => {
    const store = stores.get(name) ?? new Map<string, Response>()
    // Setting a name that is already there keeps its place in the Map, so `keys` lists caches in
    // the order they were created. `dropOld` takes the last old one for the version before.
    stores.set(name, store)
    return Promise.resolve({
      // A body can be read only once, so each match hands out a clone and the stored response
      // stays readable.
      match: (path: string) => Promise.resolve(store.get(path)?.clone()),
      put: (path: string, response: Response) => Promise.resolve(void store.set(path, response)),
      // `dropOld` reads the full `url` of a key and gives the same object back to `delete`, which
      // goes by `key`.
      keys: () => Promise.resolve([...store.keys()].map((key) => ({ key, url: ORIGIN + key }))),
      delete: ({ key }: { key: string }) => Promise.resolve(store.delete(key)),
    })
  }
  const caches = {
    open,
    keys: () => Promise.resolve([...stores.keys()]),
    delete: (name: string) => Promise.resolve(stores.delete(name)),
  }
  let offline = false
  let lost = 0
  const fetch = (asked: string | Request) => {
    // After `lose(2)` the counter goes 2, 1, 0: two requests fail and the third gets through.
    // While offline the counter isn't touched.
    if (offline || lost-- > 0) return Promise.reject(new TypeError('Failed to fetch'))
    const path = typeof asked === 'string' ? asked : new URL(asked.url).pathname
    const text = host[path]
    // A missing script comes as text/html with status 200, so only the content type tells it from
    // a real one.
    const type = text === undefined || !path.includes('.') ? 'text/html' : 'text/javascript'
    return Promise.resolve(new Response(text ?? host['/'] ?? '', { headers: { 'content-type': type } }))
  }
  const self = { caches, fetch } as unknown as Pick<typeof globalThis, 'caches' | 'fetch'>
  return {
    host,
    caches,
    goOffline: () => {
      offline = true
    },
    lose: (requests: number) => {
      lost = requests
    },
    version: (id: string, first: string[], onUse = {}) => offlineFiles({ id, first, onUse }, self),
  }
}

const ask = async (files: ReturnType<typeof offlineFiles>, path: string, mode = 'cors') => {
  // A plain object, because the `Request` constructor refuses the mode `navigate`.
  const request = { method: 'GET', url: ORIGIN + path, mode } as Request
  return (await files.answer(request, ORIGIN))?.text()
}

test('without a network every address of the app opens the wallet, and nothing else is answered', async () => {
  const here = browser({ '/': 'page 1', '/assets/a.js': 'code 1', '/terms': 'terms' })
  const files = here.version('1', ['/', '/assets/a.js'])
  await files.keepFirst()
  here.goOffline()
  // The query doesn't count: the path is `/`, which is kept. `/verify` isn't known, so it goes to
  // the network first and gets the kept page when that fails.
  expect(await ask(files, '/?from=alert', 'navigate')).toBe('page 1')
  expect(await ask(files, '/verify', 'navigate')).toBe('page 1')
  expect(await ask(files, '/assets/a.js')).toBe('code 1')
  expect(await ask(files, '/rpc/monad')).toBeUndefined()
})

test('a script comes although a request for it was lost', async () => {
  const here = browser({ '/': 'page', '/assets/a.js': 'code' })
  // Two is the most that may be lost: there are three tries, with pauses of 300 and 1500 between
  // them.
  here.lose(2)
  expect(await ask(here.version('1', ['/']), '/assets/a.js')).toBe('code')
})

test('a version that is only half there is not kept, nor is a page under the name of a script', async () => {
  const here = browser({ '/': 'page 2' })
  const files = here.version('2', ['/', '/assets/b.js'])
  await expect(files.keepFirst()).rejects.toThrow('/assets/b.js')
  // The page is passed on but not cached, which is why the real script arrives as soon as the host
  // has it.
  expect(await ask(files, '/assets/b.js')).toBe('page 2')
  here.host['/assets/b.js'] = 'code 2'
  expect(await ask(files, '/assets/b.js')).toBe('code 2')
})

test('an open page goes on with the files of its own version, one version back', async () => {
  const here = browser({ '/': 'page', '/assets/a.js': 'a', '/assets/b.js': 'b', '/assets/c.js': 'c' })
  // A cache without the app's prefix, which `dropOld` has to leave alone.
  await here.caches.open('models')
  for (const [id, file] of [
    ['1', '/assets/a.js'],
    ['2', '/assets/b.js'],
    ['3', '/assets/c.js'],
  ] as const) {
    const files = here.version(id, ['/', file])
    await files.keepFirst()
    await files.dropOld()
  }
  // Installing 3 finds 1 and 2 as old, deletes 1 and reads the index of 2. So `b.js` stays in the
  // shared cache and `a.js`, which neither index names, is removed.
  expect(await here.caches.keys()).toEqual(['models', 'zelvar-app:files', 'zelvar-app:2', 'zelvar-app:3'])
  here.goOffline()
  expect(await ask(here.version('3', ['/']), '/assets/b.js')).toBe('b')
  await expect(ask(here.version('3', ['/']), '/assets/a.js')).rejects.toThrow('Failed to fetch')
})

/**
 * The first 16 hex digits of the SHA-256 of the text `abc`.
 */
const ABC_SHA256 = 'ba7816bf8f01cfea'

test('a large file is fetched on its first use, and stays through every version that has the same one', async () => {
  const here = browser({ '/': 'page' })
  const install = async (id: string) => {
    const files = here.version(id, ['/'], { '/assets/prover.js': '', '/prover.wasm': ABC_SHA256 })
    await files.keepFirst()
    await files.dropOld()
    return files
  }
  const files = await install('1')
  // Neither file was on the host during the install, which fetches only `first`. The wasm has the
  // wrong digest here, so it is answered but not kept, and the next request goes to the host
  // again.
  Object.assign(here.host, { '/assets/prover.js': 'prover', '/prover.wasm': 'of another version' })
  await ask(files, '/prover.wasm')
  here.host['/prover.wasm'] = 'abc'
  await ask(files, '/prover.wasm')
  await ask(files, '/assets/prover.js')

  // Three more installs drop the caches of versions 1 and 2, but every index names the same two
  // keys, so the shared files survive.
  await install('2')
  await install('3')
  const latest = await install('4')
  here.goOffline()
  expect([await ask(latest, '/assets/prover.js'), await ask(latest, '/prover.wasm')]).toEqual([
    'prover',
    'abc',
  ])
  // The hash is part of the cache key, so the kept `abc` doesn't match and only the network could
  // answer.
  const changed = here.version('5', ['/'], { '/prover.wasm': '0123456789abcdef' })
  await expect(ask(changed, '/prover.wasm')).rejects.toThrow('Failed to fetch')
})
