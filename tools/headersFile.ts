// What a host sends with the app's files. The public build writes it beside them, in the form that many static hosts read
// (`_headers`), and the local world sends the same, so every journey runs under it.

/**
 * Under a path, or all that begin with it, stand its headers. No header comes twice for one file: some hosts would send both
 * values in one.
 */
export const headersFile = (policy: string): string => `/*
  Content-Security-Policy: ${policy}; frame-ancestors 'none'
  Strict-Transport-Security: max-age=31536000
  X-Content-Type-Options: nosniff
  Referrer-Policy: strict-origin

# An isolated page may prove on several threads. Its workers have to ask for the same.
/zkcheck
  Cross-Origin-Opener-Policy: same-origin
  Cross-Origin-Embedder-Policy: require-corp

/assets/*
  Cross-Origin-Embedder-Policy: require-corp
`

/** The headers that such a file gives to a path. */
export function headersFor(path: string, file: string): [name: string, value: string][] {
  const found: [string, string][] = []
  let isMeant = false
  for (const line of file.split('\n').filter((one) => one && !one.startsWith('#'))) {
    const [, name, value] = /^\s+([\w-]+): (.+)$/.exec(line) ?? []
    if (name && value) {
      if (isMeant) found.push([name, value])
    } else isMeant = line.endsWith('*') ? path.startsWith(line.slice(0, -1)) : path === line
  }
  return found
}
