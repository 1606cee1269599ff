import {
  STAKE_PROGRAM_ID,
  SYSTEM_PROGRAM_ID,
  TOKEN_2022_PROGRAM_ID,
  isTokenProgram,
} from '#core/chains/solana/programIds.ts'
import { TOKEN } from '#guard/solana/core/instructionTags.ts'

import type { AuthorityChange } from './authorityChange.ts'
import type { Hazard } from './hazard.ts'
import { readAuthorityChange } from './readAuthorityChange.ts'
import type { ReviewedInstruction } from './reviewedInstruction.ts'

export interface Wallet {
  readonly owner: string
  /** Its token accounts, before or after the transaction. */
  readonly tokenAccounts: ReadonlySet<string | undefined>
}

/** The hazards that balances don't show. */
export function instructionHazard(instruction: ReviewedInstruction, wallet: Wallet): Hazard | undefined {
  const { programId, parsed, data } = instruction
  if (programId === undefined) return { is: 'unresolved' }
  const guardsAuthority =
    isTokenProgram(programId) || programId === SYSTEM_PROGRAM_ID || programId === STAKE_PROGRAM_ID
  if (guardsAuthority && !parsed && data.length === 0) return { is: 'unreadable' }
  if (isConfidentialTransfer(instruction) && namesWallet(instruction, wallet)) return { is: 'confidential' }
  const change = readAuthorityChange(instruction)
  return change && changeHazard(change, wallet)
}

function isConfidentialTransfer({ programId, parsed, data: [tag] }: ReviewedInstruction): boolean {
  if (programId !== TOKEN_2022_PROGRAM_ID) return false
  if (parsed) return /confidential/i.test(parsed.type)
  return tag === TOKEN.confidentialTransfer || tag === TOKEN.confidentialTransferFee
}

function namesWallet({ accounts, parsed }: ReviewedInstruction, { owner, tokenAccounts }: Wallet): boolean {
  return [...accounts, ...Object.values(parsed?.info ?? {}).flat()].some(
    (named) => typeof named === 'string' && (named === owner || tokenAccounts.has(named)),
  )
}

function changeHazard(
  { kind, subject, authority, to }: AuthorityChange,
  { owner, tokenAccounts }: Wallet,
): Hazard | undefined {
  if (kind === 'assign') return subject === owner ? { is: 'assign' } : undefined
  if (to === owner) return undefined
  const isOwnAccount = tokenAccounts.has(subject)
  if (kind === 'close' && isOwnAccount) return { is: 'close', subject, to }
  if (authority !== owner && !isOwnAccount) return undefined
  if (kind === 'close') return { is: 'closeControlled' }
  // Giving an authority up, as a token's creator does, hands it to nobody.
  if (kind === 'setAuthority' && !to) return undefined
  return { is: subject ? `${kind}Of` : kind, subject, to }
}
