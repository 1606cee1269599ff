import { AmountField } from '#app/ui/AmountField.tsx'
import { Choices } from '#app/ui/Choices.tsx'

/** The step of a payment that asks how much. */
export function AmountStep({ amount, onChange }: { amount: string; onChange: (amount: string) => void }) {
  return (
    <>
      <AmountField
        label="Amount"
        bare
        sign="$"
        value={amount}
        onChange={onChange}
        note="Balance $4,310.20, in USDC on Monad"
      />
      <Choices
        label="Amounts"
        look="fill"
        choices={['5', '20', '50', '100'].map((id) => ({ id, text: `$${id}` }))}
        chosen={amount}
        onChoose={onChange}
      />
    </>
  )
}
