import { faceOf, type Person, whoIs } from '#app/contacts/people.ts'
import { Avatar } from '#app/ui/talk/Avatar.tsx'

/** A friend who is saved has the face of their contact. Anybody else can take a name, and has that of their address. */
export function FriendFace({ address, people }: { address: string; people: readonly Person[] }) {
  const person = whoIs(address, people)
  if (!person?.how.has('saved')) return <Avatar address={address} size={40} />
  const { name, seed } = faceOf(person)
  return <Avatar address={seed} name={name} size={40} />
}
