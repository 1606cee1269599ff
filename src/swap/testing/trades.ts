import { receiveAddressFor } from '#chains/receiveAddressFor.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { RouteQuote, RouteRequest } from '#swap/core/route.ts'
import type { RouteProvider } from '#swap/routing/routeProvider.ts'

export const OWNER = {
  evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F',
  solanaAddress: '7S3P4HxJpyyigGzodYwHtCxZyUQe9JiBMHyRWXArAaKv',
  nearAddress: '',
}
export const ROUTER = '0x1111111111111111111111111111111111111111'
export const STRANGER = '0x2222222222222222222222222222222222222222'

/** A request in curated tokens: `trade('25 USDC monad', 'SOL solana')`. */
export function trade(pay: string, receive: string, owner = OWNER): RouteRequest {
  const [amount = '', fromSymbol, fromChainId = ''] = pay.split(' ')
  const [toSymbol, toChainId = fromChainId] = receive.split(' ')
  const from = tokensForChain(fromChainId).find(({ symbol }) => symbol === fromSymbol)
  const to = tokensForChain(toChainId).find(({ symbol }) => symbol === toSymbol)
  const amountRaw = from && parseAmount(amount, from.decimals)
  if (!from || !to || typeof amountRaw !== 'bigint') throw new Error(`no trade of ${pay} for ${receive}`)
  return {
    fromChainId,
    toChainId,
    fromToken: from.address,
    toToken: to.address,
    fromDecimals: from.decimals,
    toDecimals: to.decimals,
    amountRaw,
    fromAddress: receiveAddressFor(owner, fromChainId),
    toAddress: receiveAddressFor(owner, toChainId),
    slippageBps: 50,
  }
}

export function quoteOf(provider: string, outAmountRaw: bigint, more: Partial<RouteQuote> = {}): RouteQuote {
  const tx = { to: ROUTER, data: '0x12345678', value: 0n, chainId: 143 } as const
  return {
    provider,
    outAmountRaw,
    outDecimals: 0,
    fees: [],
    execution: { kind: 'evm', tx },
    ...more,
  }
}

/** Supports everything, and keeps what it was asked. */
export function fakeProvider(
  id: string,
  answer: (request: RouteRequest) => RouteQuote | undefined | Promise<RouteQuote | undefined>,
  flags: Pick<RouteProvider, 'feeLocked' | 'supplementary'> = {},
): RouteProvider & { asked: RouteRequest[] } {
  const asked: RouteRequest[] = []
  const quote = async (request: RouteRequest) => {
    asked.push(request)
    return answer(request)
  }
  return { id: id as RouteProvider['id'], asked, supports: () => true, quote, ...flags }
}
