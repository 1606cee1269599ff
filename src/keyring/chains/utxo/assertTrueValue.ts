import { readPastTransaction } from '#core/chains/utxo/utxoTransaction.ts'
import type { UtxoInput } from '#keyring/core/signRequests.ts'
import { UserError } from '#lib/UserError.ts'

/** An explorer that lies about what a coin is worth could turn the difference into a fee. */
export function assertTrueValue({ txid, vout, value, previousTxHex }: UtxoInput): void {
  if (!previousTxHex)
    throw new UserError('Refusing to sign: the transaction that a coin comes from is missing.')
  const past = readPastTransaction(previousTxHex)
  if (past.txid !== txid.toLowerCase())
    throw new UserError("Refusing to sign: a coin doesn't come from the transaction it names.")
  if (past.outputs[vout]?.value !== value)
    throw new UserError('Refusing to sign: a coin is not worth what the explorer said.')
}
