/*
 * Answers one request of a WalletConnect session. An unknown session, a result that is still to be
 * sent, a scam, an unsuitable signer or a network method each ends the handling early, in that
 * order. What remains goes to the site pipeline, whose answer comes back through `deliver`.
 * Results are recorded before they are sent, under the request's topic and id, so that a repeated
 * request can be answered without being carried out again.
 */
import type { IWalletKit, WalletKitTypes } from '@reown/walletkit'
import { getSdkError } from '@walletconnect/utils'

import { routeSiteCall } from '#guard/core/routeSiteCall.ts'
import { chainByCaip2, chainByNumericId } from '#guard/pipeline/chainByNumericId.ts'
import type { SiteAnswer } from '#guard/pipeline/siteCall.ts'
import { submitSiteCall } from '#guard/pipeline/sitePipeline.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { approvedRequest, recordApproved } from './approvedRequests.ts'
import { wcGrantKey } from './refreshWcSessions.ts'
import { t } from './texts.ts'
import { useWalletConnect } from './useWalletConnect.ts'
import { callerOf, verifyWarnings, wcPeerOf } from './wcPeer.ts'
import { type SessionNamespaces, checkWcSigner, sessionAccountFor, wcParams, wcResult } from './wcRequest.ts'

type SessionRequest = WalletKitTypes.SessionRequest
/**
 * `respond` spreads this into the JSON-RPC response, which carries either a result or an error.
 */
type Reply = { result: unknown } | { error: { code: number; message: string } }

const SCAM = "Refused: WalletConnect's Verify service lists this site as a scam."

const LEFT_OUT = "This connection doesn't include that network. Connect again to use it."
const NETWORK_METHODS: ReadonlySet<string> = new Set([
  'wallet_switchEthereumChain',
  'wallet_addEthereumChain',
])

/**
 * Also the call's id in the pipeline. `listenToKit` relies on its ending in a colon and the
 * request's id.
 */
export const wcRequestKey = ({ topic, id }: SessionRequest): string => `${topic}:${id}`

export async function handleSessionRequest(
  kit: IWalletKit,
  event: SessionRequest,
  accounts: readonly WalletAccount[],
): Promise<void> {
  const { chainId, request } = event.params
  const key = wcRequestKey(event)
  const refuse = (code: number, message: string) => respond(kit, event, { error: { code, message } })

  const session = kit.getActiveSessions()[event.topic]
  if (!session) return refuse(5000, 'Unknown session.')
  const earlier = approvedRequest(key)
  // The result was recorded but its sending wasn't confirmed, so it goes out again without asking
  // the user. The test is `in` because null can be a result too.
  if (earlier && 'result' in earlier) return sendResult(kit, event, earlier.result)

  const peer = wcPeerOf(session.peer.metadata, event.verifyContext)
  if (peer.isScam) {
    useWalletConnect.setState({ error: t('wc.err.refusedRequestScam', { name: peer.name }) })
    return refuse(4100, SCAM)
  }
  const address = sessionAccountFor(session.namespaces, chainId)
  const reason = checkWcSigner(request, address, chainId)
  if (reason) {
    useWalletConnect.setState({ error: t('wc.err.refusedRequest', { name: peer.name, reason }) })
    return refuse(4100, reason)
  }

  const { method } = request
  const params = wcParams(method, request.params)
  const network = routeNetworkCall(method, params, session.namespaces)
  if (network) return respond(kit, event, network)
  const family = chainId.startsWith('solana:') ? 'solana' : 'evm'
  // The letter case of an EVM address is only a checksum, so it is ignored. Solana's base58
  // addresses differ by case and must match exactly.
  const account = accounts.find(({ evmAddress, solanaAddress }) =>
    family === 'solana' ? solanaAddress === address : evmAddress.toLowerCase() === address?.toLowerCase(),
  )
  // An `earlier` record that gets this far holds no result: the request was approved once, so the
  // user is warned before approving it again. Without a matching account the call carries a
  // refusal instead.
  await submitSiteCall({
    ...callerOf(peer),
    ...(account ? { account } : { refusal: t('wc.signer.gone') }),
    id: key,
    grantKey: wcGrantKey(event.topic),
    family,
    method,
    params,
    chain: chainByCaip2(chainId),
    dangers: [...(earlier ? [t('wc.approvedBefore')] : []), ...verifyWarnings(peer)],
    deliver: (answer) => deliver(kit, event, answer),
  })
}

/** Sites change networks by themselves within the session, and never beyond it. */
function routeNetworkCall(
  method: string,
  params: readonly unknown[],
  namespaces: SessionNamespaces,
): Reply | undefined {
  if (!NETWORK_METHODS.has(method)) return undefined
  let isLeftOut = false
  // `isLeftOut` separates a network that the wallet knows but the session lacks from one it
  // doesn't know. If the session has only 'eip155:1' and the site asks for a known 8453, this
  // returns false and the site reads `LEFT_OUT`.
  const hasChain = (id: number) => {
    const isIncluded = sessionAccountFor(namespaces, `eip155:${id}`) !== undefined
    isLeftOut = !isIncluded && chainByNumericId(id) !== undefined
    return isIncluded
  }
  const route = routeSiteCall({ ns: 'evm', method, params }, undefined, {
    hasChain,
    nearSignIn: () => undefined,
  })
  // Each request names its own chain, so there is no current network to change here, and null
  // tells the site that it worked.
  if (route.is !== 'refuse') return { result: null }
  return { error: isLeftOut ? { ...route.error, message: LEFT_OUT } : route.error }
}

function deliver(kit: IWalletKit, event: SessionRequest, answer: SiteAnswer): Promise<void> {
  switch (answer.is) {
    case 'result':
      return sendResult(kit, event, wcResult(event.params.request.method, answer.result))
    case 'rejected':
      return respond(kit, event, { error: getSdkError('USER_REJECTED') })
    case 'failed':
      return respond(kit, event, { error: { code: 5000, message: answer.message } })
  }
}

async function sendResult(kit: IWalletKit, event: SessionRequest, result: unknown): Promise<void> {
  const key = wcRequestKey(event)
  // The order matters. If sending fails, the record keeps the result for the next time the kit
  // hands the request in. Once it is out, the second write drops the result but keeps the key, so
  // a repeat is still recognized.
  recordApproved({ key, result })
  await respond(kit, event, { result })
  recordApproved({ key })
}

const respond = (kit: IWalletKit, { topic, id }: SessionRequest, reply: Reply) =>
  kit.respondSessionRequest({ topic, response: { id, jsonrpc: '2.0', ...reply } })
