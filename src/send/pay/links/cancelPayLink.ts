import { encodeFunctionData } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'
import { type MonadPayer, type MonadPayment, payCallsOnMonad } from '#send/pay/payCallsOnMonad.ts'
import { whenKnown } from '#send/pay/whenKnown.ts'

import { ESCROW_ABI, escrowAddress } from './escrow.ts'
import { givenByLink } from './givenByLink.ts'
import { payLinkRecords, tellPayout } from './payLinkRecords.ts'
import { linkT as t } from './texts.ts'

export async function cancelPayLink(payer: MonadPayer, claimKey: Hex): Promise<MonadPayment> {
  const data = encodeFunctionData({ abi: ESCROW_ABI, functionName: 'cancel', args: [claimKey] })
  const record = await givenByLink(claimKey)
  const outcome = await payCallsOnMonad(payer, [
    { label: t('call.cancel'), call: { to: escrowAddress(), data }, record },
  ])
  return whenKnown(outcome, {
    done: async (done) => {
      let createHash = ''
      await payLinkRecords(payer.account.evmAddress)
        .patch(claimKey, (record) => {
          createHash = record.createHash
          return { ...record, status: 'cancelled' }
        })
        .then(() => tellPayout(createHash, 'cancelled'))
        .catch(() => undefined)
      return done
    },
  })
}
