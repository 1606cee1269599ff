/*
 * Shows the risk notice that comes before lending, with its texts fixed and both handlers doing
 * nothing, so it stays on screen. The third risk has no title, which shows how a bare body looks
 * beside titled ones.
 */
import { RiskGate } from '#app/ui/trade/RiskGate.tsx'

const nothing = () => undefined

export function Gate() {
  return (
    <RiskGate
      title="Before you lend"
      heading="Three things can cost you money"
      risks={[
        {
          title: 'You can be liquidated',
          body: 'If what you supplied falls in value, part of it is sold at a loss. Nobody asks first.',
        },
        { title: 'Rates change', body: 'What you earn and what you owe move with the market.' },
        { body: 'ZELVAR is not the lender. If the contracts fail, we can’t get your money back.' },
      ]}
      agreement="I understand that I can lose what I supply."
      accept="Open lending"
      onAccept={nothing}
      onClose={nothing}
    />
  )
}
