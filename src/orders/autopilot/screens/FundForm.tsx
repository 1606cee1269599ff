/*
 * Form that moves MON, USDC or AUSD from the main account into the vault. The chosen asset decides
 * the token, the available amount shown and the transfer. The action comes from the parent, so the
 * form locks while that action is blocked.
 */
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { movableRaw } from '#core/chains/gasReserve.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { type Holdings, monadRowOf } from '#orders/autopilot/resolveMonadToken.ts'
import { VAULT_TOKENS } from '#orders/autopilot/session/autopilotFeatures.ts'
import { fundAgentVault } from '#orders/autopilot/vault/fundAgentVault.ts'

import { useVaultT } from './texts.ts'
import type { VaultAction } from './useVaultAction.ts'

const ASSETS = ['MON', 'USDC', 'AUSD'].map((id) => ({ id, text: id }))

export function FundForm({
  action,
  portfolio,
  onFunded,
}: {
  action: VaultAction
  portfolio: Holdings
  onFunded: () => void
}) {
  const t = useVaultT()
  const [asset, setAsset] = useState('MON')
  // Kept as typed text. The button needs Number(amount) > 0, so an empty field, "0" and "abc"
  // (which gives NaN) all leave it disabled.
  const [amount, setAmount] = useState('')
  // An asset without an entry here is treated as 'native', both in the balance lookup and in the
  // transfer.
  const token = VAULT_TOKENS.get(asset)
  const row = monadRowOf(token?.address ?? 'native', portfolio)
  // Shows what movableRaw allows rather than the row's raw balance. A missing row counts as 0.
  const available = formatAmount(row ? displayNumber(movableRaw(row), row.token.decimals) : 0)
  const fund = action.button(
    'fund',
    (owner) => fundAgentVault(owner, token ?? 'native', amount),
    () => {
      // Runs on success only, so a failed transfer leaves the form open with its amount.
      onFunded()
      return t('vault.toast.funded', { amount, asset })
    },
  )
  return (
    <>
      <Notice tone="wait">{t('vault.fundNotice')}</Notice>
      <Segments
        label={t('vault.asset')}
        choices={ASSETS}
        chosen={asset}
        onChoose={setAsset}
        disabled={action.blocked}
      />
      <NumberField
        label={t('vault.amount')}
        unit={asset}
        value={amount}
        onChange={setAmount}
        placeholder={portfolio ? t('vault.amountAvail', { available }) : '0'}
        note={t('vault.fundNote')}
        disabled={action.blocked}
      />
      <Button {...fund} disabled={fund.disabled || !(Number(amount) > 0)}>
        {t('vault.fundBtn', { amount: amount || '0', asset })}
      </Button>
    </>
  )
}
