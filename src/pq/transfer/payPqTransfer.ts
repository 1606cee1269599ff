import { activeChain } from '#chains/activeChain.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { getNearBalance } from '#chains/near/nearAccountReads.ts'
import { executeNearSend, prepareNearSend } from '#chains/near/nearSend.ts'
import { keepPayment, type PaidOut } from '#chains/payments.ts'
import { getQuantusAccount } from '#chains/quantus/quantusAccount.ts'
import { executeQuantusSend, prepareQuantusSend } from '#chains/quantus/quantusSend.ts'
import { ENTRY_POINT_V07 } from '#core/chains/evm/userOperation.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import { broughtBy } from '#intents/broughtBy.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import { intentStatus } from '#intents/intentStatus.ts'
import { intentSubmitDeposit } from '#intents/intentSubmitDeposit.ts'
import { payStoredOrder } from '#intents/payStoredOrder.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { type OnProgress, type Outcome, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { pqTransferCall } from '#pq/account/pqTransferCall.ts'
import { sendPqCalls } from '#pq/account/sendPqCalls.ts'
import { pqSolLamportsOf } from '#pq/solana/loadPqSolanaVault.ts'
import { sendFromPqSolana } from '#pq/solana/sendFromPqSolana.ts'

import { checkPqTransferPayable } from './checkPqTransferPayable.ts'
import type { PqTransferChain } from './core/pqTransferChains.ts'
import { isSameAddress, isZeroAddress } from './core/pqTransferProblem.ts'
import { asOrder, isPayable, type PqTransferRecord } from './core/pqTransferRecord.ts'
import { type PqTransferLedger, refreshVaults } from './pqTransferLedger.ts'
import { transferT as t } from './texts.ts'

export interface PqTransferPayer {
  readonly account: WalletAccount
  readonly keyring: KeyringCalls
  readonly tokens: readonly IntentToken[]
  readonly ledger: PqTransferLedger
}

interface Deposit {
  readonly payer: PqTransferPayer
  readonly record: PqTransferRecord
  readonly asset: IntentToken
  readonly amountRaw: bigint
  readonly mostFee?: bigint | undefined
}

type Send = (onProgress: OnProgress) => Promise<Outcome>

/** What a record needs before its vault may pay; also for a vault that pays from its own screen. */
export async function checkPqTransfer(payer: PqTransferPayer, record: PqTransferRecord): Promise<Deposit> {
  const { depositAddress, depositMemo, fromAsset } = record
  const asset = payer.tokens.find(({ id }) => id === fromAsset)
  const amountRaw = await checkPqTransferPayable(record, asset, {
    nowMs: Date.now(),
    askStatus: () => intentStatus(depositAddress, depositMemo),
  })
  await checkPqTransferDelivery(payer, record)
  return { payer, record, asset: asset as IntentToken, amountRaw }
}

/** Pays at most once: the hash is stored before the broadcast, and a second tab waits. `mostFee` was shown. Never throws. */
export function payPqTransfer(
  payer: PqTransferPayer,
  depositAddress: string,
  onProgress?: OnProgress,
  mostFee?: bigint,
): Promise<Outcome> {
  const { account, ledger } = payer
  return withLock(`zelvar-pq-transfer:${account.id}`, async () => {
    let send: Send
    try {
      const record = (await ledger.read()).find((one) => one.depositAddress === depositAddress)
      if (!record) throw new UserError(t('alreadyPaid'))
      const deposit = await checkPqTransfer(payer, record)
      send = await PAYERS[record.from]({ ...deposit, mostFee })
      await ledger.patch(depositAddress, (stored) => ({ payTriedAt: Date.now(), ...stored }))
    } catch (error) {
      return unsent(error)
    }
    return payStoredOrder({
      ledger,
      id: depositAddress,
      idOf: (record) => record.depositAddress,
      isPayable,
      send,
      onProgress,
      onMoved: (outcome) => {
        if (outcome.is === 'done' || outcome.is === 'unsure')
          void intentSubmitDeposit(outcome.hash, depositAddress)
        refreshVaults()
      },
    })
  })
}

/** A stored recipient may have been written for another wallet: there the money would be out of reach. */
async function checkPqTransferDelivery(
  { account, keyring }: PqTransferPayer,
  { to, recipient }: PqTransferRecord,
): Promise<void> {
  if (to !== 'monad' && to !== 'ethereum') return
  const { address } = await keyring.pqAccountInfo(account.id, 0, to)
  if (!isSameAddress(address, recipient)) throw new UserError(t('otherDelivery'))
}

