/*
 * Shows a swap form in its error state, with the fields, the slippage choice and the footer
 * working together. One amount string in Form feeds both the pay field and the sell field, and a
 * single comparison with the balance decides the error, the footer note and whether Review is
 * disabled.
 */
import { useState } from 'react'

import { AmountField } from '#app/ui/AmountField.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { CoinButton } from '#app/ui/CoinButton.tsx'
import { CoinMark } from '#app/ui/CoinMark.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { PayReceive } from '#app/ui/PayReceive.tsx'
import { SlippageChoice } from '#app/ui/SlippageChoice.tsx'
import { TextField } from '#app/ui/TextField.tsx'

const nothing = () => undefined
/**
 * Builds the coin button for a field; chainId picks the mark, and network is the text shown as its
 * note.
 */
const coin = (symbol: string, chainId: string, network: string) => (
  <CoinButton
    mark={<CoinMark symbol={symbol} chainId={chainId} />}
    symbol={symbol}
    note={network}
    onClick={nothing}
  />
)

export function Form() {
  // Starts above the balance of 1204.5, so the error is visible at once.
  const [amount, setAmount] = useState('1500')
  // In basis points: 300 is 3%.
  const [bps, setBps] = useState(300)
  // Used by both the max button and the link in the error. It writes plain "1204.5", since Number
  // can't read the displayed "1,204.5" with its comma.
  const takeAll = () => setAmount('1204.5')
  // Strictly greater, so taking the whole balance clears the error. An empty field counts as 0 and
  // isn't over. The balance also appears below as 1_204_500n with 3 decimals, so a new balance has
  // to be changed in each place.
  const over = Number(amount) > 1204.5
  return (
    <Panel label="Swap">
      <PanelBar title="Swap" onClose={nothing} />
      <PayReceive
        pay={
          <AmountField
            label="You pay"
            value={amount}
            onChange={setAmount}
            coin={coin('MON', 'monad', 'Monad')}
            balance="1,204.5"
            onMax={takeAll}
            error={
              over && (
                <>
                  You have 1,204.5 MON. <LinkButton onClick={takeAll}>Use all of it</LinkButton>
                </>
              )
            }
          />
        }
        receive={
          <AmountField
            label="You receive"
            value="0.017182"
            coin={coin('ETH', 'arbitrum', 'Arbitrum')}
            note="≈ $57.96"
          />
        }
        onFlip={nothing}
      />
      <SlippageChoice bps={bps} onChange={setBps} warning={(pct) => `You may get up to ${pct}% less.`} />
      <AmountField
        label="Amount to sell"
        value={amount}
        onChange={setAmount}
        coin="MON"
        shares={{ of: 1_204_500n, decimals: 3 }}
      />
      <TextField label="Send the result to" value="mira.eth" onChange={nothing} note="Mira, 0x71C7…976F" />
      <Footer note={over && 'Lower the amount to go on.'}>
        <BigButton disabled={over}>Review</BigButton>
      </Footer>
    </Panel>
  )
}
