import { commonT } from '#app/i18n/common.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { executeStarknetPlan } from '#chains/starknet/executeStarknetPlan.ts'
import { prepareStarknetTransfer, type StarknetTransferPlan } from '#chains/starknet/starknetSend.ts'
import { useStarknetT } from '#chains/starknet/texts.ts'
import { looksLikeStarknetAddress, normalizeStarknetAddr } from '#core/chains/starknet/starknetAddressText.ts'
import {
  coreStarknetToken,
  isStrk,
  STARKNET_TOKENS,
  type StarknetAsset,
} from '#core/chains/starknet/starknetTokens.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { ChainSendPanel, type ChainSendProps } from '#send/chain/ChainSendPanel.tsx'
import { useSendPanelsT } from '#send/chain/texts.ts'

const { STRK } = STARKNET_TOKENS

export function StarknetSendPanel({
  token = STRK,
  ...props
}: ChainSendProps & { token?: StarknetAsset | undefined }) {
  const t = useSendPanelsT()
  const starknetT = useStarknetT()
  const adapter: ChainSendAdapter<StarknetTransferPlan> = {
    symbol: token.symbol,
    network: 'starknet',
    token: coreStarknetToken(token.address) ? undefined : token.address,
    displayDigits: Math.min(token.decimals, 6),
    amountDecimals: token.decimals,
    recipient: {
      label: t('shared.recipient'),
      placeholder: t('shared.placeholder', { name: 'Starknet' }),
      minLength: 10,
      validate: looksLikeStarknetAddress,
      invalidText: starknetT('err.badAddress'),
      rememberAs: normalizeStarknetAddr,
    },
    maxMode: isStrk(token.address) ? 'whole-balance' : 'fill',
    amountNote: t('starknet.note'),
    prepare: (to, amountText, sendMax) =>
      prepareStarknetTransfer({ account: props.account, keyring, token, to, amountText, sendMax }),
    summary: (plan) => ({
      amountUi: displayNumber(plan.amountRaw, token.decimals),
      symbol: token.symbol,
      to: plan.toAddress,
      feeUi: displayNumber(plan.maxFeeFri, STRK.decimals),
      feeSymbol: STRK.symbol,
      feeLabel: commonT('common.networkFeeMost'),
      notes: plan.activates && <Notice icon="info">{t('starknet.activates')}</Notice>,
    }),
    execute: (plan, onProgress) => executeStarknetPlan(plan, { onProgress }),
  }
  return <ChainSendPanel adapter={adapter} {...props} />
}
