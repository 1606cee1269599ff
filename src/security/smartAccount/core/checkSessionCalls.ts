/*
 * Predicts whether a batch of a session key would stay within its policy, and names the first call
 * that would not, with the reason. `checkSessionCalls` takes a charging function from `chargeFor`
 * and feeds it the calls in order. That function holds running budgets for native coin, gas money
 * and tokens, so a call's verdict depends on those before it. Calls go by their destination to the
 * gas budget, a token budget, or the target and permission checks followed by the native budget.
 */
import { zeroAddress } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'

import type { Call } from './accountAbi.ts'
import { type SessionPolicy, sessionAllowance } from './sessionPolicy.ts'

/**
 * `transfer(address,uint256)` and `approve(address,uint256)`. They share one argument layout, so
 * both are read alike and an approval uses up the cap like a transfer. Lower case, as the call
 * data is lowered first.
 */
const TRANSFER_SELECTOR = '0xa9059cbb'
const APPROVE_SELECTOR = '0x095ea7b3'
/** Under this selector a permission allows a call without data. */
export const PLAIN_VALUE_SELECTOR = '0x00000000'

type Refusal =
  | { readonly reason: 'stale' | 'self' | 'selector' | 'target' | 'function' }
  /** The zero address stands for the native coin, the signer's for its gas money. */
  | { readonly reason: 'cap'; readonly asset: Hex }
  | { readonly reason: 'arg'; readonly rule: number }

/**
 * `index` is the position of the refused call in the batch; a stale policy reports 0 without
 * looking at the calls.
 */
export type SessionCheck = { readonly ok: true } | ({ readonly ok: false; readonly index: number } & Refusal)

/** Replays the policy over a batch before anything is signed. The contract stays the judge. `now` is in seconds. */
export function checkSessionCalls(
  policy: SessionPolicy,
  account: Hex,
  calls: readonly Call[],
  now: number,
): SessionCheck {
  if (policy.stale) return { ok: false, index: 0, reason: 'stale' }
  // One charge for the whole batch: with 10 left, two calls of 6 fail at index 1 with `cap`.
  const charge = chargeFor(policy, account, now)
  for (const [index, call] of calls.entries()) {
    const refusal = charge({ ...call, data: call.data.toLowerCase() as Hex })
    if (refusal) return { ok: false, index, ...refusal }
  }
  return { ok: true }
}

/** Takes one call after another out of what the window has left. */
function chargeFor(policy: SessionPolicy, account: Hex, now: number): (call: Call) => Refusal | undefined {
  const allowance = sessionAllowance(policy, now)
  const native = { left: allowance.native }
  const gas = { left: allowance.gas }
  // Copies, because `spend` lowers `left` in place.
  const tokens = allowance.tokens.map((token) => ({ ...token }))
  const isSigner = (address: string) => policy.version === 2 && isSame(address, policy.signer)
  const isTarget = (address: string) => policy.targets.some((target) => isSame(address, target))

  return (call) => {
    const { to, value, data } = call
    // Comes before the target check, so that listing the account among the targets wouldn't let a
    // session call it.
    if (isSame(to, account)) return { reason: 'self' }
    if (isSigner(to)) return data === '0x' ? spend(gas, value, to) : { reason: 'selector' }
    const token = tokens.find(({ address }) => isSame(to, address))
    // A token with cap 0 has no budget here and is treated like an ordinary target.
    if (token && token.cap !== 0n) {
      if (!isTokenCall(call)) return { reason: 'selector' }
      // `0x`, 8 digits of selector and 24 of padding make 34, so the address is at 34 to 74 and
      // the amount follows.
      const party = `0x${data.slice(34, 74)}`
      if (!isTarget(party) || isSigner(party)) return { reason: 'target' }
      return spend(token, BigInt(`0x${data.slice(74)}`), token.address)
    }
    if (!isTarget(to)) return { reason: 'target' }
    return (
      (policy.version === 2 ? checkPermission(policy, call) : undefined) ?? spend(native, value, zeroAddress)
    )
  }
}

/**
 * An amount equal to what is left passes; a refused one leaves the budget as it was.
 */
function spend(budget: { left: bigint }, amount: bigint, asset: Hex): Refusal | undefined {
  if (amount > budget.left) return { reason: 'cap', asset }
  budget.left -= amount
  return undefined
}

/**
 * 138 characters are `0x`, 8 digits of selector and two words of 64.
 */
function isTokenCall({ value, data }: Call): boolean {
  return (
    value === 0n && data.length === 138 && [TRANSFER_SELECTOR, APPROVE_SELECTOR].includes(data.slice(0, 10))
  )
}

function checkPermission({ permissions }: SessionPolicy, { to, data }: Call): Refusal | undefined {
  // Otherwise data that begins with these four zero bytes would match a permission meant for calls
  // without data.
  if (data.startsWith(PLAIN_VALUE_SELECTOR)) return { reason: 'function' }
  const selector = data === '0x' ? PLAIN_VALUE_SELECTOR : data.slice(0, 10)
  const permission = permissions.find((one) => isSame(to, one.target) && isSame(selector, one.selector))
  if (!permission) return { reason: 'function' }
  // Two characters for each byte after `0x`: offset 4 reads 10 to 74, the first argument. Data
  // that ends early gives a shorter text, which doesn't equal a full word.
  const wordAt = (offset: number) => `0x${data.slice(2 + 2 * offset, 66 + 2 * offset)}`
  const rule = permission.rules.findIndex(({ offset, value }) => !isSame(wordAt(offset), value))
  return rule < 0 ? undefined : { reason: 'arg', rule }
}

/**
 * An undefined `b` equals nothing, so a policy without a signer has no signer address to match.
 */
const isSame = (a: string, b: string | undefined) => a.toLowerCase() === b?.toLowerCase()
