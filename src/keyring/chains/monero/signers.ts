/*
 * Signs Monero transfers and sends them out in two separate steps. Signing proves with the spend
 * credentials, keeps the raw transaction under its hash and returns the rest. Relaying looks that
 * hash up for the same account, so it must follow signing before the kept map is cleared, and
 * takes only the view credentials.
 */
import type { Signer, SignerContext } from '#keyring/worker/context.ts'

import { getMoneroSpendCredentials, getMoneroViewCredentials } from './moneroCredentials.ts'
import { relayTransaction } from './relayTransaction.ts'
import { runMoneroProver } from './runMoneroProver.ts'

export { getMoneroViewCredentials, revealMoneroKeys } from './moneroCredentials.ts'

export const signMonero: Signer<'signMonero'> = async (context, accountId, send) => {
  const creds = await getMoneroSpendCredentials(context, accountId)
  const { txHex, ...sent } = await runMoneroProver({ creds, send })
  // Stored before the hash is returned, so a caller who has the hash can relay at once.
  signedBy(context, accountId).set(sent.txHash, txHex)
  return sent
}

export const relayMonero: Signer<'relayMonero'> = async (context, accountId, txHash, servers) => {
  const txHex = signedBy(context, accountId).get(txHash)
  if (txHex === undefined) throw new Error('The key ring no longer has this Monero transaction.')
  await relayTransaction(txHex, await getMoneroViewCredentials(context, accountId), servers)
}

/** Transactions by their hash, until the wallet locks. */
const signedBy = (context: SignerContext, accountId: string) =>
  context.keep(
    accountId,
    'monero-signed',
    () => new Map<string, string>(),
    (signed) => signed.clear(),
  )
