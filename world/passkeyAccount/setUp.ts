import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'
import { setUp as sponsor } from '#world/sponsor/setUp.ts'

import { PASSKEY_ACCOUNTS } from './places.ts'
import { passkeyRelay } from './relay.ts'

/** Both versions of the passkey account on Monad, and the sponsor's routes that pay for them. */
export async function setUp(ground: Ground): Promise<void> {
  const { onEvm, backend } = ground
  const { relayer } = await ground.use(sponsor)
  onEvm('monad', async (engine) => {
    for (const version of [1, 2] as const)
      await place(engine, PASSKEY_ACCOUNTS[version], contract(`passkeyAccount/PasskeyAccountV${version}`))
  })
  backend('monad-sponsor', passkeyRelay(relayer))
}
