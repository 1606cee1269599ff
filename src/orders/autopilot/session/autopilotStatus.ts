/*
 * Reads from the chain whether a holder's account has granted a signer a session, whether that
 * session is live, and how much MON the signer has for gas. The account's version comes first,
 * since it decides which ABI the session is read with. `agreedStatus` builds on the single read
 * and asks further nodes when the first one shows no live session.
 */
import { readContract } from 'viem/actions'

import { agreed } from '#chains/agreed.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { inMon, readWei } from '#orders/autopilot/monad.ts'
import { passkeyAccountVersion } from '#security/smartAccount/accountReads.ts'
import type { PasskeyVersion } from '#security/smartAccount/core/accountAbi.ts'
import { sessionAbiFor } from '#security/smartAccount/core/sessionAbi.ts'
import {
  isSessionLive,
  readSessionPolicy,
  type SessionPolicy,
} from '#security/smartAccount/core/sessionPolicy.ts'

import { TANK_LOW_WEI } from './gasTankAdvice.ts'

export interface AutopilotStatus {
  readonly signer: Hex
  readonly delegated: boolean
  readonly version: PasskeyVersion | 0
  readonly session: SessionPolicy | null
  readonly live: boolean
  readonly tankWei: bigint
  readonly tankMon: number
  readonly tankLow: boolean
}

export const nowSeconds = (): number => Math.floor(Date.now() / 1000)

/** What `holder` has granted `signer`. Throws when that can't be read: an armed vault must not be shown as off. */
export async function autopilotStatus(
  holder: Hex,
  signer: Hex,
  client = monadPublicClient(),
): Promise<AutopilotStatus> {
  const [version, tankWei] = await Promise.all([passkeyAccountVersion(holder, client), readWei(signer)])
  // Version 0 means that the holder isn't delegated, so there is no session to ask for.
  const session = version === 0 ? null : await readSession(holder, signer, version, client)
  return {
    signer,
    delegated: version !== 0,
    version,
    session,
    live: isSessionLive(session, nowSeconds()),
    tankWei,
    tankMon: inMon(tankWei),
    tankLow: tankWei < TANK_LOW_WEI,
  }
}

/** One node that errs must neither leave a stop without its sale nor show an armed vault as off. */
export async function agreedStatus(holder: Hex, signer: Hex): Promise<AutopilotStatus> {
  const status = await autopilotStatus(holder, signer)
  // A live session is believed at once. Only "not live" needs the agreement of other nodes.
  if (status.live) return status
  return agreed(monad(), (one) => autopilotStatus(holder, signer, evmClient(one)), {
    // Nodes may differ in balance or nonce and still agree: just `live` is compared.
    same: (one, other) => one.live === other.live,
    alone: true,
  })
}

async function readSession(
  address: Hex,
  signer: Hex,
  version: PasskeyVersion,
  client: EvmClient,
): Promise<SessionPolicy | null> {
  const abi = sessionAbiFor(version)
  const view = await readContract(client, { address, abi, functionName: 'session', args: [signer] })
  // Only a session with both fields at zero counts as absent. An expired one keeps its
  // `validUntil` and is returned, so a caller can tell "expired" from "not set up".
  return view.validUntil === 0n && view.window === 0 ? null : readSessionPolicy(view, { version, signer })
}
