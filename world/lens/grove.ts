import { randomBytes } from 'node:crypto'

import type { Service } from '#world/service.ts'
import { drawScene } from '#world/social/drawScene.ts'

const HOST = 'api.grove.storage'

interface File {
  type: string
  bytes: Buffer
}

export type Grove = ReturnType<typeof createGrove>

/** Lens's storage: whoever sends a file gets the address under which everybody reads it. */
export function createGrove() {
  const files = new Map<string, File>()
  const keep = (file: File) => {
    const key = randomBytes(32).toString('hex')
    files.set(key, file)
    return key
  }
  const store: Service = ({ method, query, headers, bytes }) => {
    if (method !== 'POST' || query.get('chain_id') !== '232') return undefined
    const type = headers.get('content-type') ?? ''
    const key = keep({ type, bytes })
    const stored = { storage_key: key, gateway_url: `https://${HOST}/${key}`, uri: `lens://${key}` }
    // An image is answered with a list of one entry, other files with the bare entry.
    return Response.json(type.startsWith('image/') ? [stored] : stored, { status: 201 })
  }
  /** The hosts of outside pictures, at `/<host>/<path>`. */
  const media: Service = ({ path }) => {
    const [host, key = ''] = path.slice(1).split('/')
    const file = host === HOST && files.get(key)
    if (!file) return undefined
    return new Response(new Uint8Array(file.bytes), { headers: { 'content-type': file.type } })
  }
  return {
    store,
    media,
    // An unknown address reads as an empty post, so that the network can still parse it.
    read: (uri: string) => files.get(uri.replace('lens://', ''))?.bytes.toString() ?? '{"lens":{}}',
    /** A picture that is there already. */
    drawn: (seed: number) => {
      // Seed 7 gives 7 % 3 = 1, the second sky.
      const sky = [[250, 170, 130] as const, [150, 190, 250] as const, [90, 80, 160] as const][seed % 3]
      const bytes = drawScene(sky ?? [250, 170, 130], [60, 90, 110], seed)
      return `https://${HOST}/${keep({ type: 'image/png', bytes })}`
    },
  }
}
