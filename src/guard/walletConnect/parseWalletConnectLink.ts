/** A site asks to be connected: `?uri=wc:…`, `?wc=wc:…`, also at `/wc`. `cleanUrl` is the address without that. */
export function parseWalletConnectLink(address: URL): { uri: string; cleanUrl: string } | null {
  const uri = address.searchParams.get('uri') ?? address.searchParams.get('wc')
  if (!uri?.startsWith('wc:')) return null
  const clean = new URL(address)
  clean.searchParams.delete('uri')
  clean.searchParams.delete('wc')
  if (/^\/wc\/?$/.test(clean.pathname)) clean.pathname = '/'
  return { uri, cleanUrl: clean.href }
}
