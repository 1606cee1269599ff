/**
 * A site asks to be connected: `?uri=wc:…`, `?wc=wc:…`, also at `/wc`. Or a connected one has sent a request and leads to the
 * wallet, with `/wc?requestId=…`: then `uri` is empty. `cleanUrl` is the address without that.
 */
export function parseWalletConnectLink(address: URL): { uri: string; cleanUrl: string } | null {
  const uri = address.searchParams.get('uri') ?? address.searchParams.get('wc') ?? ''
  // Sites append "/wc" to the wallet's link, which may end with it already. In the app's own scheme it is the host.
  const isOurs = /^(?:\/wc)+\/?$/.test(address.pathname) || address.host === 'wc'
  const isAsked = isOurs && address.searchParams.has('requestId')
  if (!uri.startsWith('wc:') && !isAsked) return null
  const clean = new URL(address)
  for (const name of ['uri', 'wc', ...(isAsked ? ['requestId', 'sessionTopic'] : [])])
    clean.searchParams.delete(name)
  if (isOurs) clean.pathname = '/'
  return { uri: isAsked ? '' : uri, cleanUrl: clean.href }
}
