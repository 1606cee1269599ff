/*
 * Draws the settings screen in two sections, one for safety and one for looks. Every value is a
 * constant in the markup and every handler discards its event, so the props never change and no
 * state is needed.
 */
import { PageShell } from '#app/ui/PageShell.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'

/**
 * Shared by the toggles, the select and the plain rows. Making one of them live means giving it
 * state and a setter in place of this.
 */
const nothing = () => undefined

/**
 * The ids of the lock times are numbers, so `chosen` is the number 5 and not the text "5 minutes";
 * it has to be one of the listed ids.
 */
export function Settings() {
  return (
    <PageShell narrow>
      <PanelBar title="Settings" onClose={nothing} />
      <Section title="Safety">
        <Rows>
          <ToggleRow bare icon="touch" label="Unlock with Face ID" on onChange={nothing} />
          <SelectRow
            bare
            icon="clock"
            label="Lock by itself"
            options={[1, 5, 15].map((id) => ({ id, text: `${id} minutes` }))}
            chosen={5}
            onChoose={nothing}
          />
          <Row bare icon="key" name="Recovery phrase" note="Last looked at in March" go onClick={nothing} />
          <ToggleRow
            bare
            icon="shield"
            label="Ask before large payments"
            note="Above $500, with Face ID"
            on
            onChange={nothing}
          />
        </Rows>
      </Section>
      <Section title="Look">
        <Rows>
          <Row bare icon="explore" name="Theme" chosen="Monad" onClick={nothing} />
          <Row bare icon="nfts" name="Layout" chosen="Simple" onClick={nothing} />
          <Row bare icon="eye" name="Text size" chosen="Normal" onClick={nothing} />
        </Rows>
      </Section>
    </PageShell>
  )
}
