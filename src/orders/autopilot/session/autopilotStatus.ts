import { readContract } from 'viem/actions'

import type { Hex } from '#lib/encoding/hex.ts'
import { inMon, readWei } from '#orders/autopilot/monad.ts'
import { monadClient, passkeyAccountVersion } from '#security/smartAccount/accountReads.ts'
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
export async function autopilotStatus(holder: Hex, signer: Hex): Promise<AutopilotStatus> {
  const [version, tankWei] = await Promise.all([passkeyAccountVersion(holder), readWei(signer)])
  const session = version === 0 ? null : await readSession(holder, signer, version)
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

async function readSession(
  address: Hex,
  signer: Hex,
  version: PasskeyVersion,
): Promise<SessionPolicy | null> {
  const abi = sessionAbiFor(version)
  const view = await readContract(monadClient(), { address, abi, functionName: 'session', args: [signer] })
  return view.validUntil === 0n && view.window === 0 ? null : readSessionPolicy(view, { version, signer })
}
