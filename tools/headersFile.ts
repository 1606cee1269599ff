// What a host sends with the app's files. The public build writes it beside them, in the form that many static hosts read
// (`_headers`), and the local world sends the same, so every journey runs under it.

/**
 * Each header stands below the paths that get it. An isolated page may prove on several threads; this way of isolating one,
 * which Chromium has, leaves the frames in it alone.
 */
export const headersFile = (policy: string): string => `/*
  Content-Security-Policy: ${policy}; frame-ancestors 'none'
  Strict-Transport-Security: max-age=31536000
  X-Content-Type-Options: nosniff
  Referrer-Policy: strict-origin
  Document-Isolation-Policy: isolate-and-credentialless
`

/** The headers in such a file, which has them all under one path. */
export const headersIn = (file: string): [name: string, value: string][] =>
  [...file.matchAll(/^ +([\w-]+): (.+)$/gm)].map(([, name = '', value = '']) => [name, value])
