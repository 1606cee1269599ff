import { useEffect, useRef } from 'react'

import type { Panels } from '#app/navigation/usePanels.ts'
import { type OpeningReason, type ProposalRequest, useProposalRequest } from '#app/session/proposalRequest.ts'
import { troubleOf } from '#app/ui/flow/endingOf.ts'
import { tellTrouble } from '#app/ui/flow/tellTrouble.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { agentKeys } from '#config/storageKeys/agent.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { attempt } from '#lib/attempt.ts'
import type { UnattendedMode } from '#orders/unattendedModes.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import type { ReceiptMeta } from '#receipts/core/receipt.ts'
import type { MainState, TabId } from '#shell/mainState.ts'
import type { MainActions } from '#shell/useMainView.ts'
import { holdingNamed } from '#shell/wiring/holdingOf.ts'
import type { Arrival } from '#shell/wiring/RoomWiring.ts'

export type ProposalOrigin = 'chat' | ProposalRequest['origin']

interface PanelLeaving {
  closed: () => void
  /** The person decided nothing, and a payment may still be on its way. */
  locked: () => void
}

/** The wallet as it is when a proposal comes. */
export interface ProposalHost extends Pick<Panels, 'has'> {
  account: WalletAccount
  portfolio: Portfolio | undefined
  holdings: readonly ExternalHolding[]
  modes: readonly UnattendedMode[]
  /** Opens the panel, and tells how it went away. */
  review: (arrival: Arrival, leaving: PanelLeaving) => void
  showTab: (tab: TabId) => void
}

type Wallet = Pick<ProposalHost, 'portfolio' | 'holdings' | 'modes'> & { account: WalletAccount | undefined }

/** Takes proposals from the queue and the light page, and returns the way in for the chat. */
export function useProposals(
  view: MainState['view'],
  main: MainActions,
  { account, ...wallet }: Wallet,
): (action: AgentAction, meta?: ReceiptMeta) => void {
  const pending = useRef<PanelLeaving>(undefined)
  const setPending = useLatestCallback((leaving?: PanelLeaving) => {
    pending.current?.closed()
    pending.current = leaving
  })
  useEffect(() => () => pending.current?.locked(), [])
  useEffect(() => {
    if (view === 'none') setPending()
  }, [view, setPending])

  const dispatch = useLatestCallback(
    (action: AgentAction, meta?: ReceiptMeta, origin: ProposalOrigin = 'chat', reason?: OpeningReason) => {
      if (!account) return
      const host: ProposalHost = {
        ...wallet,
        account,
        has: main.has,
        review: (arrival, leaving) => {
          setPending(leaving)
          main.arrive(arrival)
        },
        showTab: (tab) => {
          main.close()
          main.go(tab)
        },
      }
      import('./dispatchAgentProposal.ts')
        .then((file) => file.dispatchAgentProposal(host, action, meta, origin, reason))
        .catch(sayWhy)
    },
  )

  const isOpen = account !== undefined
  const accountId = account?.id
  const isLoaded = isOpen && wallet.portfolio !== undefined
  const waiting = useProposalRequest((store) => store.request)
  const isReady = isOpen && waiting !== null && hasItsHolding(waiting.action, wallet.portfolio)
  useEffect(() => {
    const { request } = useProposalRequest.getState()
    if (!request || !isReady) return
    useProposalRequest.setState({ request: null })
    if (request.accountId === accountId) dispatch(request.action, undefined, request.origin, request.reason)
  }, [waiting, isReady, accountId, dispatch])

  useEffect(() => {
    if (!isLoaded || !attempt(() => sessionStorage.getItem(agentKeys.liteProposal))) return
    import('#agent/lite/handOff.ts')
      .then((file) => file.takeAgentLiteProposal())
      .then((proposal) => proposal && dispatch(proposal.action, proposal.meta))
      .catch(sayWhy)
  }, [isLoaded, dispatch])

  return dispatch
}

/** A sale needs it, and its network may be the last to answer. What isn't there once all have, isn't held. */
function hasItsHolding(
  { tool, token = '', address = token, chain }: AgentAction,
  portfolio: Portfolio | undefined,
): boolean {
  if (tool !== 'sell') return true
  if (!portfolio) return false
  return !portfolio.pendingChains || holdingNamed(portfolio.rows, address, chain) !== undefined
}

const sayWhy = (error: unknown) => tellTrouble(troubleOf(error))
