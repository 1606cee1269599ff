/*
 * Connects the kit's events to the site pipeline and returns a function that stops this. Requests
 * the kit had stored take the same path as new ones, after the handlers are registered. Expired
 * requests and ended sessions withdraw their calls from the pipeline.
 */
import type { IWalletKit, WalletKitTypes } from '@reown/walletkit'

import { endSiteGrant } from '#guard/pipeline/endSiteGrant.ts'
import { withdrawSiteCalls } from '#guard/pipeline/sitePipeline.ts'
import { unlockedAccounts } from '#guard/pipeline/unlockedAccounts.ts'
import { useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'

import { recordApproved } from './approvedRequests.ts'
import { handleSessionProposal, wcProposalRequestId } from './handleSessionProposal.ts'
import { handleSessionRequest, wcRequestKey } from './handleSessionRequest.ts'
import { refreshWcSessions, wcGrantKey } from './refreshWcSessions.ts'

export function listenToKit(kit: IWalletKit): () => void {
  let isListening = true
  /** The relay delivers at least once, and the kit repeats stored requests a second after its start. */
  const seen = new Set<string>()
  const expired = new Set<number>()

  const onRequest = async (event: WalletKitTypes.SessionRequest) => {
    const key = wcRequestKey(event)
    if (seen.has(key)) return
    // Marked before the wait below, so a second delivery during it is dropped.
    seen.add(key)
    const accounts = await unlockedAccounts()
    // An answer that doesn't get out leaves the request with the kit, which hands it in again at its next start.
    if (isListening && !expired.has(event.id))
      await handleSessionRequest(kit, event, accounts).catch(() => undefined)
  }
  const onEnd = ({ topic }: { topic: string }) => isListening && forgetSession(kit, topic)

  kit.on('session_proposal', (proposal) => isListening && void handleSessionProposal(kit, proposal))
  kit.on('proposal_expire', ({ id }) => withdrawSiteCalls((call) => call.id === wcProposalRequestId(id)))
  kit.on('session_request', (event) => void onRequest(event))
  kit.on('session_request_expire', ({ id }) => {
    expired.add(id)
    // The event has only the id, while keys are 'topic:id', so 17 matches 'abc:17'. `seen` holds
    // request keys alone, which spares a proposal's 'wc-proposal:17'.
    withdrawSiteCalls((call) => seen.has(call.id) && call.id.endsWith(`:${id}`))
  })
  kit.on('session_delete', onEnd)
  kit.engine.signClient.events.on('session_expire', onEnd)
  // Records a request as soon as it becomes busy, so a reload before its result still leaves a
  // trace. The bare key would replace a recorded result, hence the check of `undelivered`.
  const unsubscribe = useSiteQueue.subscribe(({ busyId, queue }, before) => {
    if (busyId && busyId !== before.busyId && seen.has(busyId) && !queue[0]?.undelivered)
      recordApproved({ key: busyId })
  })
  for (const event of kit.getPendingSessionRequests()) void onRequest(event)

  return () => {
    // The handlers stay registered on the kit; this flag makes them ignore new proposals, requests
    // and session ends.
    isListening = false
    unsubscribe()
    withdrawSiteCalls((call) => call.transport === 'wc')
  }
}

export function forgetSession(kit: IWalletKit, topic: string): void {
  const grantKey = wcGrantKey(topic)
  withdrawSiteCalls((call) => call.grantKey === grantKey)
  endSiteGrant(grantKey)
  refreshWcSessions(kit)
}
