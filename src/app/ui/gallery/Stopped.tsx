/*
 * Draws an action sheet over a made-up job, so that a review, a running job and a half-finished
 * one can be looked at. useFlow gets its plan at once, with the time until which it is good; act
 * then hands the fixed steps to runJob, which reports through onProgress. Nothing is sent, because
 * each send only resolves with a ready answer.
 */
import { useState } from 'react'

import { CoinMark } from '#app/ui/CoinMark.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { pause } from '#lib/pause.ts'
import { type JobStep, runJob } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'

const hash = '0x5c1ea0cbb9d0a1f7a2d3f1b6d6a1a1c07ea9f31a0cbb9d0a1f7a2d3f1b6d90ab'
const steps: JobStep[] = [
  {
    label: 'Swap 12,000 MON for USDC',
    leaves: 'Your money is in your wallet, as USDC.',
    send: () => Promise.resolve({ is: 'done', hash }),
  },
  {
    label: 'Move to Solana',
    // Two seconds keep this step in sight while it runs. It then resolves as unsent, with the
    // error as a value, and doesn't reject.
    send: async () => {
      await pause(2000)
      return { is: 'unsent', error: new UserError('The bridge turned the amount down.') }
    },
  },
  { label: 'Service fee', send: () => Promise.resolve(undefined) },
]

/** A quote that runs out, then a job of three steps that stops after the first. */
export function Stopped() {
  // Kept in state, the deadline stays 40 seconds after the first render. Worked out in the body,
  // it would move on with each render.
  const [untilMs] = useState(() => Date.now() + 40_000)
  const flow = useFlow({
    atOnce: true,
    plan: () => Promise.resolve({ untilMs }),
    goodUntilMs: (plan) => plan.untilMs,
    act: (_plan, onProgress) => runJob(steps, { onProgress }),
  })
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={() => undefined}
      form={{ title: 'Swap', button: 'Review' }}
      review={() => ({
        title: 'Check and swap',
        lead: {
          label: 'You receive',
          mark: <CoinMark symbol="SOL" chainId="solana" />,
          amount: '2.648214',
          symbol: 'SOL',
        },
        facts: { 'You pay': '12,000 MON', 'You get at least': '2.621731 SOL' },
        button: 'Swap 12,000 MON',
        doing: 'Swapping…',
      })}
      done={() => ({ title: 'Swapped' })}
      partial={() => ({ title: 'Swapped, but still on Monad' })}
    />
  )
}
