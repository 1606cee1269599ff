// Keeps the app's own files, so that the wallet opens without a network. Everything else a page asks for (networks,
// prices, the backend) passes by untouched.

import { pause } from '#lib/pause.ts'

export interface Build {
  /** Changes with every change of any file. */
  id: string
  /** What opens the wallet: pages, scripts, styles and letters. */
  first: readonly string[]
  /**
   * All other files, cached on first use, each with the first 16 hex digits of its SHA-256. Empty for a file under
   * /assets/, whose name already holds a hash.
   */
  onUse: Readonly<Record<string, string>>
}

/** Caches of others, such as downloaded models, have other names and stay. */
export const CACHE_PREFIX = 'zelvar-app:'
/** Files by their content, shared by all versions: a large one is downloaded again only when it has changed. */
const SHARED = `${CACHE_PREFIX}files`
/** In a version's own cache, beside its pages: the shared files that it needs. */
const INDEX = '/.files'

export function offlineFiles(build: Build, { caches, fetch }: Pick<typeof globalThis, 'caches' | 'fetch'>) {
  const own = CACHE_PREFIX + build.id
  const known = new Set([...build.first, ...Object.keys(build.onUse)])
  const isAsset = (path: string) => path.startsWith('/assets/')
  const keyOf = (path: string) => (build.onUse[path] ? `${path}?sha256=${build.onUse[path]}` : path)
  const cacheOf = (path: string) => caches.open(isAsset(path) || build.onUse[path] ? SHARED : own)
  const find = async (path: string) => (await cacheOf(path)).match(keyOf(path), { ignoreVary: true })

  const keep = async (path: string): Promise<void> => {
    if (await find(path)) return
    const response = await fetch(path, { cache: 'no-cache' })
    if (!(await isFile(path, response))) throw new Error(`${path}: ${response.status}`)
    await (await cacheOf(path)).put(keyOf(path), plain(response))
  }

  return {
    /** All of it or nothing: half a version would not open. */
    keepFirst: async (): Promise<void> => {
      await (await caches.open(own)).put(INDEX, Response.json([...known].map(keyOf)))
      await Promise.all(build.first.map(keep))
    },

    /** Pages that are still open may need files of the version before this one. */
    dropOld: async (): Promise<void> => {
      const names = await caches.keys()
      const old = names.filter((name) => name.startsWith(CACHE_PREFIX) && name !== own && name !== SHARED)
      await Promise.all(old.slice(0, -1).map((name) => caches.delete(name)))
      const before = await Promise.all(old.slice(-1).map(indexOf))
      const needed = new Set([...[...known].map(keyOf), ...before.flat()])
      const shared = await caches.open(SHARED)
      for (const request of await shared.keys()) {
        const { pathname, search } = new URL(request.url)
        if (!needed.has(pathname + search)) await shared.delete(request)
      }
    },

    /** Nothing for what isn't a file of the app. */
    answer: (request: Request, origin: string): Promise<Response> | undefined => {
      const address = new URL(request.url)
      if (request.method !== 'GET' || address.origin !== origin) return undefined
      const path = address.pathname
      // A page of the version before asks for files that this one doesn't know.
      if (known.has(path) || isAsset(path)) return find(path).then((kept) => kept ?? fetchAndKeep(path))
      if (request.mode !== 'navigate') return undefined
      // An address inside the app, or a page of the backend. Only the network knows, and without it we open the wallet.
      return fetch(request).catch(async (error: unknown) => {
        const wallet = await find('/')
        if (!wallet) throw error
        return wallet
      })
    },
  }

  async function indexOf(version: string): Promise<string[]> {
    const index = await (await caches.open(version)).match(INDEX)
    return index ? ((await index.json()) as string[]) : []
  }

  /**
   * Hosts answer for a missing script with the page itself, and for a file without a hash in its name with whatever
   * version is deployed now. Cached under the wrong key, either would stay for good.
   */
  async function isFile(path: string, response: Response): Promise<boolean> {
    if (response.status !== 200) return false
    const expected = build.onUse[path]
    if (!expected) return !(isAsset(path) && response.headers.get('content-type')?.includes('text/html'))
    const digest = await crypto.subtle.digest('SHA-256', await response.clone().arrayBuffer())
    return new DataView(digest).getBigUint64(0) === BigInt(`0x${expected}`)
  }

  /** A browser remembers for the page's life that a script didn't come, so a single lost request must not be the end. */
  async function fetchPatiently(
    path: string,
    [wait, ...waits]: readonly number[] = [300, 1500],
  ): Promise<Response> {
    const response = await fetch(path).catch((error: unknown) => {
      if (wait === undefined) throw error
    })
    if (response && (response.status < 500 || wait === undefined)) return response
    await pause(wait ?? 0)
    return fetchPatiently(path, waits)
  }

  async function fetchAndKeep(path: string): Promise<Response> {
    const response = plain(await fetchPatiently(path))
    if (await isFile(path, response)) {
      // A full disk is no reason to show nothing.
      await (await cacheOf(path)).put(keyOf(path), response.clone()).catch(() => undefined)
    }
    return response
  }
}

/** A browser refuses to open a page from a response that was redirected. */
function plain(response: Response): Response {
  if (!response.redirected) return response
  const { status, statusText, headers } = response
  return new Response(response.body, { status, statusText, headers })
}
