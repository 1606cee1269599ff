import { readFile } from 'node:fs/promises'
import { extname, join, normalize } from 'node:path'

import { responseHeaders } from '#tools/hostFiles.ts'

const TYPES: Readonly<Record<string, string>> = {
  '': 'text/plain; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.wasm': 'application/wasm',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.txt': 'text/plain; charset=utf-8',
  '.mp4': 'video/mp4',
}

interface Visit {
  method: string
  path: string
  /** A person opened this address: an unknown one is a place inside the app. */
  wantsPage: boolean
}

export interface SiteFile {
  headers: Readonly<Record<string, string>>
  content: Buffer
}

/** Files whose names change with their content. Each start of the app asks for hundreds, so they are read once. */
const assets = new Map<string, Buffer>()

/** Serves the app as a host should: with the headers of the public build, the page's own content policy among them. */
export function openSite(dist: string): (visit: Visit) => Promise<SiteFile | undefined> {
  const file = async (path: string) => {
    const inside = normalize(`/${path}`)
    const place = join(dist, inside)
    const content = assets.get(place) ?? (await readFile(place).catch(() => undefined))
    if (content && inside.startsWith('/assets/')) assets.set(place, content)
    return content
  }
  /** A page brings those of its build. */
  let common: Promise<Readonly<Record<string, string>>> | undefined
  return async ({ method, path, wantsPage }) => {
    if (method !== 'GET' && method !== 'HEAD') return undefined
    const wanted = decodeURIComponent(path)
    const candidates = [
      wanted,
      `${wanted}.html`,
      join(wanted, 'index.html'),
      ...(wantsPage ? ['/index.html'] : []),
    ]
    for (const candidate of candidates) {
      const content = await file(candidate)
      if (!content) continue
      const isAsset = candidate.startsWith('/assets/')
      if (!isAsset || !common) common = commonHeaders(file)
      return {
        content,
        headers: {
          'content-type': TYPES[extname(candidate)] ?? 'application/octet-stream',
          'cache-control': isAsset ? 'public, max-age=31536000, immutable' : 'no-cache',
          ...(await common),
        },
      }
    }
    return undefined
  }
}

async function commonHeaders(
  file: (path: string) => Promise<Buffer | undefined>,
): Promise<Readonly<Record<string, string>>> {
  const policy = await pagePolicy(file)
  return policy ? responseHeaders(policy) : {}
}

async function pagePolicy(file: (path: string) => Promise<Buffer | undefined>): Promise<string | undefined> {
  const page = (await file('/index.html'))?.toString() ?? ''
  const tag = /<meta[^>]+http-equiv="Content-Security-Policy"[^>]*>/i.exec(page)?.[0]
  return tag && /content="([^"]*)"/.exec(tag)?.[1]?.replaceAll('&#39;', "'").replaceAll('&amp;', '&')
}
