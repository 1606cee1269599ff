import { getAddress } from 'viem'

import type { WithReceipt } from '#chains/evm/followCall.ts'
import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import { evmStep } from '#chains/evm/sendCalls.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { stepOfDeal } from '#chains/payments.ts'
import { HL } from '#config/deployment/perps.ts'
import { type ChainDescriptor, chainById } from '#core/chains/chains.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { type JobOutcome, runJob } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'
import { randomId } from '#lib/randomId.ts'
import {
  HL_FEE_WALLET,
  MIN_DEPOSIT_TOTAL_USD,
  MIN_DEPOSIT_USD,
  USDC_DECIMALS,
} from '#trading/hyperliquid/core/constants.ts'
import { depositSplit } from '#trading/hyperliquid/core/depositSplit.ts'
import { perpsT } from '#trading/perps/texts.ts'
import type { Trader } from '#trading/perps/Trader.ts'

import { feesPaidAhead } from './feesPaidAhead.ts'
import { clientT as t } from './texts.ts'

/** The fee leaves only if the wallet could pay the deposit's network fee after it. */
const GAS_FOR_BOTH_PERCENT = 150

function depositChain(): ChainDescriptor {
  const chain = chainById(HL.depositChain)
  if (!chain) throw new Error('Arbitrum is not in the chain registry')
  return chain
}

export async function arbitrumBalances(
  address: string,
): Promise<{ usdc: number; eth: number; paidAhead: bigint }> {
  const [usdc, eth, paidAhead] = await Promise.all([
    readTokenBalance(depositChain(), address, HL.usdc),
    readTokenBalance(depositChain(), address, 'native'),
    feesPaidAhead(depositChain(), address).read(),
  ])
  return { usdc: displayNumber(usdc, USDC_DECIMALS), eth: displayNumber(eth, 18), paidAhead }
}

/** The wallet's fee, as far as it isn't paid yet, then the rest to the bridge. Throws only before anything is signed. */
export async function deposit(
  { account, keyring }: Trader,
  amount: string,
  onProgress?: OnProgress,
): Promise<JobOutcome<WithReceipt>> {
  const chain = depositChain()
  const fees = feesPaidAhead(chain, account.evmAddress)
  const paidAhead = await fees.read()
  const wholeFee = depositSplit(amount).fee
  const { total, fee, net } = depositSplit(amount, paidAhead)
  if (displayNumber(net, USDC_DECIMALS) < MIN_DEPOSIT_USD)
    throw new UserError(t('minDeposit', { venue: MIN_DEPOSIT_USD, min: MIN_DEPOSIT_TOTAL_USD.toFixed(2) }))
  if (wholeFee <= 0n && HL_FEE_WALLET) throw new UserError(t('noFee'))
  // The fee's own dry run would pass on a balance that doesn't cover the deposit.
  if ((await readTokenBalance(chain, account.evmAddress, HL.usdc)) < total)
    throw new UserError(perpsT('err.moreThanWallet'))
  if (paidAhead === 0n) await fees.clear()
  const sender = { chain, account, keyring, job: randomId() }
  const payFee = () =>
    evmStep(sender, {
      label: t('feeStep'),
      call: transfer(HL_FEE_WALLET, fee),
      feeMarginPercent: GAS_FOR_BOTH_PERCENT,
      leaves: t('onlyFee'),
      record: { ...stepOfDeal('firstStep'), ...sumOf(fee) },
    })
  const payBridge = evmStep(sender, {
    label: perpsT('money.deposit'),
    call: transfer(HL.bridge, net),
    record: { to: HL.bridge, ...sumOf(net), use: 'deposit' },
  })
  const feeSteps = fee > 0n ? [fees.entering(fee, payFee())] : []
  return runJob([...feeSteps, fees.entering(-wholeFee, payBridge)], { onProgress })
}

function sumOf(raw: bigint) {
  const amount = displayNumber(raw, USDC_DECIMALS)
  return { coin: { address: HL.usdc, symbol: 'USDC' }, amount, usd: amount }
}

const transfer = (to: string, amount: bigint) => tokenTransfer(HL.usdc, getAddress(to), amount)
