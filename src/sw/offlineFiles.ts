// Keeps the app's own files, so that the wallet opens without a network. Everything else a page asks for (networks,
// prices, the backend) passes by untouched.

/** What the build knows of itself. */
export interface Build {
  /** Changes with every change of any file. */
  id: string
  /** What opens the wallet: pages, scripts, styles and letters. */
  first: readonly string[]
  /** The other screens. */
  later: readonly string[]
  /** Pictures and the like, kept once somebody has seen them. */
  onUse: readonly string[]
}

/** Caches of others, such as downloaded models, have other names and stay. */
export const CACHE_PREFIX = 'zelvar-app:'

export function offlineFiles(build: Build, { caches, fetch }: Pick<typeof globalThis, 'caches' | 'fetch'>) {
  const own = CACHE_PREFIX + build.id
  const known = new Set([...build.first, ...build.later, ...build.onUse])
  /** These names hold a hash of what is in them, so any version of the app may use them. */
  const isLasting = (path: string) => path.startsWith('/assets/')

  const find = async (path: string): Promise<Response | undefined> => {
    const here = await (await caches.open(own)).match(path, { ignoreVary: true, ignoreSearch: true })
    return here ?? (isLasting(path) ? caches.match(path, { ignoreVary: true }) : undefined)
  }

  const keep = async (path: string): Promise<void> => {
    const cache = await caches.open(own)
    if (await cache.match(path, { ignoreVary: true })) return
    const found = isLasting(path) ? await caches.match(path, { ignoreVary: true }) : undefined
    const response = found ?? (await fetch(path, { cache: 'no-cache' }))
    if (!isFile(path, response)) throw new Error(`${path}: ${response.status}`)
    await cache.put(path, plain(response))
  }

  return {
    /** All of it or nothing: half a version would not open. */
    keepFirst: async (): Promise<void> => {
      await Promise.all(build.first.map(keep))
    },

    /** One file after the other, when there is time. What is missing is fetched on its first use. */
    keepLater: async (): Promise<void> => {
      for (const path of build.later) await keep(path).catch(() => undefined)
    },

    /** Pages that are still open may need files of the version before this one. */
    dropOld: async (): Promise<void> => {
      const old = (await caches.keys()).filter((name) => name.startsWith(CACHE_PREFIX) && name !== own)
      await Promise.all(old.slice(0, -1).map((name) => caches.delete(name)))
    },

    /** Nothing for what isn't a file of the app. */
    answer: (request: Request, origin: string): Promise<Response> | undefined => {
      const address = new URL(request.url)
      if (request.method !== 'GET' || address.origin !== origin) return undefined
      const path = address.pathname
      // A page of the version before asks for files that this one doesn't know.
      if (known.has(path) || isLasting(path)) return find(path).then((kept) => kept ?? fetchAndKeep(path))
      if (request.mode !== 'navigate') return undefined
      // An address inside the app, or a page of the backend. Only the network knows, and without it we open the wallet.
      return fetch(request).catch(async (error: unknown) => {
        const wallet = await find('/')
        if (!wallet) throw error
        return wallet
      })
    },
  }

  /** Hosts answer for a missing script with the page itself. Kept under the script's name, it would stay for good. */
  function isFile(path: string, { status, headers }: Response): boolean {
    return status === 200 && !(isLasting(path) && headers.get('content-type')?.includes('text/html'))
  }

  async function fetchAndKeep(path: string): Promise<Response> {
    const response = plain(await fetch(path))
    if (isFile(path, response)) {
      const cache = await caches.open(own)
      // A full disk is no reason to show nothing.
      await cache.put(path, response.clone()).catch(() => undefined)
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
