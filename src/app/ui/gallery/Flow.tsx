/*
 * Plays a whole payment without a network: timers stand in for the work, and the typed amount
 * picks the ending. Flow mounts Pay while the sheet is open; Pay hands useFlow three steps (plan,
 * act, checkStatus) and gives the resulting flow to ActionSheet along with the texts for each
 * stage. The plan's sum is what the review and done views print.
 */
import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { CoinMark } from '#app/ui/CoinMark.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Declined } from '#app/ui/flow/flow.ts'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { UserError } from '#lib/UserError.ts'

import { AmountStep } from './AmountStep.tsx'

/**
 * Resolves after the given milliseconds and never rejects, so the pauses below can't cause a
 * failure of their own.
 */
const wait = (ms: number) => new Promise((go) => setTimeout(go, ms))
const mira = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const hash = '0x9f31a0cbb9d0a1f7a2d3f1b6d6a1a1c07ea9f31a0cbb9d0a1f7a2d3f1b6dc07e'

/** How a payment goes: type 50 for a good end, 7 for silence, 8 for a refusal, 9 for too much. */
export function Flow() {
  // Starts open, so the sheet is there on arrival. Closing unmounts Pay, so pressing Send again
  // begins with 50 and a new flow.
  const [open, setOpen] = useState(true)
  return (
    <main className="gallery">
      <BigButton onClick={() => setOpen(true)}>Send</BigButton>
      {open && <Pay onClose={() => setOpen(false)} />}
    </main>
  )
}

function Pay({ onClose }: { onClose: () => void }) {
  const [amount, setAmount] = useState('50')
  // An empty field counts as 0 and gives "$0.00"; "50" gives "$50.00". The form separately reports
  // "Enter an amount." when the field is empty.
  const sum = `$${Number(amount || 0).toFixed(2)}`
  const flow = useFlow({
    plan: async () => {
      await wait(300)
      // A refusal at this stage is returned as a value, not thrown. Other amounts yield a plan
      // that carries the formatted sum.
      return amount === '9' ? new Declined('You’re 3 MON short. You have 12 MON.') : { sum }
    },
    act: async (_plan, onProgress) => {
      await wait(600)
      // Comes before onProgress, so this failure happens with no hash reported.
      if (amount === '8') throw new UserError('Base doesn’t answer.')
      // The hash has to be reported before the throw for 7, as that is what separates the two
      // failures: with 8 nothing was sent, with 7 something was sent and its result is unknown.
      onProgress({ hash })
      if (amount === '7') throw new Error('No answer')
      return { seconds: 0.8 }
    },
    // Answers undefined each time, so asking again never settles how the payment ended.
    checkStatus: async () => {
      await wait(100)
      return undefined
    },
  })
  // Adding "panel" to the query string, with or without a value, switches the panel prop on.
  return (
    <ActionSheet
      panel={new URLSearchParams(location.search).has('panel')}
      flow={flow}
      onClose={onClose}
      form={{
        title: 'How much for Mira?',
        steps: [2, 3],
        button: 'Next',
        missing: amount ? undefined : 'Enter an amount.',
        others: <BigButton variant="plain">Send to someone else</BigButton>,
        children: <AmountStep amount={amount} onChange={setAmount} />,
      }}
      review={(plan) => ({
        title: 'Check and send',
        lead: {
          mark: <CoinMark symbol="USDC" chainId="monad" address={mira} trust="verified" />,
          amount,
          symbol: 'USDC',
          note: `${plan.sum} · on Monad`,
        },
        party: {
          label: 'To',
          name: 'Mira',
          address: mira,
          notes: [
            {
              tone: 'wait',
              title: 'Your first payment to this address',
              text: 'Compare every group, the middle too.',
            },
            { tone: 'info', text: 'You paid Mira at another address before.' },
          ],
        },
        steps: [3, 3],
        button: `Send ${plan.sum}`,
        doing: 'Sending…',
        back: 'Change the amount',
        facts: { 'Paid in': 'USDC on Monad', Fee: 'Less than a cent', Arrives: 'In a second or two' },
      })}
      done={({ seconds }, plan) => ({
        title: `Mira has ${plan.sum}`,
        text: `It arrived in ${seconds} seconds.`,
        facts: { 'Paid in': 'USDC on Monad', Fee: '$0.0004' },
        others: <BigButton variant="plain">Save Mira as a friend</BigButton>,
      })}
      unsure={() => ({ title: 'It may have arrived' })}
      receiptUrl={(sent) => `https://example.org/tx/${sent}`}
    />
  )
}