/** The checks of each vault, and how it pays. */
const PAYERS: Readonly<Record<PqTransferChain, (deposit: Deposit) => Promise<Send>>> = {
  monad: (deposit) => fromEvm('monad', deposit),
  ethereum: (deposit) => fromEvm('ethereum', deposit),
  quantus: async ({ payer: { account, keyring }, record, asset, amountRaw }) => {
    const { depositAddress: to, amount } = record
    const { address } = await keyring.quantusAccountInfo(account.id)
    assertParties(record, address)
    assertUnpaid((await getQuantusAccount(to)).free, amountRaw)
    const plan = await prepareQuantusSend({ account, keyring, to, amountText: amount, sendMax: false })
    const payment = { ...paidInto(account, record, asset, amountRaw), network: 'quantus', payer: account.id }
    return (onProgress) =>
      keepPayment({ ...payment, accountId: account.id }, onProgress, (told) =>
        executeQuantusSend(plan, { onProgress: told }),
      )
  },
  near: async ({ payer: { account, keyring }, record, asset, amountRaw }) => {
    const { depositAddress: to, amount } = record
    assertParties(record, account.nearAddress)
    const { available, totalYocto } = await getNearBalance(to)
    if (!available) throw new UserError(t('nearUnchecked'))
    assertUnpaid(totalYocto, amountRaw)
    const plan = await prepareNearSend({ account, keyring, to, amountText: amount })
    // The ordinary key would have been chosen while it is on the account.
    if (plan.key !== 'quantum') throw new UserError(t('nearClassicBack'))
    const payment = {
      ...paidInto(account, record, asset, amountRaw),
      network: 'near',
      payer: account.nearAddress,
    }
    return (onProgress) =>
      keepPayment({ ...payment, accountId: account.id }, onProgress, (told) =>
        executeNearSend(plan, { onProgress: told }),
      )
  },
  solana: async ({ payer: { account, keyring }, record, asset, amountRaw }) => {
    const { depositAddress: to } = record
    const { vault } = await keyring.pqSolanaInfo(account.id, 0)
    assertParties(record, vault)
    if (asset.contract === null) assertUnpaid(await pqSolLamportsOf(to), amountRaw)
    const payment = { to, mint: asset.contract ?? 'native', amountRaw }
    const paid = paidInto(account, record, asset, amountRaw)
    return (onProgress) => sendFromPqSolana({ account, keyring, ...payment, paid, onProgress })
  },
  bitcoin: () => Promise.reject(new UserError(t('bitcoinElsewhere'))),
}

async function fromEvm(
  net: PqNetwork,
  { payer: { account, keyring }, record, asset, amountRaw, mostFee }: Deposit,
): Promise<Send> {
  const { depositAddress: to } = record
  const { address } = await keyring.pqAccountInfo(account.id, 0, net)
  assertParties(record, address)
  const never = [ENTRY_POINT_V07, account.evmAddress, asset.contract ?? ENTRY_POINT_V07]
  if (isZeroAddress(to) || never.some((one) => isSameAddress(one, to))) throw new UserError(t('badDeposit'))
  const token = asset.contract ?? 'native'
  assertUnpaid(await readTokenBalance(activeChain(net), to, token), amountRaw)
  const calls = [pqTransferCall(token, to, amountRaw)]
  const paid = paidInto(account, record, asset, amountRaw)
  return (onProgress) => sendPqCalls({ account, keyring, net, calls, mostFee, paid, onProgress })
}

/** What it brings to somebody else. Between the person's own vaults it only moves. */
export const broughtTo = (record: PqTransferRecord, account: WalletAccount): PaidOut['gets'] =>
  record.to === 'external' ? broughtBy(asOrder(record), account) : undefined

const paidInto = (
  account: WalletAccount,
  record: PqTransferRecord,
  { contract, symbol, decimals }: IntentToken,
  amountRaw: bigint,
): PaidOut => ({
  to: record.depositAddress,
  coin: { address: contract ?? 'native', symbol },
  amount: displayNumber(amountRaw, decimals),
  use: 'swap',
  gets: broughtTo(record, account),
})

function assertParties({ depositAddress, refundTo }: PqTransferRecord, vault: string): void {
  if (!isSameAddress(refundTo, vault)) throw new UserError(t('otherRefund'))
  if (isSameAddress(depositAddress, vault)) throw new UserError(t('toItself'))
}

/** The deposit address is new, so what it holds is an earlier payment of this order. */
function assertUnpaid(held: bigint, amount: bigint): void {
  if (held >= amount) throw new UserError(t('alreadyThere'))
}
