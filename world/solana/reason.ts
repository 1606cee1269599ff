import type { FailedTransactionMetadata } from 'litesvm'

/** Why a transaction failed: as the value that nodes put into their answers, and as their sentence. */
export interface Reason {
  value: unknown
  text: string
}

const SENTENCES: Readonly<Record<string, string>> = {
  AccountNotFound: 'Attempt to debit an account but found no record of a prior credit.',
  AlreadyProcessed: 'This transaction has already been processed',
  BlockhashNotFound: 'Blockhash not found',
  InsufficientFundsForFee: 'Insufficient funds for fee',
  InvalidAccountForFee: 'This account may not be used to pay transaction fees',
  ProgramAccountNotFound: 'Attempt to load a program that does not exist',
  SanitizeFailure: 'Transaction failed to sanitize accounts offsets correctly',
  SignatureFailure: 'Transaction did not pass signature verification',
  // What an instruction can say.
  IllegalOwner: 'Provided owner is not allowed',
  IncorrectProgramId: 'incorrect program id for instruction',
  InsufficientFunds: 'insufficient funds for instruction',
  InvalidAccountData: 'invalid account data for instruction',
  InvalidAccountOwner: 'Invalid account owner',
  InvalidArgument: 'invalid program argument',
  InvalidInstructionData: 'invalid instruction data',
  MissingRequiredSignature: 'missing required signature for instruction',
  UninitializedAccount: 'instruction requires an initialized account',
}

const sentence = (name: string) => SENTENCES[name] ?? name

export function reason(name: string): Reason {
  return { value: name, text: sentence(name) }
}

/** The engine gives its errors as numbers, but prints them with the names that nodes use. */
export function reasonOf(failed: FailedTransactionMetadata): Reason {
  const printed = failed.toString()
  const instruction = /err: InstructionError\((\d+), (?:Custom\((\d+)\)|(\w+))/.exec(printed)
  if (instruction) {
    const [, index, code, name = ''] = instruction
    const what = code === undefined ? name : { Custom: Number(code) }
    const told = code === undefined ? sentence(name) : `custom program error: 0x${Number(code).toString(16)}`
    return {
      value: { InstructionError: [Number(index), what] },
      text: `Error processing Instruction ${index}: ${told}`,
    }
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
