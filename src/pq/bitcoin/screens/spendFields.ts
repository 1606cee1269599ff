import type { PqbtcPublicNetwork } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import { formatSats, parseBtcAmount } from '#pq/bitcoin/chain/btcAmount.ts'
import type { FundedCoin } from '#pq/bitcoin/chain/fundedVaultCoins.ts'
import {
  asWholeCoin,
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
  problem: SpendProblem | 'noFeeRate' | undefined
  changeLevel: CurrentLevel
  /** What the amount field shows. */
  amountShown: string
}

/** Fees rise between the order of a transfer and its payment. The suggested rate has as much to spare. */
const LEAST_OF_SUGGESTED = 0.8

/** Nothing while there is no coin to send. `isFixed`: somebody waits for exactly this amount. */
export function readSpendFields(
  fields: SpendFields,
  coins: readonly FundedCoin[],
  network: PqbtcPublicNetwork,
  /** Missing while nobody has told. */
  suggestedRate: number | undefined = NaN,
  isFixed = false,
): ReadSpend | undefined {
  const pick = coins.find(({ key }) => key.keyId === fields.coin) ?? coins[0]
  if (!pick) return undefined
  const { level } = pick.key
  const isSuggested = fields.feeRate.trim() === ''
  const asked: SpendForm = {
    network,
    level,
    coinSats: BigInt(pick.coin.value),
    to: fields.to,
    amount: fields.isMax ? 'max' : parseBtcAmount(fields.amount),
    feeRate: isSuggested ? suggestedRate : Number(fields.feeRate),
  }
  const isTight = ['tooMuch', 'dustChange'].includes(spendFormProblem(asked) ?? '')
  const least = isSuggested ? suggestedRate * LEAST_OF_SUGGESTED : asked.feeRate
  const form = (isFixed && isTight && asWholeCoin({ ...asked, feeRate: least })) || asked
  const problem = spendFormProblem(form)
  return {
    pick,
    form,
    problem: problem === 'feeRate' && isSuggested ? 'noFeeRate' : problem,
    changeLevel: fields.isOtherLevel ? otherLevelOf(level) : currentLevelOf(level),
    amountShown: fields.isMax ? formatSats(maxSendable(form)) : fields.amount,
  }
}
