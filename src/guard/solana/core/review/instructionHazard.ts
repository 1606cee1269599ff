import {
  STAKE_PROGRAM_ID,
  SYSTEM_PROGRAM_ID,
  TOKEN_2022_PROGRAM_ID,
  isTokenProgram,
} from '#core/chains/solana/programIds.ts'
import { TOKEN } from '#guard/solana/core/instructionTags.ts'
import { sentence } from '#guard/solana/core/sentences.ts'
import { shortSolanaAddress } from '#guard/solana/core/shortSolanaAddress.ts'

import type { AuthorityChange, HandoverKind } from './authorityChange.ts'
import { readAuthorityChange } from './readAuthorityChange.ts'
import type { ReviewedInstruction } from './reviewedInstruction.ts'

export interface Wallet {
  readonly owner: string
  /** Its token accounts, before or after the transaction. */
  readonly tokenAccounts: ReadonlySet<string | undefined>
}

/** The hazards that balances don't show. */
export function instructionHazard(instruction: ReviewedInstruction, wallet: Wallet): string | undefined {
  const { programId, parsed, data } = instruction
  if (programId === undefined) return sentence('hz.unresolved')
  const guardsAuthority =
    isTokenProgram(programId) || programId === SYSTEM_PROGRAM_ID || programId === STAKE_PROGRAM_ID
  if (guardsAuthority && !parsed && data.length === 0) return sentence('hz.unreadable')
  if (isConfidentialTransfer(instruction) && namesWallet(instruction, wallet))
    return sentence('hz.confidential')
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

function changeHazard(change: AuthorityChange, { owner, tokenAccounts }: Wallet): string | undefined {
  if (change.kind === 'assign') return change.subject === owner ? sentence('hz.assign') : undefined
  if (change.to === owner) return undefined
  const isOwnAccount = tokenAccounts.has(change.subject)
  const isByWallet = change.authority === owner
  const subject = change.subject && shortSolanaAddress(change.subject)
  const to = change.to && shortSolanaAddress(change.to)

  switch (change.kind) {
    case 'close':
      if (isOwnAccount && subject)
        return sentence('hz.closeTo', { account: subject, to: to ?? sentence('anotherAccount') })
      return isByWallet ? sentence('hz.closeControlled') : undefined
    case 'setAuthority':
      // Giving an authority up, as a token's creator does, hands it to nobody.
      if (!to || !(isByWallet || isOwnAccount)) return undefined
      return subject
        ? sentence('hz.handAuthorityOver', { target: subject, to })
        : sentence('hz.handAuthority', { to })
    case 'approve': {
      if (!(isByWallet || isOwnAccount)) return undefined
      const delegate = to ?? sentence('anotherAccount')
      return subject
        ? sentence('hz.delegateFrom', { delegate, source: subject })
        : sentence('hz.delegate', { delegate })
    }
    default:
      return isByWallet ? handoverText(change.kind, subject, to) : undefined
  }
}

function handoverText(
  kind: HandoverKind,
  subject: string | undefined,
  to = sentence('unreadAccount'),
): string {
  return subject ? sentence(`hz.${kind}Of`, { subject, to }) : sentence(`hz.${kind}`, { to })
}
