import type { PqbtcPublicNetwork } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import { formatSats, parseBtcAmount } from '#pq/bitcoin/chain/btcAmount.ts'
import type { FundedCoin } from '#pq/bitcoin/chain/fundedVaultCoins.ts'
import {
  maxSendable,
  type SpendForm,
  type SpendProblem,
  spendFormProblem,
} from '#pq/bitcoin/spend/spendForm.ts'
import { type CurrentLevel, currentLevelOf, otherLevelOf } from '#pq/bitcoin/spend/vaultLevels.ts'

/** As the person typed it. */
export interface SpendFields {
  /** The id of the key whose coin goes. Without one, the largest does. */
  coin?: string
  to: string
  amount: string
  isMax: boolean
  /** Empty for the suggested one. */
  feeRate: string
  /** The change gets the other kind of lock. */
  isOtherLevel: boolean
}

export interface ReadSpend {
  pick: FundedCoin
  form: SpendForm
  problem: SpendProblem | undefined
  changeLevel: CurrentLevel
  /** What the amount field shows. */
  amountShown: string
}

/** Nothing while there is no coin to send. */
export function readSpendFields(
  fields: SpendFields,
  coins: readonly FundedCoin[],
  network: PqbtcPublicNetwork,
  suggestedRate: number,
): ReadSpend | undefined {
  const pick = coins.find(({ key }) => key.keyId === fields.coin) ?? coins[0]
  if (!pick) return undefined
  const { level } = pick.key
  const form: SpendForm = {
    network,
    level,
    coinSats: BigInt(pick.coin.value),
    to: fields.to,
    amount: fields.isMax ? 'max' : parseBtcAmount(fields.amount),
    feeRate: fields.feeRate.trim() === '' ? suggestedRate : Number(fields.feeRate),
  }
  return {
    pick,
    form,
    problem: spendFormProblem(form),
    changeLevel: fields.isOtherLevel ? otherLevelOf(level) : currentLevelOf(level),
    amountShown: fields.isMax ? formatSats(maxSendable(form)) : fields.amount,
  }
}
