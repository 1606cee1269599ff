import { Money } from '#app/ui/Money.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'
import type { MorphoVault } from '#config/deployment/lending.ts'
import { ALL, valueOf } from '#defi/lending/markets/core/amounts.ts'
import { fmtApy } from '#defi/lending/markets/core/figures.ts'
import { AssetMark } from '#defi/lending/markets/screens/AssetMark.tsx'
import { LendAmountInput } from '#defi/lending/markets/screens/LendAmountInput.tsx'
import { ListHead } from '#defi/lending/markets/screens/ListHead.tsx'
import { PasteVault } from '#defi/lending/markets/screens/PasteVault.tsx'
import { useLendT } from '#defi/lending/markets/screens/texts.ts'
import { useFields } from '#defi/lending/markets/screens/useFields.ts'
import { UnreadNotice } from '#defi/lending/markets/screens/UnreadNotice.tsx'
import { type Fold, useOpenRow } from '#defi/lending/markets/screens/useOpenRow.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { formatAmount, formatFineAmount } from '#lib/format/amount.ts'

import { depositMorpho, isPasted, withdrawMorpho } from './morphoActions.ts'
import { type MorphoVaultState, resolveMorphoVault } from './morphoReads.ts'

export function VaultsTab({
  states,
  vaults,
  onAdd,
}: {
  states: readonly MorphoVaultState[]
  /** Also those that couldn't be read. */
  vaults: readonly MorphoVault[]
  onAdd: (vault: MorphoVault) => void
}) {
  const t = useLendT()
  const fold = useOpenRow()
  return (
    <>
      {(states.length < vaults.length || states.some(({ unread }) => unread)) && <UnreadNotice />}
      <ListHead figures={t('lend.vaults.apyNote')}>{t('lend.vaults.header')}</ListHead>
      <Rows>
        {states.map((vault) => (
          <VaultRow key={vault.address} vault={vault} fold={fold(vault.address)} />
        ))}
      </Rows>
      <PasteVault
        note={t('lend.vaults.pasteNote')}
        resolve={resolveMorphoVault}
        isListed={({ address }) => vaults.some((one) => one.address === address)}
        onAdd={onAdd}
      />
    </>
  )
}

function VaultRow({ vault, fold }: { vault: MorphoVaultState; fold: Fold }) {
  const t = useLendT()
  const fields = useFields()
  const { asset, position, maxWithdraw } = vault
  const { symbol } = asset
  const isLiquid = maxWithdraw >= position * 0.9999
  const size = `TVL ${formatAmount(vault.totalAssets, 0)} ${symbol}`
  const liquidity = isLiquid
    ? t('lend.fullLiquidity')
    : t('lend.vaults.onlyWithdrawable', { symbol, amount: formatFineAmount(maxWithdraw) })
  return (
    <UnfoldRow
      {...fold}
      mark={<AssetMark asset={asset} />}
      name={vault.name}
      wholeNote
      note={vault.listed ? size : `${size} · ${t('lend.vaults.unlisted')}`}
      value={<Money tone="good">{fmtApy(vault.apy)}</Money>}
      under={
        position > 0
          ? t('lend.vaults.you', { symbol, amount: formatFineAmount(position) })
          : t('lend.wallet', { amount: formatFineAmount(vault.wallet) })
      }
    >
      {!vault.listed && (
        <Notice tone="wait" icon="warn">
          {t(isPasted(vault) ? 'lend.vaults.pasted' : 'lend.vaults.notListed')}
        </Notice>
      )}
      <LendAmountInput
        {...fields.fromWallet(asset, vault.walletRaw)}
        verb={t('lend.act.deposit')}
        placeholder={t('lend.vaults.depositPh', { symbol })}
        hint={() => t('lend.vaults.depositHint', { symbol: vault.symbol })}
        act={(lender, amount) => depositMorpho(lender, vault, amount)}
      />
      {position > 0 && (
        <LendAmountInput
          verb={t('lend.act.withdraw')}
          symbol={symbol}
          placeholder={fields.upTo(asset, maxWithdraw)}
          max={isLiquid ? ALL : amountText(vault.maxWithdrawRaw, asset.decimals)}
          // 0 means that the limit is unknown: the dry run then decides.
          fits={(text) => valueOf(text) <= (maxWithdraw || position) * 1.0001}
          hint={(text) => (text === ALL ? t('lend.vaults.redeemAll') : liquidity)}
          act={(lender, amount) => withdrawMorpho(lender, vault, amount)}
        />
      )}
    </UnfoldRow>
  )
}
