/*
 * Compares a plan with what the explorer reports now, and throws at the first mismatch; to return
 * is to agree. The coins and history of the vault address, and the history of the change address
 * if there is one, are fetched together before the checks. A failed request rejects as well, so a
 * missing answer doesn't pass for agreement.
 */
import type { PqbtcPlan } from '#core/pq/bitcoin/vaultRecords.ts'
import { UserError } from '#lib/UserError.ts'
import type { EsploraClient } from '#pq/bitcoin/chain/createEsploraClient.ts'

/** The last look before a one-time key is used up: another device with this phrase may have used it during the search. */
export async function confirmVaultOutput(
  source: Pick<EsploraClient, 'utxos' | 'addressTxs'>,
  address: string,
  { utxo, outputs }: Pick<PqbtcPlan, 'utxo' | 'outputs'>,
): Promise<void> {
  const change = outputs.find((output) => output.role === 'change')
  const [utxos, txs, changeTxs] = await Promise.all([
    source.utxos(address),
    source.addressTxs(address),
    change ? source.addressTxs(change.address) : [],
  ])
  // The txid alone wouldn't do: one transaction can pay the same address in several outputs.
  const coin = utxos.find(({ txid, vout }) => txid === utxo.txid && vout === utxo.vout)
  if (!coin)
    throw new UserError(
      'The vault output this spend uses is no longer unspent on the chain. Nothing was signed.',
    )
  if (String(coin.value) !== utxo.value)
    throw new UserError("The vault output's value on the chain differs from the plan. Nothing was signed.")
  if (!coin.confirmed) throw new UserError('The vault output is not confirmed yet. Nothing was signed.')
  // Unconfirmed deposits count here too. One of equal value doesn't stop the spend.
  if (utxos.some(({ value }) => value > coin.value))
    throw new UserError(
      'A larger deposit has come to the same vault key, which can spend only one. Cancel this payment and send that one. Nothing was signed.',
    )
  // An empty history would also hide that the key is used up.
  if (!txs.some(({ txid }) => txid === utxo.txid))
    throw new UserError('The history that the explorer gave lacks this deposit. Nothing was signed.')
  if (changeTxs.length > 0) throw new UserError('Refusing: the change key has already been used')
  if (txs.some(({ vin }) => vin.some((input) => input.address === address)))
    throw new UserError('This vault key has already spent another coin. Nothing was signed.')
}
