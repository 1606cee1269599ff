// What an account allows a session key. All times are Unix seconds, all amounts base units.

import type { Hex } from '#lib/encoding/hex.ts'

import type { PasskeyVersion } from './accountAbi.ts'

export interface Permission {
  readonly target: Hex
  readonly selector: Hex
  /** The word at this byte of the calldata must have this value; the first argument is at 4. */
  readonly rules: readonly { readonly offset: number; readonly value: Hex }[]
}

interface Limits {
  /** 0 when there is no session. */
  readonly validUntil: bigint
  readonly window: number
  readonly nativeCap: bigint
  readonly windowStart: bigint
  readonly spentNative: bigint
  readonly nonce: bigint
  readonly targets: readonly Hex[]
}

interface LimitsOfV2 {
  readonly permissions: readonly Permission[]
  /** For what is sent to the signer itself. */
  readonly gasCap: bigint
  readonly spentGas: bigint
}

/** The answer of the contract's `session`, in either version. */
export interface SessionView extends Limits, Partial<LimitsOfV2> {
  readonly v2?: boolean
  readonly tokens: readonly Hex[]
  readonly tokenCaps: readonly bigint[]
  readonly spentTokens: readonly bigint[]
}

export interface SessionPolicy extends Limits, LimitsOfV2 {
  readonly version: PasskeyVersion
  /** Granted under version 1 on an account that has moved to version 2: unusable until it is granted again. */
  readonly stale: boolean
  readonly signer?: Hex
  readonly tokens: readonly { readonly address: Hex; readonly cap: bigint; readonly spent: bigint }[]
}

export function readSessionPolicy(
  view: SessionView,
  { version = 'v2' in view ? 2 : 1, signer }: { version?: PasskeyVersion; signer?: Hex } = {},
): SessionPolicy {
  const { v2, tokens, tokenCaps, spentTokens, permissions = [], gasCap = 0n, spentGas = 0n, ...limits } = view
  return {
    ...limits,
    ...(version === 2 ? { permissions, gasCap, spentGas } : { permissions: [], gasCap: 0n, spentGas: 0n }),
    ...(signer && { signer }),
    version,
    stale: version === 2 && !v2 && (view.validUntil !== 0n || view.window !== 0),
    tokens: tokens.map((address, i) => ({ address, cap: tokenCaps[i] ?? 0n, spent: spentTokens[i] ?? 0n })),
  }
}

export function isSessionLive(policy: SessionPolicy | null | undefined, now: number): boolean {
  return !!policy && !policy.stale && policy.validUntil !== 0n && policy.validUntil >= Math.floor(now)
}

/** In lower case, each once. */
export function permissionTargets({ permissions }: Pick<SessionPolicy, 'permissions'>): string[] {
  return [...new Set(permissions.map(({ target }) => target.toLowerCase()))]
}

export interface SessionAllowance {
  readonly native: bigint
  readonly gas: bigint
  readonly tokens: readonly { readonly address: Hex; readonly cap: bigint; readonly left: bigint }[]
  readonly windowEndsAt: number
}

/** What the session may still spend in the present window. */
export function sessionAllowance(policy: SessionPolicy, now: number): SessionAllowance {
  const endsAt = Number(policy.windowStart) + policy.window
  const isOver = now >= endsAt
  const left = (cap: bigint, spent: bigint) => (isOver ? cap : cap > spent ? cap - spent : 0n)
  return {
    native: left(policy.nativeCap, policy.spentNative),
    gas: left(policy.gasCap, policy.spentGas),
    tokens: policy.tokens.map(({ address, cap, spent }) => ({ address, cap, left: left(cap, spent) })),
    windowEndsAt: isOver ? Math.floor(now) + policy.window : endsAt,
  }
}
