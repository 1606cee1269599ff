import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { serializeSignedSolanaTx } from '#core/chains/solana/serializeSignedSolanaTx.ts'
import { asList, asNumber, asText } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { vaultT as t } from './texts.ts'

interface Tried {
  readonly err: unknown
  readonly logs: readonly string[]
  readonly units: number
}

/** Lets a node try an unsigned message on the newest confirmed state, which has the upload of a moment ago. */
export async function simulateVaultTx(
  chain: Pick<ChainDescriptor, 'rpcs'>,
  message: Uint8Array,
): Promise<Tried> {
  const [version = 0, ofVersion0 = 0] = message
  const signers = version & 0x80 ? ofVersion0 : version
  const signatures = Array.from({ length: signers }, () => new Uint8Array(64))
  const answer = await solanaRpc(chain.rpcs, 'simulateTransaction', [
    serializeSignedSolanaTx(message, ...signatures),
    { encoding: 'base64', sigVerify: false, replaceRecentBlockhash: true, commitment: 'confirmed' },
  ])
  const value = isRecord(answer) ? answer['value'] : undefined
  // An answer without a verdict must not read as "would go through".
  if (!isRecord(value)) throw new Error('Solana RPC gave no simulation')
  return {
    err: value['err'] ?? undefined,
    logs: asList(value['logs']).map(asText),
    units: asNumber(value['unitsConsumed']) ?? 0,
  }
}

/** What a node said stays in the cause. `short` is for a main account that can't pay. */
export function wouldFail({ err, logs }: Tried, short?: string): Error {
  const said = `Vault operation would fail: ${JSON.stringify(err)} (${logs.slice(-3).join(' | ')})`
  const cause = new Error(said)
  const isShort = /insufficient lamports|InsufficientFunds|"AccountNotFound"/i.test(said)
  if (isShort && !short) return cause
  return new UserError(isShort && short ? short : t('wouldFail'), { cause })
}

/** The check before a signature. A node that can't try the transaction doesn't stop it. */
export async function refuseFailing(
  chain: Pick<ChainDescriptor, 'rpcs'>,
  message: Uint8Array,
  short?: string,
): Promise<void> {
  const tried = await simulateVaultTx(chain, message).catch(() => undefined)
  if (tried?.err) throw wouldFail(tried, short)
}
