import { useSettingsStore } from '#app/settings/settings.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { deleteKvDatabase } from '#lib/kvStore.ts'
import { orThrow } from '#lib/outcome.ts'
import { claimMailHandle, publishMailKeys } from '#messaging/identity/mailIdentity.ts'
import { type Mailer, createMailer } from '#messaging/Mailer.ts'
import { publishMeta } from '#privacy/stealth/publishMeta.ts'
import type { World } from '#world/world.ts'

export interface Person extends Mailer {
  readonly account: WalletAccount
  readonly mailAddress: Hex
}

/** Ann has money. She, Bob and Carol can be paid privately under their names; Carol's account is an imported key. */
export async function privatePeople(world: World): Promise<Record<'ann' | 'bob' | 'carol', Person>> {
  const [ann, bob, carol] = await peopleCalled(world, ['ann', 'bob', 'carol'])
  await world.fund('monad', ann.account.evmAddress, '100')
  await world.fund('monad', ann.account.evmAddress, '100', 'USDC')
  return { ann, bob, carol }
}

/** Three people with these handles, who can be written to and paid privately. The last one's account is an imported key. */
export async function peopleCalled(
  world: World,
  handles: readonly [string, string, string],
): Promise<[Person, Person, Person]> {
  // Journeys share a process. With what these addresses sent in an earlier world, their next transaction would wait for ever.
  await deleteKvDatabase()
  const keyring = await fakeKeyring({
    importedKeys: [{ id: 'evm', name: 'EVM', kind: 'evm', secret: '11'.repeat(32) }],
  })
  const { origin } = await world.listen()
  useSettingsStore.setState({ rpcOverrides: { monad: `${origin}/x/monad-1` } })
  const { accounts } = await keyring.state()
  const called = async (handle: string, accountId: string): Promise<Person> => {
    const account = accounts.find(({ id }) => id === accountId)
    if (!account) throw new Error(`no account ${accountId}`)
    const person = createMailer(accountId, keyring)
    const mailAddress = await keyring.mailAddress(accountId, 0)
    await world.fund('monad', mailAddress, '50')
    await publishMailKeys(person)
    await claimMailHandle(person, handle)
    orThrow(await publishMeta(person))
    return { ...person, account, mailAddress }
  }
  const [first, second, third] = handles
  return [await called(first, 'hd:w1:0'), await called(second, 'hd:w1:1'), await called(third, 'imp:evm')]
}
