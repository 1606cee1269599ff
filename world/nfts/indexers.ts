import { createHash } from 'node:crypto'

import { base58 } from '@scure/base'

import type { Service } from '#world/service.ts'

import type { Minted, OwnedBy } from './collection.ts'

/** What an address owns of collections that stand on a chain, in Blockscout's format. */
export type OnChain = (network: string, owner: string) => Promise<readonly object[]>

const digest = (text: string | number = '') => createHash('sha256').update(String(text)).digest()

/** Blockscout's list of an address's NFTs: the first page of 50. */
export function blockscoutNfts(ownedBy: OwnedBy, onChain: readonly OnChain[]): Service {
  return async ({ path }) => {
    const [, network, owner = ''] = /^\/([^/]+)\/api\/v2\/addresses\/([^/]+)\/nft$/.exec(path) ?? []
    if (!network) return undefined
    const real = await Promise.all(onChain.map((list) => list(network, owner)))
    const listed = ownedBy(network, owner).map(({ id, name, collection, image }) => ({
      id: String(id),
      image_url: null,
      metadata: name || image ? { name, image } : null,
      token: {
        address_hash: `0x${digest(collection).toString('hex', 0, 20)}`,
        name: collection ?? null,
        type: 'ERC-721',
      },
      token_type: 'ERC-721',
      value: '1',
    }))
    const items = [...real.flat(), ...listed].slice(0, 50)
    return Response.json({ items, next_page_params: null })
  }
}

/** The Digital Asset Standard's index, in front of the Solana nodes. */
export function digitalAssets(ownedBy: OwnedBy): Service {
  return ({ body }) => {
    if (!body.includes('"getAssetsByOwner"')) return undefined
    const { id, params } = JSON.parse(body) as {
      id: unknown
      params: { ownerAddress: string; limit: number }
    }
    const items = ownedBy('solana', params.ownerAddress).slice(0, params.limit).map(asset)
    return Response.json({
      jsonrpc: '2.0',
      id,
      result: { total: items.length, limit: params.limit, page: 1, items },
    })
  }
}

function asset({ id, name, collection, image }: Minted): object {
  const group = {
    group_key: 'collection',
    group_value: base58.encode(digest(collection)),
    collection_metadata: { name: collection },
  }
  return {
    interface: 'V1_NFT',
    id: base58.encode(digest(id)),
    content: { metadata: { name }, links: { image }, files: image ? [{ uri: image }] : [] },
    grouping: collection ? [group] : [],
  }
}

/** Ordiscan's API, which takes any key but none. */
export function ordiscan(ownedBy: OwnedBy): Service {
  return ({ path, headers }) => {
    const [, owner, what] = /^\/v1\/address\/([^/]+)\/(inscriptions|rare-sats)$/.exec(path) ?? []
    if (!owner) return undefined
    if (!/^Bearer \S/.test(headers.get('authorization') ?? ''))
      return Response.json({ error: { message: 'Invalid API key' } }, { status: 401 })
    const data = ownedBy('bitcoin', owner).flatMap(({ id, image, satributes }): object[] => {
      if (satributes) return what === 'rare-sats' ? [{ satributes, ranges: [[id, id + 1]] }] : []
      const inscription = {
        inscription_id: `${digest(id).toString('hex')}i0`,
        inscription_number: id,
        content_type: image ? 'image/svg+xml' : 'text/plain',
      }
      return what === 'inscriptions' ? [inscription] : []
    })
    return Response.json({ data })
  }
}

/** A gateway: every path has a picture of its own, a moon over a hill. */
export const pictures: Service = ({ path }) => {
  if (path.endsWith('gone')) return new Response('Not found', { status: 404 })
  const [hue = 0, x = 0, y = 0, hill = 0] = digest(path)
  const colour = (turn: number, light: number) => `hsl(${hue * 1.4 + turn} 60% ${light}%)`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><rect width="100" height="100" fill="${colour(0, 30)}"/><circle cx="${25 + (x % 50)}" cy="${25 + (y % 25)}" r="16" fill="${colour(60, 78)}"/><circle cx="${hill % 100}" cy="150" r="85" fill="${colour(20, 16)}"/></svg>`
  return new Response(svg, { headers: { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=86400' } })
}
