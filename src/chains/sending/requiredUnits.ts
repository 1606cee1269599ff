import { asUnits } from '#lib/amounts/asUnits.ts'
import { UserError } from '#lib/UserError.ts'

import { coinSendT as t } from './texts.ts'

/** A whole number of a node's answer that a transaction is built from. A missing one is an error, never 0. */
export function requiredUnits(value: unknown, network: string): bigint {
  const units = asUnits(value)
  if (typeof units !== 'bigint') throw new UserError(t('unreadable', { name: network }))
  return units
}
