import { isSignerRole, isWritableRole, type Instruction } from '@solana/kit'

import type { Service } from '#world/service.ts'
import { bytesOf } from '#world/solana/addresses.ts'
import { assetOf } from './assets.ts'
import type { Counter } from './counter.ts'
import { PROVIDERS, SERVICE_FEE } from './providers.ts'
import { unsignedTransaction } from './solanaSwaps.ts'

interface InstructionsBody {
  token_in: string
  token_out: string
  taker: string
  slippage_bps: number
}

const { bps, evm: recipient } = SERVICE_FEE

/** The backend's relays of 0x's three APIs, below /swap. They add the service fee. */
export function zeroEx(counter: Counter): Service {
  return ({ method, path, query, body }) => {
    if (path === '/0x/quote') return swap(counter, query)
    if (path === '/0xcc/quotes') return bridge(counter, query)
    if (method === 'POST' && path === '/0xsol/instructions') return swapOnSolana(counter, body)
    if (path !== '/0xcc/status') return undefined
    const { deposit, payout } = counter.bridges.find(query.get('originTxHash')) ?? {}
    return Response.json({
      status: payout ? 'bridge_filled' : deposit ? 'bridge_pending' : 'origin_tx_pending',
    })
  }
}

async function swap({ desk }: Counter, query: URLSearchParams): Promise<Response> {
  const taker = query.get('taker') ?? ''
  const deal = await desk(PROVIDERS.zeroEx, {
    from: assetOf(query.get('chainId'), query.get('sellToken')),
    to: assetOf(query.get('chainId'), query.get('buyToken')),
    amountIn: BigInt(query.get('sellAmount') ?? 0),
    sender: taker,
    recipient: taker,
    slippageBps: Number(query.get('slippageBps')),
    fee: { bps, recipient, side: 'output' },
  })
  if (!deal?.call) return Response.json({ liquidityAvailable: false })
  const { to, data, value } = deal.call
  return Response.json({
    liquidityAvailable: true,
    buyAmount: String(deal.amountOut),
    minBuyAmount: String(deal.minOut),
    allowanceTarget: deal.spender,
    issues: { allowance: deal.from.address ? { actual: '0', spender: deal.spender } : null },
    fees: { integratorFee: { amount: String(deal.feeAmount), token: query.get('buyToken'), type: 'volume' } },
    transaction: { to, data, value },
  })
}

async function bridge({ ground, desk }: Counter, query: URLSearchParams): Promise<Response> {
  const deal = await desk(PROVIDERS.zeroEx, {
    from: assetOf(query.get('originChain'), query.get('sellToken')),
    to: assetOf(query.get('destinationChain'), query.get('buyToken')),
    amountIn: BigInt(query.get('sellAmount') ?? 0),
    sender: query.get('originAddress') ?? '',
    recipient: query.get('destinationAddress') ?? '',
    slippageBps: Number(query.get('slippageBps')),
    fee: { bps, recipient, side: 'input' },
  })
  if (!deal) return Response.json({ liquidityAvailable: false })
  const { call, instructions = [] } = deal
  const transaction = call
    ? { chainType: 'evm', details: { to: call.to, data: call.data, value: call.value } }
    : {
        chainType: 'svm',
        details: {
          serializedTransaction: unsignedTransaction(await ground.solana(), deal.sender, instructions),
        },
      }
  const fees = {
    integratorFee: { amount: String(deal.feeAmount), token: query.get('sellToken') },
    bridgeNativeFee: { amount: String(deal.nativeFee) },
  }
  return Response.json({
    liquidityAvailable: true,
    allowanceTarget: deal.spender,
    quotes: [
      {
        buyAmount: String(deal.amountOut),
        estimatedTimeSeconds: deal.seconds,
        fees,
        issues: { allowance: null },
        transaction,
      },
    ],
  })
}

/** This API takes and gives amounts as JSON numbers of up to 64 bits, so they bypass `JSON` here. */
async function swapOnSolana({ desk, lookupTable }: Counter, body: string): Promise<Response> {
  const asked = JSON.parse(body) as InstructionsBody
  const amountIn = /"amount_in":(\d+)[,}]/.exec(body)?.[1]
  if (!amountIn) return Response.json({ error: 'amount_in: expected u64' }, { status: 422 })
  const isStock = [asked.token_in, asked.token_out].some((mint) => mint.startsWith('Xs'))
  const deal = await desk(PROVIDERS.zeroEx, {
    from: assetOf('solana', asked.token_in),
    to: assetOf('solana', asked.token_out),
    amountIn: BigInt(amountIn),
    sender: asked.taker,
    recipient: asked.taker,
    slippageBps: asked.slippage_bps,
    fee: isStock ? undefined : { bps, recipient: SERVICE_FEE.solana, side: 'input' },
  })
  if (!deal?.instructions) return Response.json({ error: 'No route found' }, { status: 400 })
  const rest = JSON.stringify({
    instructions: deal.instructions.map(written),
    address_lookup_tables: [await lookupTable()],
  })
  return new Response(`{"amount_out":${deal.amountOut},${rest.slice(1)}`, {
    headers: { 'content-type': 'application/json' },
  })
}

function written({ programAddress, accounts = [], data = new Uint8Array() }: Instruction): object {
  return {
    program_id: [...bytesOf(programAddress)],
    accounts: accounts.map(({ address, role }) => ({
      pubkey: [...bytesOf(address)],
      is_signer: isSignerRole(role),
      is_writable: isWritableRole(role),
    })),
    data: [...data],
  }
}
