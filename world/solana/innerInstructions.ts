import { getBase58Decoder, unwrapOption, type Address } from '@solana/kit'
import {
  getAssignInstructionDataDecoder,
  getTransferSolInstructionDataDecoder,
  SYSTEM_PROGRAM_ADDRESS,
} from '@solana-program/system'
import {
  getApproveInstructionDataDecoder,
  getSetAuthorityInstructionDataDecoder,
  getTransferInstructionDataDecoder,
} from '@solana-program/token'

import { TOKEN_PROGRAMS } from './accounts.ts'
import type { InnerCall } from './models.ts'

export function showInnerCalls(inner: readonly (readonly InnerCall[])[]): object[] {
  return inner.flatMap((calls, index) => (calls.length > 0 ? [{ index, instructions: calls.map(show) }] : []))
}

/** Nodes parse every instruction of the programs they know; here only those that move money or rights. */
function show(call: InnerCall): object {
  const { program, accounts, data, depth } = call
  const form = parse(call) ?? { accounts, data: getBase58Decoder().decode(data) }
  return { programId: program, ...form, stackHeight: depth }
}

const AUTHORITY_TYPES = ['mintTokens', 'freezeAccount', 'accountOwner', 'closeAccount']

function parse({ program, accounts, data }: InnerCall): object | undefined {
  const named = (...names: string[]): Record<string, Address | undefined> =>
    Object.fromEntries(names.map((name, at) => [name, accounts[at]]))
  const isSystem = program === SYSTEM_PROGRAM_ADDRESS
  const parsed = (type: string, info: object) => ({
    program: isSystem ? 'system' : 'spl-token',
    parsed: { type, info },
  })

  if (isSystem && data[0] === 1)
    return parsed('assign', {
      ...named('account'),
      owner: getAssignInstructionDataDecoder().decode(data).programAddress,
    })
  if (isSystem && data[0] === 2) {
    const { amount } = getTransferSolInstructionDataDecoder().decode(data)
    return parsed('transfer', { ...named('source', 'destination'), lamports: Number(amount) })
  }
  if (!TOKEN_PROGRAMS.includes(program)) return undefined
  switch (data[0]) {
    case 3: {
      const { amount } = getTransferInstructionDataDecoder().decode(data)
      return parsed('transfer', { ...named('source', 'destination', 'authority'), amount: String(amount) })
    }
    case 4: {
      const { amount } = getApproveInstructionDataDecoder().decode(data)
      return parsed('approve', { ...named('source', 'delegate', 'owner'), amount: String(amount) })
    }
    case 6: {
      const { authorityType, newAuthority } = getSetAuthorityInstructionDataDecoder().decode(data)
      return parsed('setAuthority', {
        ...named(authorityType < 2 ? 'mint' : 'account', 'authority'),
        authorityType: AUTHORITY_TYPES[authorityType],
        newAuthority: unwrapOption(newAuthority),
      })
    }
    case 9:
      return parsed('closeAccount', named('account', 'destination', 'owner'))
    default:
      return undefined
  }
}
