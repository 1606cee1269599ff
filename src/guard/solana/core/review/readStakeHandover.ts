import { readU32 } from '#core/chains/solana/instructionData.ts'
import { asRecord } from '#lib/asValue.ts'

import { keyAt } from './accountLayouts.ts'
import type { AuthorityChange, HandoverKind } from './authorityChange.ts'
import { type ParsedInstruction, type ReviewedInstruction, infoField } from './reviewedInstruction.ts'

const STAKE = {
  authorize: 1,
  withdraw: 4,
  setLockup: 6,
  authorizeWithSeed: 8,
  authorizeChecked: 10,
  authorizeCheckedWithSeed: 11,
  setLockupChecked: 12,
  moveStake: 16,
  moveLamports: 17,
} as const

export function readStakeHandover(instruction: ReviewedInstruction): AuthorityChange | undefined {
  return instruction.parsed ? parsedHandover(instruction.parsed) : rawHandover(instruction)
}

function rawHandover({ accounts, data }: ReviewedInstruction): AuthorityChange | undefined {
  const handover = (kind: HandoverKind, authorityAt: number, to: string | undefined) => ({
    kind,
    subject: accounts[0],
    authority: accounts[authorityAt],
    to,
  })
  switch (data.length < 4 ? undefined : readU32(data, 0)) {
    case STAKE.authorize:
      return handover('stakeAuthority', 2, keyAt(data, 4))
    case STAKE.authorizeWithSeed:
      return handover('stakeAuthority', 1, keyAt(data, 4))
    case STAKE.authorizeChecked:
      return handover('stakeAuthority', 2, accounts[3])
    case STAKE.authorizeCheckedWithSeed:
      return handover('stakeAuthority', 1, accounts[3])
    case STAKE.withdraw:
      return handover('stakeWithdraw', 4, accounts[1])
    case STAKE.moveStake:
    case STAKE.moveLamports:
      return handover('stakeMove', 2, accounts[1])
    case STAKE.setLockup: {
      const custodian = lockupCustodian(data)
      return custodian && handover('stakeLockup', 1, custodian.address)
    }
    case STAKE.setLockupChecked:
      return accounts.length > 2 ? handover('stakeLockup', 1, accounts[2]) : undefined
    default:
      return undefined
  }
}

/** Behind an optional time and an optional epoch. Nothing when it stays; no address when it can't be read. */
function lockupCustodian(data: Uint8Array): { address?: string | undefined } | undefined {
  let at = 4
  for (let skipped = 0; skipped < 2; skipped++) {
    if (data[at] !== 0 && data[at] !== 1) return {}
    at += data[at] === 1 ? 9 : 1
  }
  if (data[at] === 0) return undefined
  return data[at] === 1 ? { address: keyAt(data, at + 1) } : {}
}

function parsedHandover(parsed: ParsedInstruction): AuthorityChange | undefined {
  const field = (...names: string[]) => infoField(parsed, ...names)
  const handover = (kind: HandoverKind, authorityField: string, to: string | undefined) => ({
    kind,
    subject: field('stakeAccount', 'source'),
    authority: field(authorityField, 'authority'),
    to,
  })
  switch (parsed.type) {
    case 'authorize':
    case 'authorizeChecked':
      return handover('stakeAuthority', 'authority', field('newAuthority', 'newAuthorized'))
    case 'authorizeWithSeed':
    case 'authorizeCheckedWithSeed':
      return handover('stakeAuthority', 'authorityBase', field('newAuthorized', 'newAuthority'))
    case 'withdraw':
      return handover('stakeWithdraw', 'withdrawAuthority', field('destination'))
    case 'moveStake':
    case 'moveLamports':
      return handover('stakeMove', 'stakeAuthority', field('destination'))
    case 'setLockup':
    case 'setLockupChecked': {
      const { custodian } = asRecord(parsed.info['lockup'])
      return typeof custodian === 'string' ? handover('stakeLockup', 'custodian', custodian) : undefined
    }
    default:
      return undefined
  }
}
