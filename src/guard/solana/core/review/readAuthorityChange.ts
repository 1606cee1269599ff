import { readU32 } from '#core/chains/solana/instructionData.ts'
import { STAKE_PROGRAM_ID, SYSTEM_PROGRAM_ID, isTokenProgram } from '#core/chains/solana/programIds.ts'
import { SYSTEM, TOKEN } from '#guard/solana/core/instructionTags.ts'

import { keyAt } from './accountLayouts.ts'
import type { AuthorityChange } from './authorityChange.ts'
import { readStakeHandover } from './readStakeHandover.ts'
import { type ParsedInstruction, type ReviewedInstruction, infoField } from './reviewedInstruction.ts'

export function readAuthorityChange(instruction: ReviewedInstruction): AuthorityChange | undefined {
  const { programId, parsed } = instruction
  if (isTokenProgram(programId)) return parsed ? parsedToken(parsed) : rawToken(instruction)
  if (programId === SYSTEM_PROGRAM_ID) return parsed ? parsedSystem(parsed) : rawSystem(instruction)
  return programId === STAKE_PROGRAM_ID ? readStakeHandover(instruction) : undefined
}

function rawToken({ accounts, data }: ReviewedInstruction): AuthorityChange | undefined {
  const [subject] = accounts
  switch (data[0]) {
    case TOKEN.approve:
      return { kind: 'approve', subject, to: accounts[1], authority: accounts[2] }
    case TOKEN.approveChecked:
      return { kind: 'approve', subject, to: accounts[2], authority: accounts[3] }
    case TOKEN.closeAccount:
      return { kind: 'close', subject, to: accounts[1], authority: accounts[2] }
    case TOKEN.setAuthority:
      return {
        kind: 'setAuthority',
        subject,
        to: data[2] === 1 ? keyAt(data, 3) : undefined,
        authority: accounts[1],
      }
    default:
      return undefined
  }
}

function parsedToken(parsed: ParsedInstruction): AuthorityChange | undefined {
  const field = (...names: string[]) => infoField(parsed, ...names)
  const owner = field('owner', 'multisigOwner')
  switch (parsed.type) {
    case 'approve':
    case 'approveChecked':
      return { kind: 'approve', subject: field('source'), to: field('delegate'), authority: owner }
    case 'closeAccount':
      return { kind: 'close', subject: field('account'), to: field('destination'), authority: owner }
    case 'setAuthority':
      return {
        kind: 'setAuthority',
        subject: field('account', 'mint'),
        to: field('newAuthority'),
        authority: field('authority', 'multisigAuthority'),
      }
    default:
      return undefined
  }
}

function rawSystem({ accounts, data }: ReviewedInstruction): AuthorityChange | undefined {
  const [subject] = accounts
  switch (data.length < 4 ? undefined : readU32(data, 0)) {
    case SYSTEM.assign:
    case SYSTEM.allocate:
    case SYSTEM.allocateWithSeed:
    case SYSTEM.assignWithSeed:
      return { kind: 'assign', subject }
    case SYSTEM.withdrawNonce:
      return { kind: 'nonceWithdraw', subject, to: accounts[1], authority: accounts[4] }
    case SYSTEM.authorizeNonce:
      return { kind: 'nonceAuthority', subject, to: keyAt(data, 4), authority: accounts[1] }
    default:
      return undefined
  }
}

function parsedSystem(parsed: ParsedInstruction): AuthorityChange | undefined {
  const field = (...names: string[]) => infoField(parsed, ...names)
  const nonce = { subject: field('nonceAccount'), authority: field('nonceAuthority') }
  switch (parsed.type) {
    case 'assign':
    case 'assignWithSeed':
    case 'allocate':
    case 'allocateWithSeed':
      return { kind: 'assign', subject: field('account') }
    case 'withdrawFromNonce':
      return { kind: 'nonceWithdraw', ...nonce, to: field('destination') }
    case 'authorizeNonce':
      return { kind: 'nonceAuthority', ...nonce, to: field('newAuthorized', 'newAuthority') }
    default:
      return undefined
  }
}
