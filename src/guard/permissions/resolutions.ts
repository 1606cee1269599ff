// The person's answers stay in memory, in the tab that asks.

import { create } from 'zustand'

import { jsonText } from '#guard/core/jsonText.ts'

import type { RequestResolution } from './core/siteGrant.ts'
import { type ConnectChoice, defaultGrantChoice, without } from './sitePermissions.ts'

export const REAUTH_VALID_MS = 300_000

interface Answers {
  readonly resolutions: Readonly<Record<string, RequestResolution>>
  readonly connectChoices: Readonly<Record<string, ConnectChoice>>
}

interface Fingerprinted {
  readonly input: { readonly grantKey: string; readonly method: string; readonly params: unknown }
}

export const useResolutionsStore = create<Answers>(() => ({ resolutions: {}, connectChoices: {} }))
const { getState, setState } = useResolutionsStore

export function setConnectChoice(requestId: string, choice: ConnectChoice): void {
  setState(({ connectChoices }) => ({ connectChoices: { ...connectChoices, [requestId]: choice } }))
}

export function connectChoiceOf(requestId: string): ConnectChoice {
  return getState().connectChoices[requestId] ?? defaultGrantChoice()
}

function requestFingerprint({ input: { grantKey, method, params } }: Fingerprinted): string {
  return `${grantKey}|${method}|${jsonText(params)}`
}

/** Adds to the answers so far. */
export function answerRequest(
  requestId: string,
  answer: Partial<Omit<RequestResolution, 'reauthed' | 'at' | 'fingerprint'>>,
): void {
  setState(({ resolutions }) => {
    const earlier = resolutions[requestId] ?? { reauthed: false, at: Date.now() }
    return { resolutions: { ...resolutions, [requestId]: { ...earlier, ...answer } } }
  })
}

/** The password or a passkey was right. */
export function confirmRequest(requestId: string, check: Fingerprinted): void {
  const confirmed = { reauthed: true, at: Date.now(), fingerprint: requestFingerprint(check) }
  setState(({ resolutions }) => ({
    resolutions: { ...resolutions, [requestId]: { ...resolutions[requestId], ...confirmed } },
  }))
}

/** A confirmation covers exactly the request that was reviewed, for five minutes. An acknowledgement doesn't lapse. */
export function activeResolution(requestId: string, check?: Fingerprinted): RequestResolution | undefined {
  const resolution = getState().resolutions[requestId]
  if (!resolution?.reauthed) return resolution
  const isCurrent = Date.now() - resolution.at <= REAUTH_VALID_MS
  const isSame = !check || resolution.fingerprint === requestFingerprint(check)
  return isCurrent && isSame ? resolution : { ...resolution, reauthed: false }
}

export function clearResolution(requestId: string): void {
  setState(({ resolutions, connectChoices }) => ({
    resolutions: without(resolutions, requestId),
    connectChoices: without(connectChoices, requestId),
  }))
}
