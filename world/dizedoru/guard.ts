/*
 * Answers what is asked before a deposit: how much gas escrow it takes, and whether its dollar
 * value calls for a signature. The amount is turned into whole coins, priced on the market and
 * held against a limit. Other paths give undefined.
 */
import { formatUnits, zeroAddress } from 'viem'

import { TOKENS } from '#world/evm/tokens.ts'
import type { Market } from '#world/market/table.ts'
import type { Network } from '#world/networks.ts'
import type { Asked } from '#world/service.ts'

const GAS_ESCROW = String(2n * 10n ** 15n)
const MOST_USD = 1_000

/** Judges deposits before they are made. */
export function judgeDeposit({ path, body }: Asked, network: Network, market: Market): Response | undefined {
  if (path.endsWith('/gas-escrow')) return Response.json({ gasEscrow: GAS_ESCROW })
  if (!path.endsWith('/v1/check')) return undefined
  const { chainId, token, amount, net, nonce, expiresAt } = JSON.parse(body) as Record<
    string,
    string | number
  >
  // expiresAt is in seconds and Date.now() in milliseconds, hence the factor 1000.
  const isSound =
    chainId === network.chainId &&
    /^\d+$/.test(String(amount)) &&
    /^\d+$/.test(String(net)) &&
    /^0x[\da-f]{64}$/.test(String(nonce)) &&
    Number(expiresAt) * 1000 > Date.now()
  if (!isSound) return Response.json({ error: 'bad request' }, { status: 400 })
  const { symbol, decimals } =
    token === zeroAddress
      ? { symbol: network.symbol, decimals: 18 }
      : (TOKENS[network.id]?.find(({ address }) => address === token) ?? { symbol: '', decimals: 0 })
  // With 6 decimals, 1_500_000 is 1.5 coins. A value of exactly 1_000 dollars is still ok.
  const usd = Number(formatUnits(BigInt(String(amount)), decimals)) * (market.usd(symbol) ?? 0)
  return Response.json({
    verdict: usd > MOST_USD ? 'needs_signature' : 'ok',
    scheme: 'push',
    quote: { gasEscrow: GAS_ESCROW },
  })
}
