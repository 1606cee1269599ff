/*
 * Draws the screen for receiving coins, with network tabs over one address. It keeps no state: the
 * open tab is a constant and `onOpen` drops the choice, so the EVM address stays in view whichever
 * tab is pressed.
 */
import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'

const nothing = () => undefined
/**
 * The single address shown. Its label and note speak of EVM networks, so the three belong
 * together.
 */
const address = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

/**
 * `open` has to equal one of the tab ids below it; here that is `evm`, the first.
 */
export function Receive() {
  return (
    <PageShell narrow>
      <PanelBar title="Receive" onClose={nothing} />
      <Rows>
        <Row
          icon="ghost"
          name="Receive privately"
          note="A fresh address for each payment."
          go
          onClick={nothing}
        />
      </Rows>
      <Tabs
        label="Network"
        open="evm"
        onOpen={nothing}
        tabs={[
          { id: 'evm', text: 'EVM' },
          { id: 'solana', text: 'Solana' },
          { id: 'bitcoin', text: 'Bitcoin' },
          { id: 'zcash', text: 'Zcash' },
        ]}
      >
        <AddressBlock
          label="Your EVM address"
          address={address}
          note="For Monad, Ethereum, Base and 14 more."
        />
      </Tabs>
      <Footer note="Send only coins of these networks here.">
        <BigButton variant="plain">Show all 25 addresses</BigButton>
      </Footer>
    </PageShell>
  )
}
