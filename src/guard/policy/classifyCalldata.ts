import { isNeverExpiring, isUnlimitedAmount } from '#guard/core/allowance.ts'
import { decodeTokenCall } from '#guard/core/decodeTokenCall.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { type RequestClass, firewall } from './requestClass.ts'
import { t } from './texts.ts'

/** Calls that hand somebody else power over tokens, positions or a contract. */
const FIREWALL_SELECTORS = new Map([
  ['0xd505accf', 'permit2612'],
  ['0x8fcbaf0c', 'permitDai'],
  ['0x959b8c3f', 'erc777'],
  ['0x2b67b570', 'permit2'],
  ['0x2a2d80d1', 'permit2Batch'],
  ['0xc04a8a10', 'aave'],
  ['0xeecea000', 'morpho'],
  ['0x110496e5', 'compound'],
  ['0xa3b22fc4', 'maker'],
  ['0x558a7297', 'erc6909'],
  ['0xfa6e671d', 'balancer'],
  ['0xf2fde38b', 'ownership'],
] as const)

/** approve, increaseAllowance, increaseApproval, setApprovalForAll and Permit2's approve. */
const APPROVAL_SELECTORS = ['0x095ea7b3', '0x39509351', '0xd73dd623', '0xa22cb465', '0x87517c45']

/** `data` is in lower case. */
export function classifyCalldata(data: Hex, to: string): RequestClass {
  const selector = data.slice(0, 10)
  const power = FIREWALL_SELECTORS.get(selector as never)
  if (power) return firewall(t(`policy.sel.${power}`))
  if (!APPROVAL_SELECTORS.includes(selector)) return { kind: 'tx' }

  const call = decodeTokenCall(data)
  switch (call?.functionName) {
    case 'setApprovalForAll':
      return call.args[1] ? firewall(t('policy.why.nftAll')) : { kind: 'tx' }
    case 'approve':
      if (call.args.length === 4) return permit2Approval(call.args[0], call.args[2], BigInt(call.args[3]))
      return call.args[1] === 0n ? { kind: 'tx' } : tokenApproval(to, call.args[1])
    case 'increaseAllowance':
    case 'increaseApproval':
      return tokenApproval(to, call.args[1])
    default:
      return firewall(t('policy.why.approvalUnreadable'))
  }
}

function tokenApproval(token: string, amount: bigint): RequestClass {
  if (isUnlimitedAmount(amount)) return firewall(t('policy.why.tokenUnlimited'))
  return {
    kind: 'approval',
    why: t('policy.why.tokenBounded'),
    allowance: { token: token.toLowerCase(), amount },
  }
}

function permit2Approval(token: string, amount: bigint, expiration: bigint): RequestClass {
  if (isUnlimitedAmount(amount)) return firewall(t('policy.why.p2Unlimited'))
  if (isNeverExpiring(expiration)) return firewall(t('policy.why.p2NeverExpires'))
  return { ...tokenApproval(token, amount), why: t('policy.why.p2Bounded') }
}
