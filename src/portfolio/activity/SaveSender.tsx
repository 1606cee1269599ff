import { contactKindOf } from '#app/contacts/contactKinds.ts'
import { SaveContactPrompt } from '#app/contacts/SaveContactPrompt.tsx'

/** Nothing for an address that no contact can have. */
export function SaveSender({ address }: { address: string }) {
  const kind = contactKindOf(address)
  return kind && <SaveContactPrompt address={address} kind={kind} />
}
