/*
 * Draws a pool token's mark on its network, passing 'native' in place of the address when the
 * token is the network's coin.
 */
import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import type { DizedoruToken } from '#privacy/pool/service/poolReads.ts'

export function PoolMark({ network, token }: { network: DizedoruNetwork; token: DizedoruToken }) {
  const { isNative, address, symbol } = token
  return <TokenMark chainId={network.zelvarChainId} address={isNative ? 'native' : address} symbol={symbol} />
}
