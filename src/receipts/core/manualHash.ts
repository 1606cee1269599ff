import { AGENT_MANUAL } from '#core/agent/manual/manual.ts'

import { receiptDigest } from './receiptHash.ts'

/** Says in each receipt which rules the agent was under. Anyone can recompute it from `/agent/manual`. */
export const MANUAL_HASH = receiptDigest(AGENT_MANUAL)
