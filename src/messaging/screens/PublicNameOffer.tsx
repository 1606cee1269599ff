import { type Person, plainName } from '#app/contacts/people.ts'
import { useTellApart } from '#app/contacts/PersonChoices.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { checkMailHandle } from '#messaging/core/mailTarget.ts'
import { useRecipientT } from '#send/rules/texts.ts'

/** The public name that a contact may have, for whoever has saved only an address. Anybody can take it, so it is never chosen by itself. */
export function PublicNameOffer({
  contact,
  people,
  onChoose,
}: {
  contact: Person
  people: readonly Person[]
  onChoose: (name: string) => void
}) {
  const t = useRecipientT()
  const tellApart = useTellApart()
  const checked = checkMailHandle(plainName(contact.names[0] ?? ''))
  if (!checked.ok) return null
  const name = `@${checked.handle}`
  const known = people.find(({ names }) => names.includes(name))
  return (
    <Rows>
      <Row
        icon="person"
        name={name}
        note={known ? tellApart(known) : t('recipient.publicName', { name })}
        go
        onClick={() => onChoose(name)}
      />
    </Rows>
  )
}
