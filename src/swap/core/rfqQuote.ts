import { getAddress, parseAbi, verifyTypedData } from 'viem'

import { routes } from '#config/deployment/routes.ts'
import { FEE_BPS } from '#core/chains/fees.ts'
import type { Hex } from '#lib/encoding/hex.ts'

export const RFQ_CONTRACT: string = routes.rfqContract
/** What the contract keeps of the maker's amount. */
export const RFQ_FEE_BPS = FEE_BPS

export const RFQ_ABI = parseAbi([
  'struct Quote { address maker; address taker; address tokenIn; address tokenOut; uint256 amountIn; uint256 amountOut; uint256 expiry; uint256 nonce; }',
  'function fill(Quote q, bytes sig, address recipient, uint256 minNetOut) payable returns (uint256 net)',
])

export const RFQ_TYPES = { Quote: RFQ_ABI[0].inputs[0].components } as const

/** A quote must outlast the review and the transaction's way into a block. */
const MIN_SECONDS_LEFT = 20n

type QuoteField = (typeof RFQ_TYPES.Quote)[number]['name']

export interface SignedQuote {
  /** As the backend sends it: addresses and decimal numbers as texts, `expiry` in unix seconds. */
  readonly quote: Readonly<Record<QuoteField, string>>
  readonly signature: string
}

export function rfqDomain(contract: string) {
  return { name: 'ZelvarRFQ', version: '1', chainId: 143, verifyingContract: getAddress(contract) } as const
}

/** Throws for a field that is no address or number. */
export function rfqMessage({ quote }: SignedQuote) {
  return {
    maker: getAddress(quote.maker),
    taker: getAddress(quote.taker),
    tokenIn: getAddress(quote.tokenIn),
    tokenOut: getAddress(quote.tokenOut),
    amountIn: BigInt(quote.amountIn),
    amountOut: BigInt(quote.amountOut),
    expiry: BigInt(quote.expiry),
    nonce: BigInt(quote.nonce),
  }
}

/** Also that it pays something and lasts long enough. Never throws. */
export async function verifySignedQuote(
  signed: SignedQuote,
  contract: string,
  nowSeconds: number,
): Promise<boolean> {
  try {
    const message = rfqMessage(signed)
    if (message.expiry < BigInt(nowSeconds) + MIN_SECONDS_LEFT || message.amountOut <= 0n) return false
    return await verifyTypedData({
      address: message.maker,
      domain: rfqDomain(contract),
      types: RFQ_TYPES,
      primaryType: 'Quote',
      message,
      signature: signed.signature as Hex,
    })
  } catch {
    return false
  }
}
