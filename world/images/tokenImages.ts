import { readFile } from 'node:fs/promises'
import { join } from 'node:path'

import { ASSETS, WRAPS } from '#world/market/assets.ts'
import { DEXSCREENER, listing, LISTINGS } from '#world/market/places.ts'
import type { Service } from '#world/service.ts'

/** Coins by the name that an image store gives to their network. */
const COINS: Readonly<Record<string, string>> = {
  ethereum: 'ETH',
  solana: 'SOL',
  smartchain: 'BNB',
  polygon: 'POL',
  avalanchec: 'AVAX',
  near: 'NEAR',
  xdai: 'xDAI',
  mantle: 'MNT',
  celo: 'CELO',
  cronos: 'CRO',
}

/** For coins that have no picture in this folder. The pictures here are in the public domain. */
const COLOURS: Readonly<Record<string, string>> = {
  MON: '#836ef9',
  ZELVAR: '#a495ff',
  NEAR: '#17d9d4',
  TON: '#0098ea',
  SUI: '#4da2ff',
  APT: '#2dd8a3',
  STRK: '#29296e',
  HYPE: '#5ad6b8',
}

/** The image stores of tokens. Each knows a token by another name; what is not listed has no picture. */
export const tokenImages: Service = async ({ path }) => {
  const symbol = symbolOf(decodeURIComponent(path))
  if (symbol === undefined) return undefined
  const asset = ASSETS.find((one) => one.symbol.toUpperCase() === (WRAPS[symbol] ?? symbol).toUpperCase())
  if (!asset) return new Response('Not found', { status: 404 })
  const file = join(import.meta.dirname, `${asset.symbol.toLowerCase()}.svg`)
  const picture = await readFile(file, 'utf8').catch(() => draw(asset.symbol))
  return new Response(picture, {
    headers: { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=86400' },
  })
}

/** Nothing for a path of no store, an unlisted symbol for an unlisted token. */
function symbolOf(path: string): string | undefined {
  const [, slug, address = ''] = /^\/ds-data\/tokens\/([^/]+)\/([^/]+)\.png$/.exec(path) ?? []
  if (slug !== undefined) return listing(DEXSCREENER[slug] ?? '', address)?.symbol ?? ''
  const [, token] = /^\/[^/]+\/assets\/([^/]+)\/logo\.png$/.exec(path) ?? []
  if (token !== undefined)
    return LISTINGS.find((one) => one.address.toLowerCase() === token.toLowerCase())?.symbol ?? ''
  const [, folder] = /^\/([^/]+)\/info\/logo\.png$/.exec(path) ?? []
  if (folder !== undefined) return COINS[folder] ?? ''
  return /^\/assets\/icons\/([^/@]+)@2x\.png$/.exec(path)?.[1]?.toUpperCase()
}

function draw(symbol: string): string {
  const colour = COLOURS[symbol] ?? '#4b4560'
  const letters = symbol.slice(0, symbol.length > 4 ? 1 : 3).toUpperCase()
  const size = letters.length > 1 ? 10 : 17
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><circle cx="16" cy="16" r="16" fill="${colour}"/><text x="16" y="${16 + size * 0.36}" font-family="system-ui,sans-serif" font-weight="700" font-size="${size}" text-anchor="middle" fill="#fff">${letters}</text></svg>`
}
