import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Declined } from '#app/ui/flow/flow.ts'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import type { JobDone } from '#lib/runJob.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { usePayee } from '#send/rules/usePayee.ts'
import type { StealthBalance } from '#privacy/stealth/stealthBalances.ts'
import { NeedsGasError, type SweepPlan, planSweep, sweepStealth } from '#privacy/stealth/sweepStealth.ts'

import { holdingText, partsOf } from './holdingText.ts'
import { useStealthT } from './texts.ts'

/** Moves one payment on, to the account itself unless another address is typed. */
export function MoveSheet({
  account,
  balance,
  onNeedsGas,
  onClose,
}: {
  account: WalletAccount
  balance: StealthBalance
  onNeedsGas: (lack: Pick<NeedsGasError, 'stealthAddress' | 'needWei'>) => void
  onClose: () => void
}) {
  const t = useStealthT()
  const { look, party, refusalOf } = usePayee(account)
  const queries = useQueryClient()
  const [typed, setTyped] = useState('')
  const to = typed.trim()
  const destination = (to || account.evmAddress) as Hex
  const payee = {
    network: 'monad',
    to: destination,
    coin: balance.tokens[0]?.address,
    from: balance.found.stealthAddress,
    isGiven: destination.toLowerCase() === account.evmAddress.toLowerCase(),
  }
  const flow = useFlow<SweepPlan, JobDone>({
    plan: async () => {
      try {
        const [plan] = await Promise.all([planSweep(balance, destination), look(payee)])
        return plan
      } catch (error) {
        if (!(error instanceof NeedsGasError)) throw error
        onNeedsGas(error)
        return new Declined(error.message)
      }
    },
    act: (plan, onProgress) => sweepStealth({ accountId: account.id, keyring }, plan, onProgress),
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={() => {
        refreshMoney(queries)
        onClose()
      }}
      form={{
        title: t('st.moveTitle'),
        text: holdingText(balance),
        button: t('st.moveReview'),
        missing: refusalOf(payee),
        children: (
          <>
            <TextField
              code
              label={t('st.destLabel')}
              placeholder={t('st.destPlaceholder', { address: shortAddress(account.evmAddress) })}
              value={typed}
              onChange={setTyped}
            />
            <WarningBox>{t('st.moveWarn')}</WarningBox>
          </>
        ),
      }}
      review={({ found, tokens, native, keepsMon }) => {
        const [first, ...others] = partsOf({ tokens, native: keepsMon ? 0n : native })
        const { address = 'native', amount = '0', symbol = 'MON' } = first ?? {}
        return {
          title: t('st.moveReview'),
          lead: {
            mark: <TokenMark symbol={symbol} chainId="monad" address={address} />,
            amount,
            symbol,
            note: others.map((one) => `+ ${one.amount} ${one.symbol}`).join(' '),
          },
          party: party(payee),
          facts: { [t('st.from')]: shortAddress(found.stealthAddress) },
          note: t(keepsMon ? 'st.monKept' : 'st.monFee'),
          button: t('st.moveIt'),
          doing: t('st.moving'),
        }
      }}
      done={(_, { keepsMon }) => ({ title: t('st.moved'), text: keepsMon ? t('st.monKept') : undefined })}
      receiptUrl={(hash) => transactionPage('monad', hash)}
    />
  )
}
