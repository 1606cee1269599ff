import type { FailedTransactionMetadata } from 'litesvm'

/** Why a transaction failed: as the value that nodes put into their answers, and as their sentence. */
export interface Reason {
  value: unknown
  text: string
}

const SENTENCES: Readonly<Record<string, string>> = {
  AccountNotFound: 'Attempt to debit an account but found no record of a prior credit.',
  AddressLookupTableNotFound: "Transaction loads an address table account that doesn't exist",
  AlreadyProcessed: 'This transaction has already been processed',
  BlockhashNotFound: 'Blockhash not found',
  InsufficientFundsForFee: 'Insufficient funds for fee',
  InvalidAddressLookupTableIndex: 'Transaction address table lookup uses an invalid index',
  InvalidAccountForFee: 'This account may not be used to pay transaction fees',
  ProgramAccountNotFound: 'Attempt to load a program that does not exist',
  SanitizeFailure: 'Transaction failed to sanitize accounts offsets correctly',
  SignatureFailure: 'Transaction did not pass signature verification',
  // What an instruction can say.
  ExternalAccountDataModified: 'instruction modified data of an account it does not own',
  IllegalOwner: 'Provided owner is not allowed',
  IncorrectProgramId: 'incorrect program id for instruction',
  InsufficientFunds: 'insufficient funds for instruction',
  InvalidAccountData: 'invalid account data for instruction',
  InvalidAccountOwner: 'Invalid account owner',
  InvalidArgument: 'invalid program argument',
  InvalidInstructionData: 'invalid instruction data',
  MissingRequiredSignature: 'missing required signature for instruction',
  NotEnoughAccountKeys: 'insufficient account keys for instruction',
  PrivilegeEscalation: 'Cross-program invocation with unauthorized signer or writable account',
  UnbalancedInstruction: 'sum of account balances before and after instruction do not match',
  UninitializedAccount: 'instruction requires an initialized account',
}

const sentence = (name: string) => SENTENCES[name] ?? name

export function reason(name: string): Reason {
  return { value: name, text: sentence(name) }
}

/** `error` is a program's own error number, or the runtime's name for what went wrong. */
export function instructionReason(index: number, error: number | string): Reason {
  const isCustom = typeof error === 'number'
  const told = isCustom ? `custom program error: 0x${error.toString(16)}` : sentence(error)
  return {
    value: { InstructionError: [index, isCustom ? { Custom: error } : error] },
    text: `Error processing Instruction ${index}: ${told}`,
  }
}

/** The engine gives its errors as numbers, but prints them with the names that nodes use. */
export function reasonOf(failed: FailedTransactionMetadata): Reason {
  const printed = failed.toString()
  const instruction = /err: InstructionError\((\d+), (?:Custom\((\d+)\)|(\w+))/.exec(printed)
  if (instruction) {
    const [, index, code, name = ''] = instruction
    return instructionReason(Number(index), code === undefined ? name : Number(code))
  }
  const rent = /err: InsufficientFundsForRent \{ account_index: (\d+)/.exec(printed)?.[1]
  if (rent !== undefined) {
    return {
      value: { InsufficientFundsForRent: { account_index: Number(rent) } },
      text: `Transaction results in an account (${rent}) with insufficient funds for rent`,
    }
  }
  return reason(/err: (\w+)/.exec(printed)?.[1] ?? 'SanitizeFailure')
}
