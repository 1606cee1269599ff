import { readU32 } from '#core/chains/solana/instructionData.ts'
import { asRecord, asText } from '#lib/asValue.ts'

import { keyAt } from './accountLayouts.ts'
import type { AuthorityChange, HandoverKind } from './authorityChange.ts'
import { type ParsedInstruction, type ReviewedInstruction, infoField } from './reviewedInstruction.ts'

const STAKE = {
  initialize: 0,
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
    case STAKE.initialize: {
      // The staker, the withdrawer, a time, an epoch and the custodian.
      const isLocked = data.subarray(68, 84).some(Boolean)
      const [subject] = accounts
      return isLocked
        ? { kind: 'stakeLock', subject, authority: keyAt(data, 36), to: keyAt(data, 84) }
        : undefined
    }
    case STAKE.setLockup:
    case STAKE.setLockupChecked: {
      const { isLocked, end } = readLockup(data)
      const isChecked = readU32(data, 0) === STAKE.setLockupChecked
      if (isChecked ? accounts.length > 2 : data[end] !== 0)
        return handover('stakeLockup', 1, isChecked ? accounts[2] : keyAt(data, end + 1))
      return isLocked ? handover('stakeLock', 1, undefined) : undefined
    }
    default:
      return undefined
  }
}

/** An optional time and an optional epoch. Behind them stands an optional custodian. */
function readLockup(data: Uint8Array): { isLocked: boolean; end: number } {
  let [isLocked, end] = [false, 4]
  for (let read = 0; read < 2; read++) {
    const size = data[end] === 1 ? 8 : 0
    isLocked ||= data.subarray(end + 1, end + 1 + size).some(Boolean)
    end += 1 + size
  }
  return { isLocked, end }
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
      if (typeof custodian === 'string') return handover('stakeLockup', 'custodian', custodian)
      return isLockup(parsed) ? handover('stakeLock', 'custodian', undefined) : undefined
    }
    case 'initialize': {
      if (!isLockup(parsed)) return undefined
      return {
        kind: 'stakeLock',
        subject: field('stakeAccount'),
        authority: asText(asRecord(parsed.info['authorized'])['withdrawer']),
        to: asText(asRecord(parsed.info['lockup'])['custodian']),
      }
    }
    default:
      return undefined
  }
}

function isLockup({ info }: ParsedInstruction): boolean {
  const { unixTimestamp, epoch } = asRecord(info['lockup'])
  return [unixTimestamp, epoch].some(Boolean)
}
