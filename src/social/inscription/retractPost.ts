/*
 * Encodes a `retract` call for one root, sends it through the persona and, once the transaction is
 * done, polls until a read of the post shows it as retracted.
 */
import { encodeFunctionData } from 'viem'

import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import type { SendOptions } from '#social/personas/sendAsPersona.ts'

import { postIdOf } from './inscriptionContract.ts'
import { sendInscriptionTx } from './sendInscriptionTx.ts'
import { untilSeen } from './untilSeen.ts'

/** The post stays on chain and is shown nowhere. `persona` must be its author. Never throws. */
export async function retractPost(
  persona: Persona,
  root: Hex,
  options: SendOptions = {},
): Promise<EvmOutcome> {
  try {
    const data = encodeFunctionData({ abi: INSCRIPTION_ABI, functionName: 'retract', args: [root] })
    // `calldata` and `gas` come after the spread, so `options` can't replace them. The gas counts
    // only when no node can estimate this short call.
    const outcome = await sendInscriptionTx(persona, {
      ...options,
      calldata: hexToBytes(data),
      gas: 120_000n,
    })
    // The result of the wait is dropped: if no read shows the change within 8 seconds, the outcome
    // is still done.
    if (outcome.is === 'done')
      await untilSeen(postIdOf(await personaAddress(persona), root), ({ retracted }) => retracted)
    return outcome
  } catch (error) {
    return unsent(error)
  }
}
