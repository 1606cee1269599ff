import { ComingPanel } from '#app/ui/ComingPanel.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import type { HoldingSendTarget } from '#portfolio/core/holdingSendTarget.ts'
import type { ChainSendProps } from '#send/chain/ChainSendPanel.tsx'

// Each chain's codec comes with its own screen.
const Utxo = lazyScreen(
  () => import('#send/coins/UtxoSendPanel.tsx').then((file) => file.UtxoSendPanel),
  ComingPanel,
)
const Monero = lazyScreen(
  () => import('#send/coins/MoneroSendPanel.tsx').then((file) => file.MoneroSendPanel),
  ComingPanel,
)
const AccountChain = lazyScreen(
  () => import('#send/coins/AccountChainSendPanel.tsx').then((file) => file.AccountChainSendPanel),
  ComingPanel,
)
const Sui = lazyScreen(
  () => import('#send/coins/SuiSendPanel.tsx').then((file) => file.SuiSendPanel),
  ComingPanel,
)
const Aptos = lazyScreen(
  () => import('#send/coins/AptosSendPanel.tsx').then((file) => file.AptosSendPanel),
  ComingPanel,
)
const Cosmos = lazyScreen(
  () => import('#send/coins/CosmosSendPanel.tsx').then((file) => file.CosmosSendPanel),
  ComingPanel,
)
const Algorand = lazyScreen(
  () => import('#send/coins/AlgorandSendPanel.tsx').then((file) => file.AlgorandSendPanel),
  ComingPanel,
)
const Quantus = lazyScreen(
  () => import('#send/coins/QuantusSendPanel.tsx').then((file) => file.QuantusSendPanel),
  ComingPanel,
)
const Near = lazyScreen(
  () => import('#send/near/NearSendPanel.tsx').then((file) => file.NearSendPanel),
  ComingPanel,
)
const Starknet = lazyScreen(
  () => import('#send/starknet/StarknetSendPanel.tsx').then((file) => file.StarknetSendPanel),
  ComingPanel,
)

export function HoldingSendScreen({ target, ...props }: ChainSendProps & { target: HoldingSendTarget }) {
  return (
    <PanelErrorBoundary label="This send screen" onBack={props.onClose}>
      {screenOf(target, props)}
    </PanelErrorBoundary>
  )
}

function screenOf(target: HoldingSendTarget, props: ChainSendProps) {
  switch (target.kind) {
    case 'utxo':
      return <Utxo {...props} coin={target.coin} />
    case 'xmr':
      return <Monero {...props} />
    case 'account-chain':
      return <AccountChain {...props} kind={target.accountChainKind} tronToken={target.tronToken} />
    case 'sui':
      return <Sui {...props} coin={target.coin} />
    case 'aptos':
      return <Aptos {...props} />
    case 'quantus':
      return <Quantus {...props} />
    case 'near':
      return <Near {...props} token={target.token} />
    case 'starknet':
      return <Starknet {...props} token={target.token} />
    case 'cosmos':
      return <Cosmos {...props} chainId={target.chainId} />
    case 'algorand': {
      const { assetId, decimals, symbol, accountType } = target
      return (
        <Algorand
          {...props}
          assetId={BigInt(assetId)}
          decimals={decimals}
          symbol={symbol}
          accountType={accountType}
        />
      )
    }
  }
}
