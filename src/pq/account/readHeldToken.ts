import { ContractFunctionZeroDataError } from 'viem'

import { isCausedBy } from '#chains/errorTexts.ts'
import { revertReason } from '#chains/evm/revertReason.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'

/** `readTokenBalance`, but one contract that is gone or broken counts as nothing: it must not hide other coins. */
export const readHeldToken: typeof readTokenBalance = (...asked) =>
  readTokenBalance(...asked).catch((error: unknown) => {
    if (isCausedBy(error, ContractFunctionZeroDataError) || revertReason(error) !== undefined) return 0n
    throw error
  })
