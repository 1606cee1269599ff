import { type Hex, encodeFunctionData, getAddress } from 'viem'
import { getBlock } from 'viem/actions'

import type { EvmCall } from '#chains/evm/examineCall.ts'
import { monadPublicClient } from '#chains/evm/monad.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import { tagOfSecret } from '#core/privacy/confidential/confidentialHashes.ts'
import { buildRelicMove } from '#core/privacy/relics/buildRelicMove.ts'
import { parseReceiveCode } from '#core/privacy/relics/relicCodes.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import type { MonadOutcome, MonadSender } from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { proveOnDevice } from '#privacy/prover/proveOnDevice.ts'

import { sendRelicCall } from './sendRelicCall.ts'
import { relicsT as t } from './texts.ts'
import { type RelicRecord, CINDREVAL_ABI, VAULT_FEE, readRelic, readTagStates } from './vault.ts'

/** To another tag, which keeps it in the vault, or out of it to an address. */
export type RelicDestination = { readonly passTo: bigint } | { readonly releaseTo: Hex }

export interface RelicInHand {
  readonly relicId: bigint
  /** The secret of the tag that holds it. */
  readonly secret: bigint
}

/** A move is good for this long after its proof was begun. */
const MOVE_TTL_S = 3600n

/** Proves that the tag is ours and moves its relic. Never throws. */
export function moveRelic(
  sender: MonadSender,
  relic: RelicInHand,
  destination: RelicDestination | (() => Promise<RelicDestination>),
): Promise<MonadOutcome> {
  return sendRelicCall(sender, {
    label: t('step.move'),
    paid: { coin: { address: 'native', symbol: 'MON' }, amount: 1 },
    call: async (vault, onStep) => {
      const to = typeof destination === 'function' ? await destination() : destination
      return provenMove(vault, relic, to, onStep)
    },
  })
}

export const releaseRelic = (sender: MonadSender, relic: RelicInHand, address: Hex): Promise<MonadOutcome> =>
  moveRelic(sender, relic, { releaseTo: getAddress(address) })

/** A code that doesn't parse ends as "unsent", before anything is asked of the vault. */
export async function passRelic(
  sender: MonadSender,
  relic: RelicInHand,
  receiveCode: string,
): Promise<MonadOutcome> {
  try {
    return await moveRelic(sender, relic, { passTo: parseReceiveCode(receiveCode) })
  } catch (error) {
    return unsent(error)
  }
}

async function provenMove(
  vault: Hex,
  { relicId, secret }: RelicInHand,
  destination: RelicDestination,
  onStep: (doing: string) => void,
): Promise<EvmCall> {
  onStep(t('readingRelic'))
  await assertMovable({ relicId, secret }, destination)
  const { timestamp } = await getBlock(monadPublicClient())
  const built = buildRelicMove({
    chainId: MONAD_CHAIN_ID,
    cindreval: vault,
    relicId,
    secret,
    deadline: timestamp + MOVE_TTL_S,
    ...destination,
  })
  const proof = bytesTo0x(await proveOnDevice(built, onStep))
  // Proving takes seconds, in which another holder of the same key may have been quicker.
  await assertMovable({ relicId, secret }, destination, 'movedMeanwhile')
  return {
    to: vault,
    value: VAULT_FEE,
    data: encodeFunctionData({ abi: CINDREVAL_ABI, functionName: 'move', args: [built.move, proof] }),
  }
}

/** Throws unless the secret's tag holds the relic and the destination can take one. */
export async function assertMovable(
  { relicId, secret }: RelicInHand,
  destination: RelicDestination | undefined,
  whenMoved?: 'movedMeanwhile',
): Promise<RelicRecord> {
  const relic = await readRelic(relicId)
  if (!relic) throw new UserError(t(whenMoved ?? 'gone'), { code: 'relic-moved' })
  if (relic.tag !== tagOfSecret(secret))
    throw new UserError(t(whenMoved ?? 'keyEmpty'), { code: 'relic-moved' })
  if (destination && 'passTo' in destination) {
    const [state] = await readTagStates([destination.passTo])
    if (!state || state.passed !== 0n || state.spent)
      throw new UserError(t('codeUsed'), { code: 'code-used' })
  }
  return relic
}
