import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { isoWeekRange } from './isoWeek.ts'
import { ADDRESS_FORM, BRETHEL_ID_FORM, lowerForm, requireLowerForm } from './lowerForm.ts'

/** What somebody says they made in a week. `sig` is only a claim until it has been verified. */
export interface PnlStatement {
  period: string
  cents: number
  trades: number
  wallet?: Hex
  sig?: Hex
}

const MOST_CENTS = 1e11
const MOST_TRADES = 1e6

export function checkPnlStatement(statement: {
  readonly [Field in keyof PnlStatement]?: unknown
}): PnlStatement {
  const { period, cents, trades, wallet, sig } = statement
  if (typeof period !== 'string' || !isoWeekRange(period)) throw new UserError('Not a week.')
  if (!isWhole(cents, -MOST_CENTS, MOST_CENTS)) throw new UserError('Not an amount.')
  if (!isWhole(trades, 0, MOST_TRADES)) throw new UserError('Not a trade count.')
  if (wallet === undefined && sig === undefined) return { period, cents, trades }
  const address = lowerForm(wallet, ADDRESS_FORM)
  if (!address) throw new UserError('Not a wallet address.')
  if (!isHex(sig, 65)) throw new UserError('Not a signature.')
  return { period, cents, trades, wallet: address, sig: sig.toLowerCase() as Hex }
}

/** What a wallet signs under a statement. It names the Brethel, so the signature counts in no other. */
export function pnlStatementText(personaAddress: string, brethelId: string, statement: PnlStatement): string {
  const { period, cents, trades } = checkPnlStatement(statement)
  return [
    'ZELVAR Brethel PnL statement',
    '',
    'I publish this trading result as the persona below. Signing this publicly links this wallet to that persona.',
    '',
    `persona: ${requireLowerForm(personaAddress, ADDRESS_FORM, 'an address')}`,
    `brethel: ${requireLowerForm(brethelId, BRETHEL_ID_FORM, 'a brethel id')}`,
    `period: ${period}`,
    `realised: ${formatUsdCents(cents)} USD`,
    `trades: ${trades}`,
  ].join('\n')
}

/** Goes into a signed text, so it must read the same on every device. */
export function formatUsdCents(cents: number): string {
  const size = Math.abs(cents)
  const dollars = Math.floor(size / 100).toLocaleString('en-US')
  return `${cents < 0 ? '-' : ''}$${dollars}.${String(size % 100).padStart(2, '0')}`
}

function isWhole(value: unknown, least: number, most: number): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most
}
