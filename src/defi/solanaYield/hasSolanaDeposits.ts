import { decodeKaminoObligation } from './core/kaminoAccounts.ts'
import { kaminoObligationAddress } from './core/kaminoInstructions.ts'
import { decodeMarginfiAccount, marginfiAccountAddress } from './core/marginfiProgram.ts'
import { readAccounts } from './reads.ts'

/** Whether the accounts that this wallet opens at Kamino and marginfi hold anything. */
export async function hasSolanaDeposits(owner: string): Promise<boolean> {
  const addresses = [kaminoObligationAddress(owner), marginfiAccountAddress(owner)] as const
  const [kamino, marginfi] = await readAccounts(addresses)
  const amounts = [
    ...(kamino?.length ? decodeKaminoObligation(addresses[0], kamino).deposits : []).map(
      ({ depositedAmount }) => depositedAmount,
    ),
    ...(marginfi?.length ? decodeMarginfiAccount(addresses[1], marginfi).balances : []).map(
      ({ assetShares }) => assetShares,
    ),
  ]
  return amounts.some((amount) => amount > 0n)
}
