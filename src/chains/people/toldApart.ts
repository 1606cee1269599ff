// Who goes by a friend's name and is somebody else, as the person has said.

import { type AccountSealer, sealedAccountStore } from '#app/storage/sealedAccountStore.ts'

import { peopleChanged } from './paidNames.ts'

export interface ToldApart {
  readonly name: string
  /** What stays behind it. */
  readonly owner: string
}

export const toldApart = (sealer: AccountSealer, accountId: string) =>
  sealedAccountStore<readonly ToldApart[]>(sealer, accountId, 'told-apart', [])

/** `isSo` takes it back where it is false. */
export async function tellApart(
  sealer: AccountSealer,
  accountId: string,
  { name, owner }: ToldApart,
  isSo = true,
): Promise<void> {
  await toldApart(sealer, accountId).change((all) => [
    ...(isSo ? [{ name, owner }] : []),
    ...all.filter((one) => one.name !== name || one.owner !== owner),
  ])
  peopleChanged()
}
