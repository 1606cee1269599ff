import { createHash } from 'node:crypto'

import type { Service } from '#world/service.ts'

import { tinyModel } from './tinyModel.ts'

/** In words it says one sentence; under a schema it picks the portfolio where it may. Its hash is pinned in the local profile. */
export const TINY_MODEL = tinyModel([
  'This is a tiny test model: it runs on your device, and knows only these words.'.split(/(?= )/),
  ['{"tool":"portfolio"}'],
  ['{"tool":"none"}'],
])

/** A model hub that serves the same file under every GGUF name, as a Git LFS object. */
export function hub(file: () => Buffer): Service {
  return ({ method, path }) => {
    const kind = /^\/[^/]+\/[^/]+\/(resolve|raw)\/[^/]+\/[^/]+\.gguf$/.exec(path)?.[1]
    if (!kind) return undefined
    const bytes = file()
    const digest = createHash('sha256').update(bytes).digest('hex')
    if (kind === 'raw')
      return new Response(
        `version https://git-lfs.github.com/spec/v1\noid sha256:${digest}\nsize ${bytes.length}\n`,
      )
    const headers = {
      'content-length': String(bytes.length),
      etag: `"${digest}"`,
      'cache-control': 'no-store',
    }
    return new Response(method === 'HEAD' ? null : new Uint8Array(bytes), { headers })
  }
}
