// What a page of ours may load and reach. It stands in every page; a host sends the same as a header with every file
// (`hostFiles.ts`), because a worker that is loaded by its address follows only its own header.
import type { Plugin } from 'vite'

// oxlint-disable-next-line no-restricted-imports -- Vite's own settings don't know our # names.
import { embeds } from '../src/config/deployment/embeds.ts'

/** The local world serves its stand-ins of embedded pages from the app's own origin, which is then among `frames`. */
export const pagePolicy = (frames: readonly string[] = []): string =>
  [
    "default-src 'none'",
    `script-src 'self' 'wasm-unsafe-eval' ${embeds.card.join(' ')}`,
    `frame-src ${[...embeds.card, ...embeds.siteCheck, ...embeds.deposit, ...frames].join(' ')}`,
    "connect-src 'self' https: wss:",
    "worker-src 'self' blob:",
    "object-src 'none'",
    "style-src 'self'",
    "img-src 'self' blob: data: https:",
    "font-src 'self'",
    "media-src 'self' blob: https:",
    "manifest-src 'self'",
    "base-uri 'none'",
  ].join('; ')

export const contentPolicy: Plugin = {
  name: 'content-policy',
  apply: 'build',
  transformIndexHtml: () => [
    {
      tag: 'meta',
      attrs: {
        'http-equiv': 'Content-Security-Policy',
        content: pagePolicy(process.env['VITE_PROFILE'] === 'local' ? ["'self'"] : []),
      },
      injectTo: 'head-prepend',
    },
  ],
}
