/*
 * Loads the wallet agent's registration, reputation summary and recent feedback as one record for
 * a component to show. The hook starts a load when it mounts, and `refresh` starts another. `load`
 * runs the three reads side by side and passes on the progress of the feedback scan, while the
 * hook merges each piece of news into one state object. A failure ends up as text in `problem`.
 */
import { useCallback, useEffect, useRef, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { WALLET_AGENT_ID } from '#config/deployment/agentIdentity.ts'
import { chainById } from '#core/chains/chains.ts'
import { UserError } from '#lib/UserError.ts'

import { type AgentRegistration, readAgentIdentity } from './readAgentIdentity.ts'
import { type ReputationSummary, readReputation } from './readReputation.ts'
import { type FeedbackScan, scanFeedback } from './scanFeedback.ts'
import { identityT as t } from './texts.ts'

export interface AgentRecord {
  readonly registration: AgentRegistration
  readonly summary: ReputationSummary
  readonly scan: FeedbackScan
  readonly readAtMs: number
}

export interface AgentRecordState {
  readonly record?: AgentRecord | undefined
  readonly loading: boolean
  /** How many of the block windows have been read, once that has begun. */
  readonly progress?: { readonly done: number; readonly total: number } | undefined
  readonly problem?: string | undefined
}

/** Everything but the attestation, which may fail alone. An earlier record stays in sight while a new one loads. */
export function useAgentIdentity(): AgentRecordState & { refresh: () => void } {
  const [state, setState] = useState<AgentRecordState>({ loading: true })
  const latest = useRef(0)
  const refresh = useCallback(() => {
    // Each load takes the next number, and `tell` drops news from any but the newest. When load 1
    // ends after load 2 has begun, its record, progress and error are all ignored.
    const run = ++latest.current
    const tell = (news: Partial<AgentRecordState>) =>
      run === latest.current && setState((now) => ({ ...now, ...news }))
    tell({ loading: true, progress: undefined, problem: undefined })
    load((done, total) => void tell({ progress: { done, total } })).then(
      (record) => tell({ record, loading: false }),
      (error: unknown) => tell({ problem: humanizeError(error), loading: false }),
    )
  }, [])
  useEffect(refresh, [refresh])
  return { ...state, refresh }
}

async function load(onProgress: (done: number, total: number) => void): Promise<AgentRecord> {
  const chain = chainById('monad')
  if (!chain) throw new UserError(t('id.noMonad'))
  // One rejected read rejects the whole record, and the hook then keeps the one it had.
  const [registration, summary, scan] = await Promise.all([
    readAgentIdentity(chain, WALLET_AGENT_ID),
    readReputation(chain, WALLET_AGENT_ID),
    scanFeedback(chain, WALLET_AGENT_ID, onProgress),
  ])
  return { registration, summary, scan, readAtMs: Date.now() }
}
