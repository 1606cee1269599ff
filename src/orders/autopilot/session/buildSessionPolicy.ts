/*
 * Builds the grant that a vault gives its session key, and describes an existing session for
 * display. Features supply the permitted calls and the tokens, and the main account is added as
 * the place where plain MON may go. Requests in which the key, the targets and the tokens overlap
 * are refused before anything is built.
 */
import { getAddress, isAddressEqual, maxUint128 } from 'viem'

import { autopilot } from '#config/deployment/autopilot.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'
import { PLAIN_VALUE_SELECTOR } from '#security/smartAccount/core/checkSessionCalls.ts'
import type { SessionGrant } from '#security/smartAccount/core/sessionAbi.ts'
import type { Permission, SessionPolicy } from '#security/smartAccount/core/sessionPolicy.ts'

import { AUTOPILOT_FEATURES, VAULT_TOKENS } from './autopilotFeatures.ts'
import { nowSeconds } from './autopilotStatus.ts'
import { REFILL_WEI } from './gasTankAdvice.ts'

const DAY = 86_400
/** The vault's balance is the limit. */
const NO_CAP = maxUint128
/**
 * With refills of 0.5 MON this makes a gas cap of 2 MON for each window of a day.
 */
const REFILLS_A_DAY = 4n
const ALWAYS_TOKENS = ['WMON', 'USDC', 'AUSD']

export interface PolicyOptions {
  /** Ids of `AUTOPILOT_FEATURES`; all by default. */
  readonly features?: readonly string[]
  /**
   * Given by address, so they needn't be in `VAULT_TOKENS`.
   */
  readonly extraTokens?: readonly Hex[]
}

export interface PolicyRequest extends PolicyOptions {
  readonly mainAddress: string
  readonly vault: Hex
  readonly sessionSigner: string
  readonly days: number
}

export function buildSessionPolicy(request: PolicyRequest, now = nowSeconds()): SessionGrant {
  const { vault, days, features, extraTokens = [] } = request
  if (!Number.isFinite(days) || days <= 0) throw new UserError(t('policy.duration'))
  const [main, signer] = [getAddress(request.mainAddress), getAddress(request.sessionSigner)]
  if (main === signer) throw new UserError(t('policy.keyIsMain'))

  // Without a list all features are chosen, while an empty list chooses none and ends in an error.
  const chosen = AUTOPILOT_FEATURES.filter(({ id }) => features?.includes(id) ?? true)
  const usable = chosen.filter(({ retired }) => autopilot.enabled && !retired)
  if (usable.length === 0) throw new UserError(t(chosen.length > 0 ? 'notAvailable' : 'policy.noFeature'))

  const permissions: Permission[] = [
    ...usable.flatMap((feature) => feature.permissions(vault)),
    { target: main, selector: PLAIN_VALUE_SELECTOR, rules: [] },
  ]
  // Looks through the finished list, so the main account counts as a target as well.
  const isTarget = (address: Hex) => permissions.some(({ target }) => isAddressEqual(target, address))
  if (isTarget(signer)) throw new UserError(t('policy.keyIsTarget'))

  // A key that `VAULT_TOKENS` doesn't know is dropped without an error.
  const listed = [...ALWAYS_TOKENS, ...usable.flatMap((feature) => feature.tokens)].flatMap(
    (key) => VAULT_TOKENS.get(key)?.address ?? [],
  )
  // `getAddress` gives each address one spelling. Without it the set would keep duplicates that
  // differ in case, and the search for `signer` could miss.
  const tokens = [...new Set([...listed, ...extraTokens].map((address) => getAddress(address)))]
  if (tokens.some(isTarget)) throw new UserError(t('policy.tokenIsTarget'))
  if (tokens.includes(signer)) throw new UserError(t('policy.keyIsToken'))

  // Half a day from second 1000 gives 1000 + 43200 = 44200.
  return {
    validUntil: BigInt(now + Math.round(days * DAY)),
    window: DAY,
    nativeCap: NO_CAP,
    gasCap: REFILLS_A_DAY * REFILL_WEI,
    permissions,
    tokens: tokens.map((address) => ({ address, cap: NO_CAP })),
  }
}

/** `expiresAt` is in seconds. */
export function describeVaultSession({ permissions, tokens, validUntil }: SessionPolicy, vault: Hex) {
  // Compares target and selector but not the rules. One match is enough for a feature to be
  // listed.
  const isGranted = (wanted: Permission) =>
    permissions.some(
      ({ target, selector }) => isAddressEqual(target, wanted.target) && selector === wanted.selector,
    )
  return {
    features: AUTOPILOT_FEATURES.filter((feature) => feature.permissions(vault).some(isGranted)).map(
      ({ id }) => id,
    ),
    tokenCount: tokens.length,
    sweepTo: permissions.find(({ selector }) => selector === PLAIN_VALUE_SELECTOR)?.target,
    expiresAt: Number(validUntil),
  }
}
