import { isContactAddress } from '#app/contacts/contactKinds.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Declined } from '#app/ui/flow/flow.ts'
import { earlierPayment } from '#chains/lookAtPayment.ts'
import { isOpenPayment, keepPayment, type NewPayment, knownPayments } from '#chains/payments.ts'
import { leastToOpen, TOKEN_ACCOUNT_BYTES } from '#chains/solana/leastToOpen.ts'
import { sendSolana } from '#chains/solana/sendSolana.ts'
import { simulationFault } from '#chains/solana/simulateSolanaMessage.ts'
import {
  accountOwner,
  buildSolTransfer,
  buildSplTransfer,
  type SolanaTxDraft,
  splFunds,
} from '#chains/solana/solanaTransfer.ts'
import { sendingT } from '#chains/texts.ts'
import { keyring as ownKeyring } from '#keyring/client/keyring.ts'
import { SOLANA_BASE_FEE } from '#core/chains/solana/solanaBaseFee.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'
import { isSameWay } from '#chains/repeat/repeatedPayment.ts'
import { sumText } from '#send/sumText.ts'

import { paidOut, TIMEOUT_MS, type Payment, type TransferAdapter, type Transfer } from './transferAdapter.ts'
import { transferT as t } from './texts.ts'

export const solanaAdapter: TransferAdapter = {
  addressOf: ({ solanaAddress }) => solanaAddress,
  isAddress: (text) => isContactAddress('solana', text),
  plan: async (wanted) => {
    // There is no nonce that keeps a second try apart from the first.
    if (await mayLandStill(wanted)) return new Declined(t('plan.earlierOpen'))
    const payment = { ...wanted, raw: affordable(wanted) }
    if (payment.raw <= 0n) return new Declined(t('plan.feeTakesAll', { symbol: payment.token.symbol }))
    const { chain, account, keyring = ownKeyring } = payment
    const draft = await build(payment)
    const fault = await simulationFault(chain, draft.messageBytes, account.solanaAddress)
    if (fault) {
      const better = (await tooLittleToOpen(payment)) ?? (await planPart(payment))
      return better ?? new Declined(humanizeError(fault, { gas: chain.gasToken.symbol }), fault)
    }
    const transfer: Transfer = {
      ...payment,
      feeRaw: SOLANA_BASE_FEE + (draft.opensAccount ? await leastToOpen(chain, TOKEN_ACCOUNT_BYTES) : 0n),
      notes: draft.opensAccount ? [{ level: 'info', code: 'ata-rent', message: t('note.rent') }] : [],
      send: (onProgress) =>
        keepPayment(paymentOf(payment), onProgress, (onKeptProgress) =>
          sendSolana({
            chain,
            account,
            keyring,
            build: async () => {
              const fresh = await build(payment)
              // Opening the recipient's place for the token costs more than the review said.
              if (fresh.opensAccount && !draft.opensAccount)
                throw new UserError(sendingT('dearerThanShown'), { code: 'dearer' })
              return fresh
            },
            intent: transfer,
            timeoutMs: TIMEOUT_MS,
            onProgress: onKeptProgress,
          }),
        ),
    }
    return transfer
  },
}

function paymentOf(payment: Payment): NewPayment {
  const { chain, account } = payment
  return { network: chain.id, accountId: account.id, payer: account.solanaAddress, ...paidOut(payment) }
}

async function mayLandStill(payment: Payment): Promise<boolean> {
  const next = paymentOf(payment)
  const earlier = await earlierPayment(
    await knownPayments(),
    (one) => isOpenPayment(one) && isSameWay(one, next),
  )
  return earlier?.is === 'open'
}

function affordable({ token, all, raw, balance }: Payment): bigint {
  const most = balance - SOLANA_BASE_FEE
  return all && token.address === 'native' && raw > most ? most : raw
}

/** The network words this like a sender left with too little, where the remedy is the opposite. */
async function tooLittleToOpen({ chain, token, to, raw }: Payment): Promise<Declined | undefined> {
  if (token.address !== 'native' || (await accountOwner(chain, to)) !== undefined) return undefined
  const least = await leastToOpen(chain)
  return raw < least
    ? new Declined(t('plan.tooLittleToOpen', { sum: `${amountText(least, 9)} SOL` }))
    : undefined
}

/** A wallet can hold one token in several places, and payments leave from one of them only. */
async function planPart(payment: Payment): Promise<Transfer | Declined | undefined> {
  const { chain, account, token, raw, all } = payment
  if (token.address === 'native') return undefined
  const funds = await splFunds(chain, account.solanaAddress, token.address).catch(() => undefined)
  if (!funds || funds.payable >= raw || funds.payable === funds.all) return undefined
  const message = t('plan.elsewhere', { sum: sumText(funds.payable, token), symbol: token.symbol })
  if (!all || funds.payable === 0n) return new Declined(message)
  const part = await solanaAdapter.plan({ ...payment, raw: funds.payable })
  return part instanceof Declined
    ? part
    : Object.assign(part, { notes: [{ level: 'warn', code: 'elsewhere', message }, ...part.notes] })
}

function build({ chain, account, token, to, raw }: Payment): Promise<SolanaTxDraft> {
  const from = account.solanaAddress
  if (token.address === 'native') return buildSolTransfer(chain, from, to, raw)
  const { address: mint, decimals } = token
  return buildSplTransfer({ chain, from, to, mint, amountRaw: raw, decimals })
}
