import type { Ground } from '#world/ground.ts'
import { setUp as mail } from '#world/mail/setUp.ts'

import { type RelaySettings, relay } from './relay.ts'

/** The password manager's relay, over the mail contract's buckets. The handle holds its switches. */
export async function setUp(ground: Ground): Promise<RelaySettings> {
  await ground.use(mail)
  const settings: RelaySettings = { powBits: 12, allowance: Infinity, lies: false }
  ground.service('kovra-relay', relay(ground.evm('monad'), settings))
  return settings
}
