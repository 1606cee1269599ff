// An account can change its contract between a payment and its retry, so each way also asks what the others left open.

import { activeChain } from '#chains/activeChain.ts'
import { keepPayment, type NewPayment } from '#chains/payments.ts'
import { assertNoPendingGasless, openOperation } from '#chains/sponsor/assertNoPendingGasless.ts'
import type { GaslessOutcome } from '#chains/sponsor/confirmSponsoredOp.ts'
import { GASLESS_CHAIN, gaslessStatus } from '#chains/sponsor/gaslessStatus.ts'
import { type GaslessRequest, sendGaslessCalls } from '#chains/sponsor/sendGaslessCalls.ts'
import { type OnProgress, type Outcome, unsent } from '#lib/outcome.ts'
import { isPasskeyAccount } from '#security/smartAccount/accountReads.ts'
import type { PasskeyRequest } from '#security/smartAccount/execute/executePasskeyCalls.ts'
import { assertNoOpenBatch } from '#security/smartAccount/execute/openBatch.ts'

/** Whether ZELVAR can pay an account's fees on Monad now. Then a passkey account signs with its passkey. */
export async function relayFor(address: string): Promise<{ paysFee: boolean; passkey: boolean }> {
  const [passkey, sponsor] = await Promise.all([isPasskeyAccount(address), gaslessStatus(GASLESS_CHAIN)])
  return { paysFee: sponsor.available, passkey }
}

/** `executePasskeyCalls`, whose P-256 code only a passkey account downloads. Never throws. */
export function sendWithPasskey(request: PasskeyRequest, paid?: NewPayment): Promise<Outcome> {
  // Only a sponsored operation that has landed matters: this contract runs none.
  return openOperation(activeChain('monad'), request.address)
    .then(() => import('#security/smartAccount/execute/executePasskeyCalls.ts'))
    .then(({ executePasskeyCalls }) => kept(request, paid, executePasskeyCalls), unsent)
}

/** Never throws. */
export function sendWithSponsor(request: GaslessRequest, paid?: NewPayment): Promise<GaslessOutcome> {
  return assertNoOpenBatch(request.account.evmAddress).then(
    () => kept(request, paid, sendGaslessCalls),
    unsent,
  )
}

/** `paid` puts it into the list of payments. */
function kept<Request extends { readonly onProgress?: OnProgress | undefined }, Ended extends Outcome>(
  request: Request,
  paid: NewPayment | undefined,
  send: (request: Request) => Promise<Ended>,
): Promise<Ended> {
  return paid
    ? keepPayment(paid, request.onProgress, (onProgress) => send({ ...request, onProgress }))
    : send(request)
}

/** Before the account pays a fee on Monad itself: throws while the relay holds something that may make the same payment. */
export async function assertNothingRelayed(
  payer: Parameters<typeof assertNoPendingGasless>[0],
): Promise<void> {
  await assertNoPendingGasless(payer)
  await assertNoOpenBatch(payer.account.evmAddress)
}
