import { isSignerRole, isWritableRole, type Instruction } from '@solana/kit'
import { encodeFunctionData, erc20Abi } from 'viem'

import type { Service } from '#world/service.ts'
import { assetOf, usdOf } from './assets.ts'
import type { Counter } from './counter.ts'
import type { Deal, Order } from './deal.ts'
import { PROVIDERS } from './providers.ts'

interface QuoteBody {
  user: string
  recipient: string
  originChainId: number
  destinationChainId: number
  originCurrency: string
  destinationCurrency: string
  amount: string
  slippageTolerance: string
  appFees?: { recipient: string; fee: string }[]
}

/** Quoted by the feature `nativeSwaps`. */
const TRON = 728126428
const NO_QUOTE = { message: 'No routes found', errorCode: 'NO_SWAP_ROUTES_FOUND' }

export function relay({ ground, desk, bridges }: Counter): Service {
  async function quote(asked: QuoteBody): Promise<Response> {
    const appFee = asked.appFees?.[0]
    const deal = await desk(PROVIDERS.relay, {
      from: assetOf(asked.originChainId, asked.originCurrency),
      to: assetOf(asked.destinationChainId, asked.destinationCurrency),
      amountIn: BigInt(asked.amount),
      sender: asked.user,
      recipient: asked.recipient,
      slippageBps: Number(asked.slippageTolerance),
      fee: appFee && { bps: Number(appFee.fee), recipient: appFee.recipient, side: 'input' },
    })
    if (!deal) return Response.json(NO_QUOTE, { status: 400 })
    const usd = (bps: number) => ({
      amountUsd: ((usdOf(ground.market, deal.from, deal.amountIn) * bps) / 10_000).toFixed(6),
    })
    const { symbol, decimals } = deal.to
    return Response.json({
      steps: stepsOf(deal),
      fees: { relayer: usd(PROVIDERS.relay.marginBps), app: usd(deal.fee?.bps ?? 0) },
      details: {
        currencyOut: {
          currency: { symbol, decimals },
          amount: String(deal.amountOut),
          minimumAmount: String(deal.minOut),
        },
        timeEstimate: deal.seconds,
      },
    })
  }

  return ({ method, path, query, body }) => {
    const asked = method === 'POST' && path === '/quote' ? (JSON.parse(body) as QuoteBody) : undefined
    if (asked) return asked.originChainId === TRON ? undefined : quote(asked)
    if (path !== '/intents/status/v2') return undefined
    const { deposit, payout } = bridges.find(query.get('requestId')) ?? {}
    if (!deposit) return Response.json({ status: 'waiting' })
    return Response.json({
      status: payout ? 'success' : 'pending',
      inTxHashes: [deposit.id],
      txHashes: payout ? [payout] : [],
    })
  }
}

function stepsOf({ from, amountIn, call, spender, instructions = [], orderId }: Order & Deal): object[] {
  const step = (id: string, data: object) => ({
    id,
    kind: 'transaction',
    requestId: orderId,
    items: [{ status: 'incomplete', data }],
  })
  const id = orderId ? 'deposit' : 'swap'
  if (!call || !spender)
    return [step(id, { instructions: instructions.map(written), addressLookupTableAddresses: [] })]
  if (!from.address) return [step(id, call)]
  const data = encodeFunctionData({ abi: erc20Abi, functionName: 'approve', args: [spender, amountIn] })
  return [step('approve', { to: from.address, data, value: '0', chainId: call.chainId }), step(id, call)]
}

function written({ programAddress, accounts = [], data = new Uint8Array() }: Instruction): object {
  return {
    programId: programAddress,
    keys: accounts.map(({ address, role }) => ({
      pubkey: address,
      isSigner: isSignerRole(role),
      isWritable: isWritableRole(role),
    })),
    data: Buffer.from(data).toString('hex'),
  }
}
