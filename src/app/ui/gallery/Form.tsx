import { BigButton } from '#app/ui/BigButton.tsx'
import { CoinButton } from '#app/ui/CoinButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'

const nothing = () => undefined
const choose = 'choose another coin'

export function Form() {
  return (
    <PageShell narrow>
      <PanelBar title="Trade" onClose={nothing} />
      <div className="z-group">
        <TextField
          label="You pay"
          big
          inputMode="decimal"
          value="1,500"
          onChange={nothing}
          error={
            <>
              You have 1,204.5 MON. <LinkButton onClick={nothing}>Use all of it</LinkButton>
            </>
          }
          after={
            <CoinButton mark={<TokenIcon symbol="MON" />} symbol="MON" label={choose} onClick={nothing} />
          }
        />
        <TextField
          label="You get, at least"
          big
          readOnly
          value="3,791.20"
          onChange={nothing}
          after={
            <CoinButton mark={<TokenIcon symbol="USDC" />} symbol="USDC" label={choose} onClick={nothing} />
          }
        />
      </div>
      <Facts
        facts={{
          Price: '1 MON = $2.54',
          'Most it may slip': '0.5%',
          'Network fee': '$0.003',
          'Service fee': '0.40%, in the price',
        }}
      />
      <TextField label="Send the result to" value="mira.eth" onChange={nothing} note="Mira, 0x71C7…976F" />
      <Footer note="Lower the amount to go on.">
        <BigButton disabled>Review</BigButton>
      </Footer>
    </PageShell>
  )
}
