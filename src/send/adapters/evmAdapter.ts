import { isContactAddress } from '#app/contacts/contactKinds.ts'
import { shortfallText } from '#app/i18n/feeShortText.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { localizeSendWarning } from '#app/i18n/localizeTransactionText.ts'
import { type Ending, Declined } from '#app/ui/flow/flow.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import { type EvmCall, examineCall } from '#chains/evm/examineCall.ts'
import { lookAtSent } from '#chains/evm/lookAtSent.ts'
import { feeCap } from '#chains/evm/networkFees.ts'
import { type EvmTransferPlan, prepareEvmTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import { balanceOrNull } from '#chains/evm/replacement.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { sentRecords } from '#chains/evm/sentLedger.ts'
import { readEvmDecimals } from '#chains/evm/tokenReads.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { readRecents } from '#send/recipient/recents.ts'

import { TIMEOUT_MS, type Payment, type TransferAdapter, type Transfer } from './transferAdapter.ts'
import { transferT as t } from './texts.ts'

export const evmAdapter: TransferAdapter = {
  addressOf: ({ evmAddress }) => evmAddress,
  isAddress: (text) => isContactAddress('evm', text),
  hasLedger: true,
  plan: async (payment) => {
    const from = payment.account.evmAddress as Hex
    const { chain, token } = payment
    const [plan, coins, decimals = token.decimals] = await Promise.all([
      prepare(payment),
      balanceOrNull(chain, from),
      token.address === 'native' ? undefined : readEvmDecimals(chain, token.address),
    ])
    // An explorer may have said what one token is, and the contract moves base units: ten could become a thousand.
    if (decimals !== token.decimals) return new Declined(t('plan.otherUnits', { symbol: token.symbol }))
    const block = plan.warnings.find(({ level }) => level === 'block')
    if (block?.code === 'insufficient-funds' && payment.all) return planRest(payment, from)
    return block || !plan.tx.to ? refusal(payment, plan) : checked(payment, plan, plan.tx, coins)
  },
}

function prepare({ chain, token, account, to, raw }: Payment): Promise<EvmTransferPlan> {
  return prepareEvmTransfer({
    chain,
    token,
    from: account.evmAddress,
    to,
    amountRaw: raw,
    knownRecipients: readRecents(),
  })
}

function refusal({ chain }: Payment, { warnings }: EvmTransferPlan): Declined {
  const { code = '', message = '' } = warnings.find(({ level }) => level === 'block') ?? {}
  return new Declined(localizeSendWarning(code, humanizeError(message, { gas: chain.gasToken.symbol })))
}

/** All that the fee leaves. Fees may rise a little between the question and the review. */
async function planRest(payment: Payment, from: Hex): Promise<Transfer | Declined> {
  const { chain, to } = payment
  const { need, balance = 0n } = await examineCall(chain, from, { to: to as Hex, value: 0n })
  const raw = balance - (need * 5n) / 4n
  if (raw <= 0n) return new Declined(t('plan.feeTakesAll', { symbol: chain.gasToken.symbol }))
  const rest = { ...payment, raw }
  const plan = await prepare(rest)
  return plan.tx.to ? checked(rest, plan, plan.tx, balance) : refusal(rest, plan)
}

function checked(
  payment: Payment,
  plan: EvmTransferPlan,
  tx: Extract<EvmTransferPlan['tx'], { to: Hex }>,
  coins: bigint | null,
): Transfer | Declined {
  const { symbol, decimals } = payment.chain.gasToken
  const feeRaw = tx.gas * feeCap(tx)
  const need = tx.value + feeRaw
  // Who holds a token but not the network's coin can't pay for its way.
  if (coins !== null && coins < need)
    return new Declined(shortfallText(amountText(need, decimals), amountText(coins, decimals), symbol))
  return {
    ...payment,
    feeRaw,
    notes: plan.warnings.flatMap(({ level, code, message }) =>
      level === 'block' ? [] : [{ level, code, message: localizeSendWarning(code, message) }],
    ),
    send: (onProgress) => send(payment, tx, plan, onProgress),
    checkStatus: (hash) => checkStatus(payment.chain, hash as Hex),
  }
}

async function send(
  { account, chain, token, to, raw, usd }: Payment,
  call: EvmCall,
  intent: object,
  onProgress: Parameters<Transfer['send']>[0],
): Promise<string> {
  const outcome = await sendCall({
    chain,
    account,
    keyring,
    call,
    intent,
    timeoutMs: TIMEOUT_MS,
    record: {
      symbol: token.symbol,
      amountUi: displayNumber(raw, token.decimals),
      recipient: to,
      usdAtSend: usd,
      passkeyAccount: false,
    },
    onStep: (step, hash) => onProgress({ doing: t(`status.${step}`), ...(hash && { hash }) }),
  })
  if (outcome.is === 'done') return outcome.hash
  throw outcome.error
}

async function checkStatus(chain: ChainDescriptor, hash: Hex): Promise<Ending<string> | undefined> {
  const record = (await sentRecords()).find(({ attempts }) => attempts.some((one) => one.hash === hash))
  if (!record) {
    const { status } = await lookupTxStatus(chain, hash)
    if (status === 'success') return { is: 'done', result: hash }
    return status === 'reverted' ? { is: 'reverted', hash } : undefined
  }
  // It may have been sped up or canceled meanwhile, here or in another tab.
  const outcome = await lookAtSent(chain, record)
  if (!('minedHash' in outcome)) return undefined
  const { state, minedHash } = outcome
  if (state === 'confirmed') return { is: 'done', result: minedHash }
  return { is: 'reverted', hash: minedHash, ...(state === 'cancelled' && { why: t('look.canceled') }) }
}
