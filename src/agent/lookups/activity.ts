import { figure, worth } from '#agent/prompt/figures.ts'
import { dataBlock, sanitizeUntrusted } from '#agent/prompt/framing.ts'
import { chainById } from '#core/chains/chains.ts'
import { type SwapRecord, swapRecords } from '#portfolio/activity/swapRecords.ts'

import type { Lookup } from './lookup.ts'

export const lookUp: Lookup = async () => {
  const swaps = (await swapRecords()).toSorted((a, b) => b.ts - a.ts).slice(0, 12)
  if (swaps.length === 0)
    return 'No swaps or buys have been made in this wallet on this device yet. (Transfers in and out are on the Home activity feed, not in this ledger.)'
  return dataBlock(
    'swap ledger',
    [`Last ${swaps.length} swaps/buys on this device, newest first:`, ...swaps.map(line)].join('\n'),
  )
}

function line({
  ts,
  inSymbol,
  outSymbol,
  inAmount,
  outAmount,
  usdValue,
  fromChainId,
  failed,
}: SwapRecord): string {
  const time = new Date(ts).toISOString().slice(0, 16).replace('T', ' ')
  const [from, to] = [sanitizeUntrusted(inSymbol, 16), sanitizeUntrusted(outSymbol, 16)]
  const pair =
    inAmount === undefined || outAmount === undefined
      ? `${from} → ${to}`
      : `${figure(inAmount)} ${from} → ${figure(outAmount)} ${to}`
  return `- ${time} UTC · ${pair}${worth(usdValue)} on ${chainById(fromChainId)?.name ?? fromChainId}${failed ? ' · FAILED' : ''}`
}
