import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { pollUntil } from '#lib/poll.ts'
import { UserError } from '#lib/UserError.ts'
import type { ConfidentialVersion } from '#privacy/confidential/ConfidentialVersion.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

import { registrationMatches } from './registrations.ts'

/** Throws when another key than these has been registered: money put in there would be out of reach. */
export async function assertRegistered(
  { registration }: ConfidentialVersion,
  address: string,
  keys: ConfidentialKeys,
): Promise<void> {
  if (!registration) return
  const seen = await pollUntil(async () => (await registration(address)) ?? undefined, {
    everyMs: 500,
    timeoutMs: 4000,
  })
  // A node that doesn't show it yet says nothing about the key.
  if (seen && !registrationMatches(seen, keys)) throw new UserError(t('registeredElsewhere'))
}
