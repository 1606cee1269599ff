import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { isMistyped } from '#send/steps/threeStepSend.ts'
import { sendT } from '#send/texts.ts'

import { confT } from './panel/texts.ts'

/** Why nobody can be paid at what was typed. Money that leaves for a mistyped address is gone. */
export function addressFault(address: string): string | undefined {
  if (!isHexAddress(address)) return confT('conf.err.recipient')
  return isMistyped(address) ? sendT('form.typo') : undefined
}
