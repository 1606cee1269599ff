import { getAddress } from 'viem'

import { errorT } from '#app/i18n/errorDictionary.ts'
import { Declined } from '#app/ui/flow/flow.ts'
import { activeChain } from '#chains/activeChain.ts'
import { sendingT } from '#chains/texts.ts'
import { typedAmount } from '#chains/typedAmount.ts'
import { chainById } from '#core/chains/chains.ts'
import { networkFeeOf } from '#core/chains/networkFee.ts'
import type { SourceRow } from '#intents/core/buildSources.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import { COIN_PAYERS, type Deposit, type Payer } from '#intents/payIntentsDeposit.ts'
import { intentsT } from '#intents/texts.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { type Outcome, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import type { Transfer } from './adapters/transferAdapter.ts'
import { TRANSFER_ADAPTERS } from './adapters/transferAdapters.ts'

/** How the wallet itself pays a deposit of this asset. Nothing for one that goes through its chain's send screen. */
export function walletPayer({
  token,
  row,
}: {
  token: IntentToken
  row?: SourceRow | undefined
}): Payer | undefined {
  // These payers move the chain's coin: given a token's amount, they would pay as many NEAR or STRK.
  if (!row) return token.contract === null ? COIN_PAYERS[token.kind] : undefined
  // The quote was for the catalogue's units.
  if (row.token.decimals !== token.decimals)
    return async () => unsent(new UserError(intentsT('deposit.otherUnits', { symbol: token.symbol })))
  return rowPayer(row)
}

/** Pays a deposit as the send screen pays anybody: from Monad it needs no MON. */
export function rowPayer(row: SourceRow): Payer & Required<Pick<Payer, 'feeOf'>> {
  const pay = async (deposit: Deposit): Promise<Outcome> => {
    const { mostFee, onProgress } = deposit
    try {
      const transfer = await planDeposit(row, deposit)
      if (mostFee !== undefined && transfer.feeRaw > mostFee)
        return unsent(new UserError(sendingT('dearerThanShown'), { code: 'dearer' }))
      return await transfer.send((progress) => onProgress?.(progress))
    } catch (error) {
      return unsent(error)
    }
  }
  const feeOf: Required<Payer>['feeOf'] = async (deposit) => {
    const { chainId } = row
    const { feeRaw } = await planDeposit(row, { ...deposit, depositAddress: unusedAddress(chainId) })
    return { chainId, ...(feeRaw === 0n ? { about: 0n, most: 0n } : networkFeeOf(chainId, feeRaw)) }
  }
  return Object.assign(pay, { feeOf })
}

function unusedAddress(chainId: string): string {
  const isEvm = chainById(chainId)?.kind === 'evm'
  const bytes = crypto.getRandomValues(new Uint8Array(isEvm ? 20 : 32))
  return isEvm ? getAddress(`0x${bytesToHex(bytes)}`) : bytesToBase58(bytes)
}

/** Throws the reason why it can't be paid. */
async function planDeposit(
  { chainId, token, raw: balance, usd, ui }: SourceRow,
  {
    account,
    keyring,
    depositAddress: to,
    amount,
    gets,
    job,
  }: Pick<Deposit, 'account' | 'depositAddress' | 'amount' | 'gets' | 'job'> &
    Partial<Pick<Deposit, 'keyring'>>,
): Promise<Transfer> {
  const chain = activeChain(chainId)
  const transfer = await TRANSFER_ADAPTERS[chain.kind].plan({
    account,
    keyring,
    chain,
    token: { ...token, chainId },
    to,
    raw: typedAmount(amount, token.decimals),
    balance,
    all: false,
    usd: usd === null ? null : (usd * Number(amount)) / ui,
    as: { use: 'swap', job, ...(gets && { gets }) },
  })
  if (transfer instanceof Declined) throw transfer.toError()
  // The relay would pay it once there is a network again, and the order has run out by then.
  if (transfer.offline) throw new UserError(errorT('youreOffline'))
  return transfer
}
