import { encodeFunctionData, getAddress } from 'viem'

import { monad } from '#chains/evm/monad.ts'
import { addPayment, boundedWrite, payerOn } from '#chains/payments.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type Done, type Failure, type Unsent, report, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { type MonadPayer, payCallsOnMonad } from '#send/pay/payCallsOnMonad.ts'
import { whenKnown } from '#send/pay/whenKnown.ts'

import { claimByRelay, type Undelivered } from './claimByRelay.ts'
import { claimKeyOf, ESCROW_ABI, escrowAddress, readPayLink, signClaim } from './escrow.ts'
import { givenByLink } from './givenByLink.ts'
import { linkT as t } from './texts.ts'

export type Claimed = Done<{ readonly via: 'sponsor' | 'self' }>

/** Through the relay, else with a call of the account's own. */
export async function claimPayLink(payer: MonadPayer, secret: Hex): Promise<Claimed | Failure<Claimed>> {
  return whenKnown(await claim(payer, secret), {
    done: async (claimed) => {
      await keepClaim(payer, secret, claimed)
      return claimed
    },
  })
}

/** Only once it is there: a call of the account's own fails when the relay was faster. */
async function keepClaim({ account }: MonadPayer, secret: Hex, { hash }: Claimed): Promise<void> {
  const [given, at] = [await givenByLink(claimKeyOf(secret)), Date.now()]
  const payment = given && { ...given, ...payerOn(monad(), account), id: `monad:${hash}`, hash, at }
  if (payment) await boundedWrite(addPayment({ ...payment, end: { is: 'done', at }, seen: true }))
}

async function claim(payer: MonadPayer, secret: Hex): Promise<Claimed | Failure<Claimed>> {
  const to = getAddress(payer.account.evmAddress)
  const relayed = await claimByRelay({ ...payer, secret, to })
  if (relayed.is === 'done') return { ...relayed, via: 'sponsor' }
  const { confirmSelfPay } = payer
  const own = await claimByAccount(
    {
      ...payer,
      ...(confirmSelfPay && {
        confirmSelfPay: async (question) => !(await relayed.look()) && confirmSelfPay(question),
      }),
    },
    { secret, to, relayed },
  )
  return orDelivered(own, relayed.look)
}

/** While the account's own claim was made, the relay's may have been delivered. */
async function orDelivered(
  own: Claimed | Failure<Claimed>,
  look: Undelivered['look'],
): Promise<Claimed | Failure<Claimed>> {
  if (own.is === 'unsure') {
    const checkStatus = async () => {
      const later = await own.checkStatus()
      return later && orDelivered(later, look)
    }
    return { ...own, checkStatus }
  }
  const hash = own.is === 'done' ? undefined : await look()
  return hash ? { is: 'done', hash, via: 'sponsor' } : own
}

async function claimByAccount(
  payer: MonadPayer,
  { secret, to, relayed }: { secret: Hex; to: Hex; relayed: Unsent },
): Promise<Claimed | Failure<Claimed>> {
  const claimKey = claimKeyOf(secret)
  const status = (await readPayLink(claimKey).catch(() => undefined))?.status
  if (status === 'claimed' || status === 'cancelled')
    return unsent(new UserError(t('err.already', { status: t(`is.${status}`) })))
  const error = humanizeError(relayed.error.cause).slice(0, 80)
  report(payer.onProgress, { doing: t('step.relaySaid', { error }) })
  const args = [claimKey, to, signClaim(secret, to)] as const
  const call = {
    to: escrowAddress(),
    data: encodeFunctionData({ abi: ESCROW_ABI, functionName: 'claim', args }),
  }
  return whenKnown(await payCallsOnMonad(payer, [{ label: t('call.claim'), call }]), {
    done: (done): Claimed => ({ ...done, via: 'self' }),
  })
}
