/*
 * Lays out the app's basic controls side by side in named cells, so that their states can be
 * compared on one page: buttons, fields, choices, the amount step, outcomes and an empty view.
 * Some controls are frozen on a fixed value with a handler that does nothing, while others are
 * live and read their value from state held in Controls. Several live controls share one state
 * value, so a change in one shows up in its partners. The first big button opens a bottom sheet
 * over the page, and the small buttons raise toasts.
 */
import { useState } from 'react'

import { AmountField } from '#app/ui/AmountField.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { IosInstallHelp } from '#app/ui/IosInstallHelp.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { More } from '#app/ui/More.tsx'
import { OutcomeView } from '#app/ui/OutcomeView.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { SearchField } from '#app/ui/SearchField.tsx'
import { FileField } from '#app/ui/FileField.tsx'
import { Slider } from '#app/ui/Slider.tsx'
import { Steps } from '#app/ui/Steps.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { TextArea } from '#app/ui/TextArea.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'

import { AmountStep } from './AmountStep.tsx'
import { Cell } from './Cell.tsx'

/**
 * Handler for the frozen samples. Their value is a constant, so ignoring the change keeps the
 * shown state, for example the error under "mira.et", however much someone types.
 */
const nothing = () => undefined

export function Controls() {
  // Shared by the second "Send to" field and the search field, so typing in one rewrites the
  // other. The note under "Send to" is fixed text and keeps naming Mira.
  const [text, setText] = useState('mira')
  // Kept as the typed string, not a number. The Amount cell and the bottom sheet both edit it, and
  // since it lives here and not in the sheet, an amount typed there is still present after the
  // sheet closes.
  const [amount, setAmount] = useState('50')
  // Drives two toggles and the checkbox. "Lock by itself" shows the inverse: at true, "Send
  // privately" is on, the checkbox is ticked and "Lock by itself" is off. Switching the latter
  // sets false, which flips the three together, so an on and an off toggle are in view at any
  // time.
  const [on, setOn] = useState(true)
  // Shared by both looks of the span choice. 30d is disabled in the first but not in the quiet
  // one, so choosing it there hands the first a chosen value that it also marks as disabled.
  const [span, setSpan] = useState('24h')
  // The union type ties the state to the two tab ids; without it the state would widen to string.
  // The id doubles as a word in the panel's sentence, which reads "Orders that are open." at the
  // start, so renaming an id changes visible text.
  const [tab, setTab] = useState<'open' | 'past'>('open')
  // Starts without an argument, so its type is File or undefined, and undefined stands for no
  // picture chosen yet.
  const [file, setFile] = useState<File>()
  // The sheet is mounted only while this is true. Closing it unmounts it, so anything it keeps
  // inside itself starts over at the next opening.
  const [sheet, setSheet] = useState(false)
  return (
    <main className="gallery">
      <Cell name="Buttons">
        <BigButton onClick={() => setSheet(true)}>Send $50.00</BigButton>
        <BigButton busy>Sending…</BigButton>
        <BigButton disabled>Send</BigButton>
        <BigButton variant="ghost">Use a password</BigButton>
        <BigButton variant="plain">Change the amount</BigButton>
        <BigButton variant="bad">Remove from this device</BigButton>
        <div className="z-chips">
          <Button onClick={() => toast('Address copied', 'positive')}>Copy</Button>
          <Button
            intent="ghost"
            onClick={() => toast('Base doesn’t answer. Your money is where it was.', 'alert')}
          >
            Share
          </Button>
          <IconButton icon="close" label="Close" raised onClick={() => toast('Locked after 5 minutes')} />
        </div>
      </Cell>
      <Cell name="Fields">
        <TextField label="Send to" value="" onChange={nothing} placeholder="Name, @handle or address" />
        <TextField label="Send to" value={text} onChange={setText} note="Mira, 0x71C7…976F" />
        <TextField
          label="Send to"
          value="mira.et"
          onChange={nothing}
          error={
            <>
              No one has this name. Did you mean <LinkButton onClick={nothing}>mira.eth</LinkButton>?
            </>
          }
        />
        <TextField label="Set by your device" value="Off" onChange={nothing} disabled />
        <PasswordField
          value="12345678"
          onChange={nothing}
          placeholder="Password"
          error="That password doesn’t open this wallet."
        />
        <SearchField label="Search coins" value={text} onChange={setText} />
        <TextArea label="Message" value="Concert tickets" onChange={nothing} />
      </Cell>
      <Cell name="Choices">
        <Choices
          label="Span"
          choices={['24h', '7d', '30d'].map((id) => ({ id, text: id, disabled: id === '30d' }))}
          chosen={span}
          onChoose={setSpan}
        />
        <Choices
          label="Span"
          look="quiet"
          choices={['24h', '7d', '30d'].map((id) => ({ id, text: id }))}
          chosen={span}
          onChoose={setSpan}
        />
        <Rows>
          <ToggleRow
            icon="ghost"
            label="Send privately"
            note="Only you and Mira see the amount."
            on={on}
            onChange={setOn}
          />
          <ToggleRow label="Lock by itself" on={!on} onChange={() => setOn(!on)} />
        </Rows>
        <FileField label="Logo" accept="image/*" choose="Choose a picture" file={file} onChange={setFile} />
        <Slider label="Darken: 45%" value={45} most={90} onChange={nothing} />
        <Notice icon="eye">Check that nobody can see your screen. A screenshot may end up in a cloud.</Notice>
        <Facts pane facts={{ 'Paid in': 'USDC on Monad', Fee: 'Less than a cent' }} />
        <GhostRows count={2} />
        <Check checked={on} onChange={setOn}>
          I have read the terms, and I agree.
        </Check>
        <More title="What the password does">
          <p className="z-note">It locks your keys on this device.</p>
        </More>
        <Tabs
          label="Views"
          tabs={[
            { id: 'open', text: 'Open' },
            { id: 'past', text: 'Past' },
          ]}
          open={tab}
          onOpen={setTab}
        >
          <p className="z-text">Orders that are {tab}.</p>
        </Tabs>
        <IosInstallHelp />
      </Cell>
      <Cell name="Amount">
        <Steps at={2} of={3} />
        <AmountStep amount={amount} onChange={setAmount} />
        <AmountField
          label="Amount"
          coin="MON"
          value="1204.5"
          onChange={nothing}
          error="You’re 3 MON short. You have 12 MON."
        />
      </Cell>
      <Cell name="Outcomes">
        <OutcomeView phase="full" title="Mira has $50.00" text="It arrived in 0.8 seconds." />
        <OutcomeView
          phase="crescent"
          title="Swapped, but still on Monad"
          text="Your money is in your wallet, as USDC."
        />
        <OutcomeView phase="half" title="It may have arrived" text="Don’t send it again." />
        <OutcomeView phase="new" title="Nothing was sent" text="Your $50.00 is where it was." />
      </Cell>
      <Cell name="Empty">
        <Empty
          title="Nothing here yet"
          text="Add $10 by card, or have a friend send you some. It takes about a minute."
        >
          <BigButton>Add money</BigButton>
        </Empty>
      </Cell>
      {sheet && (
        <BottomSheet title="How much for Mira?" onClose={() => setSheet(false)}>
          <Steps at={2} of={3} />
          <AmountStep amount={amount} onChange={setAmount} />
          <div className="z-stack">
            <BigButton>Next</BigButton>
            <BigButton variant="plain">Send to someone else</BigButton>
          </div>
        </BottomSheet>
      )}
    </main>
  )
}
