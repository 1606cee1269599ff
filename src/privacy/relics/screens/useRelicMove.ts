import { useFlow } from '#app/ui/flow/useFlow.ts'
import { deriveRelicSecret } from '#core/privacy/relics/relicSecrets.ts'
import type { Done } from '#lib/outcome.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { affordableFee } from '#privacy/confidential/contracts/affordableFee.ts'
import type { MonadOutcome, MonadSender } from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { confidentialV2Keys } from '#privacy/confidential/keys.ts'
import { assertMovable, type RelicDestination, type RelicInHand } from '#privacy/relics/moveRelic.ts'
import type { HeldRelic } from '#privacy/relics/scanRelics.ts'
import { VAULT_FEE } from '#privacy/relics/vault.ts'

import type { ShownRelic } from './relicArt.ts'

/** Nearly all of it is the proof's calldata. */
const MOVE_GAS = 13_000_000n

export interface RelicPlan {
  readonly networkFee: bigint | undefined
}

export interface RelicSheetProps {
  readonly owner: ConfidentialOwner
  readonly relic: HeldRelic
  readonly shown: ShownRelic
  readonly onClose: () => void
}

/** The secret is derived when it is needed and held by no screen. */
export async function relicInHand(
  owner: ConfidentialOwner,
  { relicId, slot, branch }: HeldRelic,
): Promise<RelicInHand> {
  const { secret } = await confidentialV2Keys(owner)
  return { relicId, secret: deriveRelicSecret(secret, slot, branch) }
}

interface RelicMoveWork {
  readonly owner: ConfidentialOwner
  readonly inHand: () => Promise<RelicInHand>
  /** Where it would go, if that is known before: it is looked at before anybody waits for a proof. */
  readonly destination?: () => RelicDestination
  readonly move: (sender: MonadSender, relic: RelicInHand) => Promise<MonadOutcome>
  readonly atOnce?: boolean
}

export function useRelicMove({ owner, inHand, destination, move, atOnce = false }: RelicMoveWork) {
  return useFlow<RelicPlan, Done>({
    atOnce,
    plan: async () => {
      await assertMovable(await inHand(), destination?.())
      const gas = { gas: MOVE_GAS, value: VAULT_FEE }
      return { networkFee: await affordableFee(owner.account.evmAddress, gas) }
    },
    act: async (plan, onProgress) =>
      move({ ...owner, intent: plan, mostFee: plan.networkFee, onProgress }, await inHand()),
  })
}
