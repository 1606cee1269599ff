import { backendClient } from '#config/backendClient.ts'
import { appOrigin, profile } from '#config/deployment/profile.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

const ONRAMP_EVM_NETWORKS = ['ethereum', 'polygon', 'base_network', 'avalanche']

export interface OnrampSession {
  /** Stripe's own page for this purchase. */
  readonly redirectUrl: string
  /** For the widget. */
  readonly clientSecret: string
}

type Buyer = Pick<WalletAccount, 'evmAddress' | 'solanaAddress' | 'stellarAddress'>

export async function startOnrampSession(
  account: Buyer,
  fetch: Fetch = serviceFetch.backend,
): Promise<OnrampSession> {
  const body = {
    evm: account.evmAddress || undefined,
    solana: account.solanaAddress || undefined,
    stellar: account.stellarAddress || undefined,
  }
  const answer = await backendClient
    .json('/stripe/onramp-session', { body, fetch })
    .catch((error: unknown) => {
      throw error instanceof HttpError ? refusal(attempt((): unknown => JSON.parse(error.text))) : error
    })
  const session = asRecord(answer)
  const redirectUrl = asText(session['redirectUrl'])
  if (session['error'] || !isSafeLink(redirectUrl)) throw refusal(session)
  const reason = verifyOnrampDelivery(account, session)
  if (reason) throw new UserError(`Delivery verification failed (${reason}) — aborted for your safety`)
  return { redirectUrl, clientSecret: asText(session['clientSecret']) }
}

/** Why the session might deliver to somebody else; nothing if it can't. */
function verifyOnrampDelivery(account: Buyer, session: Record<string, unknown>): string | undefined {
  if (session['lockWalletAddress'] !== true) return 'wallet lock missing'
  const locked = Object.entries(asRecord(session['walletAddresses'])).filter(
    ([, address]) => address !== undefined && typeof address !== 'object',
  )
  for (const [network, value] of locked) {
    const address = asText(value)
    let isOwn: boolean
    if (ONRAMP_EVM_NETWORKS.includes(network))
      isOwn = address.toLowerCase() === account.evmAddress.toLowerCase()
    else if (network === 'solana') isOwn = address === account.solanaAddress
    else if (network === 'stellar') isOwn = address === account.stellarAddress
    // The name is the backend's, and would stand in a sentence of ours.
    else return `unexpected ${/^\w{1,24}$/.test(network) ? network : 'unknown'} delivery address`
    if (!isOwn || address === '') return `${network} address is not yours`
  }
  return locked.length === 0 ? 'no delivery address locked' : undefined
}

function refusal(answer: unknown): Error {
  const reason = asText(asRecord(answer)['error'])
  return reason ? new ServiceRefusal('Stripe', reason) : new Error('Stripe onramp unavailable')
}

function isSafeLink(link: string): boolean {
  const url = attempt(() => new URL(link))
  return url?.protocol === 'https:' || (profile === 'local' && url?.origin === appOrigin)
}
