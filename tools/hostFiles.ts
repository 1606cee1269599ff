// What the public build writes for its host, beside the app's files: the response headers, in two forms, and compressed
// copies. The local world sends the same headers, so every journey runs under them.
import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'

type Headers = Readonly<Record<string, string>>

const compress = promisify<Buffer, Buffer>(gzip)

/**
 * An isolated page may prove on several threads; this way of isolating one, which Chromium has, leaves the frames in it
 * alone.
 */
export const responseHeaders = (policy: string): Headers => ({
  'Content-Security-Policy': `${policy}; frame-ancestors 'none'`,
  'Strict-Transport-Security': 'max-age=31536000',
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'strict-origin',
  'Document-Isolation-Policy': 'isolate-and-credentialless',
})

export async function writeHostFiles(folder: string, headers: Headers): Promise<void> {
  await writeFile(join(folder, '_headers'), forStaticHosts(headers))
  await writeFile(join(folder, 'nginx-headers'), forNginx(headers))
  // Only what never changes under its name: an outdated copy of anything else would be served in its place.
  const assets = join(folder, 'assets')
  const texts = (await readdir(assets)).filter((name) => /\.(?:js|css|wasm)$/.test(name))
  await Promise.all(
    texts.map(async (name) => {
      await writeFile(join(assets, `${name}.gz`), await compress(await readFile(join(assets, name))))
    }),
  )
}

/** Their own caching suits everything else, and two values for one path would be joined. */
const forStaticHosts = (headers: Headers): string =>
  [
    '/*',
    ...Object.entries(headers).map(([name, value]) => `  ${name}: ${value}`),
    '/assets/*',
    '  Cache-Control: public, max-age=31536000, immutable',
    '',
  ].join('\n')

const forNginx = (headers: Headers): string =>
  Object.entries(headers)
    .map(([name, value]) => `add_header ${name} "${value}";\n`)
    .join('')
