import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Change } from '#app/ui/Change.tsx'
import { Chart } from '#app/ui/Chart.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Money } from '#app/ui/Money.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { Total } from '#app/ui/Total.tsx'

const prices = [
  177, 179, 178, 181, 183, 182, 184, 187, 185, 183, 181, 186, 189, 192, 190, 193, 192, 195, 199, 197, 196,
  192, 194, 198, 201, 204, 202, 200, 203, 206, 208, 206, 205.4,
]

export function Coin() {
  const [span, setSpan] = useState('24h')
  return (
    <PageShell narrow>
      <PanelBar
        title="Solana"
        note="1 SOL = $205.38"
        mark={<TokenIcon symbol="SOL" />}
        onClose={() => undefined}
      />
      <section>
        <Total>$2,918.04</Total>
        <p className="z-total-line">
          <span>
            <Change percent={1.8} /> today
          </span>
          <Money>14.2081 SOL</Money>
        </p>
      </section>
      <Chart values={prices} label="Price over 24 hours, rising" />
      <Choices
        label="Span"
        look="quiet"
        choices={['24h', '7d', '30d', 'All'].map((id) => ({ id, text: id }))}
        chosen={span}
        onChoose={setSpan}
      />
      <Facts facts={{ 'Share of your money': '23%', 'Bought at, on average': '$148.20' }} />
      <Footer>
        <BigButton>Send</BigButton>
        <div className="z-pair">
          <BigButton variant="ghost">Trade</BigButton>
          <BigButton variant="ghost">Receive</BigButton>
        </div>
      </Footer>
    </PageShell>
  )
}
