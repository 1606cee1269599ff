import type { CashClient } from '@zkp2p/cash'
import { custom } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { agreed } from '#chains/agreed.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { peerService } from '#config/deployment/ramps.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import { cashOutT as t } from './texts.ts'

const TIMEOUT_MS = 30_000

let creation: Promise<CashClient> | undefined

/** One for the page. Its half a megabyte is loaded on first use; a failed load is tried again. */
export function peerClient(): Promise<CashClient> {
  return (creation ??= create().catch((error: unknown) => {
    creation = undefined
    throw error
  }))
}

async function create(): Promise<CashClient> {
  const { createCashClient } = await import('@zkp2p/cash')
  return createCashClient({
    environment: 'production',
    transport: channel('base'),
    creationRateTransport: agreedChannel('ethereum'),
    indexerUrl: peerService.indexerUrl,
    curatorUrl: peerService.curatorUrl,
    referrer: 'zelvar',
  })
}

/** Through the wallet's own nodes, as they are set at each request. */
const channel = (chainId: string) =>
  custom({ request: (asked) => evmClient(activeChain(chainId)).request(asked) }, { retryCount: 0 })

/** What is read here fixes the price of an order, so no single node gets to name it. */
const agreedChannel = (chainId: string) =>
  custom(
    { request: (asked) => agreed(activeChain(chainId), (one) => evmClient(one).request(asked)) },
    { retryCount: 0 },
  )

/** Gives a request of the client a time limit, and marks its reasons as Peer's words. */
export function askPeer<Answer>(request: Promise<Answer>): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('The request to Peer timed out.')), TIMEOUT_MS)
    void request.then(resolve, (error: Error) => reject(explained(error))).finally(() => clearTimeout(timer))
  })
}

function explained(cause: Error & { code?: unknown }): Error {
  if (cause.name !== 'CashError') return cause
  if (cause.code === 'ACTIVE_INTENT_BLOCKS_WITHDRAWAL')
    return new UserError(t('cashOut.err.liveBuyer'), { cause })
  if (cause.code === 'PAYEE_VERIFICATION_REQUIRED')
    return new UserError(t('cashOut.err.unverified'), { cause })
  return new ServiceRefusal('Peer', cause.message, { cause })
}
