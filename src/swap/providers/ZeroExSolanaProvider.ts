import type { ProviderFetch } from '#chains/providerFetch.ts'
import { routes } from '#config/deployment/routes.ts'
import { feeOf } from '#core/chains/fees.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { feeLine, outDecimalsOf, wholeTokens } from '#swap/core/answerFields.ts'
import { serviceFeeLabel } from '#swap/core/builtInFee.ts'
import { isSameChain, paysSender } from '#swap/core/requestShape.ts'
import type { RouteQuote, RouteRequest } from '#swap/core/route.ts'
import { instructionsExecution } from '#swap/core/routeExecution.ts'
import { zeroxSolFeeSide, zeroxSolMint } from '#swap/core/zeroEx.ts'

import { HttpProvider } from './HttpProvider.ts'
import { zeroExPacing, type ZeroExPacing } from './ZeroExPacing.ts'

/** Room in the transaction for the compute budget that the wallet adds. */
const RESERVED_BYTES = 64

/** 0x on Solana, as instructions. The backend's relay adds the service fee. */
export class ZeroExSolanaProvider extends HttpProvider {
  readonly id = 'zerox-solana'
  readonly supplementary = true
  private readonly pacing: ZeroExPacing

  constructor(fetch?: ProviderFetch, pacing = zeroExPacing) {
    super(fetch)
    this.pacing = pacing
  }

  supports(request: RouteRequest): boolean {
    return request.fromChainId === 'solana' && isSameChain(request) && paysSender(request)
  }

  async quote(request: RouteRequest, signal?: AbortSignal): Promise<RouteQuote | undefined> {
    const [tokenIn, tokenOut] = [zeroxSolMint(request.fromToken), zeroxSolMint(request.toToken)]
    const fee = zeroxSolFeeSide(tokenIn, tokenOut)
    if (tokenIn === tokenOut || (!request.feeFree && !fee)) return undefined

    await this.pacing.takeSlot(this.id)
    const answer = await this.ask(`${routes.relays}/swap/0xsol/instructions`, {
      signal,
      body: {
        token_in: tokenIn,
        token_out: tokenOut,
        amount_in: request.amountRaw,
        taker: request.fromAddress,
        slippage_bps: request.slippageBps,
        reserve_transaction_bytes: RESERVED_BYTES,
      },
    })
    const outAmountRaw = asUnits(answer['amount_out'])
    const instructions = asList(answer['instructions']).map(instructionOf)
    if (!outAmountRaw || instructions.length === 0) return undefined

    const feeRaw = feeOf(fee?.side === 'buy' ? outAmountRaw : request.amountRaw)
    return {
      provider: this.id,
      outAmountRaw,
      outDecimals: outDecimalsOf(request),
      etaSeconds: 20,
      fees: fee ? [feeLine(serviceFeeLabel(), wholeTokens(feeRaw, fee.decimals), fee.symbol)] : [],
      execution: instructionsExecution(request.fromAddress, instructions, answer['address_lookup_tables']),
      raw: answer,
    }
  }
}

/** 0x writes addresses and data as lists of byte values. */
function instructionOf(instruction: unknown): object {
  const { program_id: program, accounts, data } = asRecord(instruction)
  return {
    programId: encoded(program, bytesToBase58),
    keys: asList(accounts)
      .map(asRecord)
      .map(({ pubkey, is_signer: isSigner, is_writable: isWritable }) => ({
        pubkey: encoded(pubkey, bytesToBase58),
        isSigner,
        isWritable,
      })),
    data: encoded(data, bytesToHex),
  }
}

function encoded(values: unknown, encode: (bytes: Uint8Array) => string): string | undefined {
  const isByte = (value: unknown) => typeof value === 'number' && value === (value & 0xff)
  return Array.isArray(values) && values.every(isByte) ? encode(Uint8Array.from(values)) : undefined
}
