import { randomBytes, randomUUID } from 'node:crypto'

import { encodeDeployData, getContractAddress, keccak256, stringToHex, toHex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Asked, Service } from '#world/service.ts'
import { ROUTER } from './contracts.ts'

type Metadata = Readonly<Record<string, unknown>>

export interface Uploads {
  service: Service
  metadataAt: (uri: string) => Metadata | undefined
  /** Gives the URI. */
  publish: (metadata: Metadata, origin?: string) => string
}

const MOST_IMAGE_BYTES = 5 * 1024 * 1024

const refuse = (error: string, status = 400) => Response.json({ error }, { status })

/** What a launch sends to the API before its transaction: the picture, the metadata, the request for a salt. */
export function createUploads(): Uploads {
  const images = new Map<string, { type: string; bytes: Buffer }>()
  const documents = new Map<string, Metadata>()

  const publish: Uploads['publish'] = (metadata, origin = 'https://storage.example') => {
    const uri = `${origin}/x/nadfun/storage/${randomUUID()}.json`
    documents.set(uri, metadata)
    return uri
  }
  const posts: Record<string, (asked: Asked) => Response> = {
    '/metadata/image': ({ headers, bytes, origin }) => {
      const type = headers.get('content-type') ?? ''
      if (!type.startsWith('image/') || bytes.length === 0) return refuse('Unsupported image format')
      if (bytes.length > MOST_IMAGE_BYTES) return refuse('Image exceeds 5MB limit', 413)
      const path = `/storage/${randomUUID()}`
      images.set(path, { type, bytes })
      return Response.json({ is_nsfw: false, image_uri: `${origin}/x/nadfun${path}` })
    },
    '/metadata/metadata': ({ body, origin }) => {
      const metadata = JSON.parse(body) as { name?: string; symbol?: string }
      if (!/^.{1,32}$/u.test(metadata.name ?? '')) return refuse('Name must be 1-32 characters')
      if (!/^[a-z\d]{1,10}$/i.test(metadata.symbol ?? ''))
        return refuse('Symbol must be 1-10 letters or digits')
      return Response.json({ metadata_uri: publish(metadata, origin), metadata })
    },
    '/token/salt': ({ body }) => {
      const {
        name = '',
        symbol = '',
        metadata_uri = '',
        version,
      } = JSON.parse(body) as Record<string, string>
      if (version !== 'V2' || !documents.has(metadata_uri)) return refuse('Invalid salt request')
      return Response.json(mineSalt(name, symbol))
    },
  }
  return {
    publish,
    metadataAt: (uri) => documents.get(uri),
    service: (asked) => {
      if (asked.method === 'POST') return posts[asked.path]?.(asked)
      const image = images.get(asked.path)
      return image && new Response(new Uint8Array(image.bytes), { headers: { 'content-type': image.type } })
    },
  }
}

/** The real service mines for addresses that end in 7777; two digits are enough here. */
function mineSalt(name: string, symbol: string): { salt: string; address: string } {
  const word = (text: string) => stringToHex(text).padEnd(66, '0').slice(0, 66)
  const args = [word(name), word(symbol), word('1'), 18]
  const bytecodeHash = keccak256(encodeDeployData({ ...contract('Token'), args }))
  for (;;) {
    const salt = toHex(randomBytes(32))
    const address = getContractAddress({ opcode: 'CREATE2', from: ROUTER, salt, bytecodeHash })
    if (address.endsWith('77')) return { salt, address }
  }
}
