/*
 * Checks what the public build hands its host. One test reads the response headers as an object;
 * the other runs `writeHostFiles` on a small site in a temporary folder and looks at which
 * compressed copies appear.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gunzipSync } from 'node:zlib'

import { expect, onTestFinished, test } from 'vitest'

import { pagePolicy } from './contentPolicy.ts'
import { responseHeaders, writeHostFiles } from './hostFiles.ts'

test('no site may frame the public app, nor may it frame itself or run a script written into a page', () => {
  const headers = responseHeaders(pagePolicy())
  expect(headers).toMatchObject({ 'X-Content-Type-Options': 'nosniff', 'Referrer-Policy': 'strict-origin' })
  const policy = headers['Content-Security-Policy'] ?? ''
  expect(policy).toMatch(/^default-src 'none'; .*; frame-ancestors 'none'$/)
  // The quotes are part of the pattern: `'wasm-unsafe-eval'`, which the policy does contain,
  // doesn't match `'unsafe-eval'`.
  expect(policy).not.toMatch(/'unsafe-inline'|'unsafe-eval'|frame-src[^;]*'self'/)
})

test('a host finds a compressed copy only of what never changes under its name', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'zelvar-host-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  await mkdir(join(folder, 'assets'))
  // Two files lie outside `assets`, and the font lies inside but has an ending that isn't
  // compressed, so one name is left.
  for (const name of ['index.html', 'sw.js', 'assets/app-1.js', 'assets/latin-1.woff2'])
    await writeFile(join(folder, name), `content of ${name}`)
  await writeHostFiles(folder, {})
  const copies = (await readdir(folder, { recursive: true })).filter((name) => name.endsWith('.gz'))
  // `join` gives the separator of the platform, as the recursive listing does.
  expect(copies).toEqual([join('assets', 'app-1.js.gz')])
  const copy = gunzipSync(await readFile(join(folder, 'assets/app-1.js.gz')))
  expect(String(copy)).toBe('content of assets/app-1.js')
})
