import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { AmountField } from '#app/ui/AmountField.tsx'
import { FormView } from '#app/ui/flow/FormView.tsx'
import { More } from '#app/ui/More.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { shortAddress } from '#lib/format/address.ts'
import type { PqbtcSendRequest } from '#pq/bitcoin/PqbtcSendRequest.ts'
import { spendCost } from '#pq/bitcoin/spend/spendForm.ts'
import { currentLevelOf, otherLevelOf } from '#pq/bitcoin/spend/vaultLevels.ts'

import type { ReadSpend } from './spendFields.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { usePqbtcT } from './texts.ts'
import type { Vault } from './useVault.ts'
import type { VaultSpending } from './useVaultSpend.ts'
import { btcText, levelBadge, networkName } from './vaultWords.ts'

export function SendTab({
  vault,
  spending,
  request,
}: {
  vault: Vault
  spending: VaultSpending
  request: PqbtcSendRequest | undefined
}) {
  const t = usePqbtcT()
  const title = usePanelName()('pqbtc')
  const common = useCommonT()
  const { read, flow, paid } = spending
  const { now } = flow
  if (paid) return <Notice icon="info">{t(`send.request.${paid.is}`)}</Notice>
  if (!read || (now.at !== 'writing' && now.at !== 'quoting'))
    return <p className="z-text">{t('send.none')}</p>
  return (
    <FormView
      now={now}
      flow={flow}
      page={{
        title,
        button: common('act.review'),
        missing: read.problem && t(`send.problem.${read.problem}`, { network: networkName(vault.network) }),
        children: (
          <SpendFormFields vault={vault} spending={spending} read={read} isFixed={Boolean(request)} />
        ),
      }}
    />
  )
}

function SpendFormFields({
  vault,
  spending: { fields, change, coins },
  read: { pick, form, changeLevel, amountShown, problem },
  isFixed,
}: {
  vault: Vault
  spending: VaultSpending
  read: ReadSpend
  isFixed: boolean
}) {
  const t = usePqbtcT()
  const { level } = pick.key
  const network = networkName(vault.network)
  const isWrong = problem === 'address' && fields.to.trim() !== ''
  return (
    <>
      {isFixed && <Notice icon="info">{t('send.forRequest')}</Notice>}
      <RadioRows
        label={t('send.from')}
        rows={coins.map(({ key, coin }) => ({
          id: key.keyId,
          name: btcText(coin.value),
          note: `${levelBadge(key.level)} · ${shortAddress(key.address)}`,
        }))}
        chosen={pick.key.keyId}
        onChoose={(coin) => change({ coin })}
      />
      <TextField
        label={t('send.to')}
        code
        value={fields.to}
        placeholder={t('send.toHint', { network })}
        readOnly={isFixed}
        onChange={(to) => change({ to })}
        error={isWrong && t('send.problem.address', { network })}
      />
      <AmountField
        label={t('send.amount')}
        value={amountShown}
        coin="BTC"
        {...(!isFixed && {
          onChange: (amount: string) => change({ amount, isMax: false }),
          onMax: () => change({ isMax: true }),
        })}
      />
      <NumberField
        label={t('send.feeRate')}
        unit="sat/vB"
        value={fields.feeRate}
        placeholder={String(vault.suggestedRate ?? '')}
        onChange={(feeRate) => change({ feeRate })}
        note={form.feeRate > 0 && <FeeNote form={form} />}
      />
      {form.amount !== 'max' && (
        <More title={t('send.changeTo')}>
          <Segments
            label={t('send.changeTo')}
            choices={[currentLevelOf(level), otherLevelOf(level)].map((id) => ({ id, text: levelBadge(id) }))}
            chosen={changeLevel}
            onChoose={(chosen) => change({ isOtherLevel: chosen === otherLevelOf(level) })}
          />
        </More>
      )}
    </>
  )
}

function FeeNote({ form }: Pick<ReadSpend, 'form'>) {
  const t = usePqbtcT()
  const { fee, vsize } = spendCost({ ...form, amount: form.amount ?? 0n })
  const figures = {
    sats: formatAmount(Number(fee)),
    btc: btcText(fee),
    vsize: formatAmount(vsize),
  }
  return joinSentences(t('send.feeReal', figures), t('send.feeFinal'))
}
