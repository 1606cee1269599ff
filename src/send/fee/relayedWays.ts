import { assertNoPendingGasless } from '#chains/sponsor/assertNoPendingGasless.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { type Outcome, unsent } from '#lib/outcome.ts'
import type { PasskeyRequest } from '#security/smartAccount/execute/executePasskeyCalls.ts'
import { assertNoOpenBatch } from '#security/smartAccount/execute/openBatch.ts'

/** `executePasskeyCalls`, whose P-256 code only a passkey account downloads. Never throws. */
export function sendWithPasskey(request: PasskeyRequest): Promise<Outcome> {
  return import('#security/smartAccount/execute/executePasskeyCalls.ts').then(
    ({ executePasskeyCalls }) => executePasskeyCalls(request),
    unsent,
  )
}

/** Before the account pays a fee on Monad itself: throws while the relay holds something that may make the same payment. */
export async function assertNothingRelayed(chain: ChainDescriptor, address: string): Promise<void> {
  await assertNoPendingGasless(chain, address)
  await assertNoOpenBatch(address)
}
