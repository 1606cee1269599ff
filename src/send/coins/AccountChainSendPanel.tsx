import type { MemoKind } from '#chains/memoRules.ts'
import type { CoinSendOptions, CoinSendRequest } from '#chains/sending/coinSend.ts'
import type { TypedPlan } from '#chains/sending/typedPlan.ts'
import { executeStellarSend, prepareStellarSend, XLM } from '#chains/stellar/stellarSend.ts'
import { executeTonSend, prepareTonSend, TON } from '#chains/ton/tonSend.ts'
import { executeTronSend, prepareTronSend, type Trc20, TRX } from '#chains/tron/tronSend.ts'
import { executeXrpSend, prepareXrpSend, XRP } from '#chains/xrp/xrpSend.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import type { Outcome } from '#lib/outcome.ts'
import type { AccountChainKind } from '#portfolio/core/holdingSendTarget.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { ChainSendPanel, type ChainSendProps } from '#send/chain/ChainSendPanel.tsx'
import { useSendPanelsT } from '#send/chain/texts.ts'

import { preparedBy, recipientOn, summaryOf } from './coinAdapter.ts'

interface AccountChain {
  readonly coin: typeof XRP
  /** What stays in the account: the network's minimum, or enough for the fee. */
  readonly reserveRaw: bigint
  readonly fee: 'exact' | 'cap'
  readonly memo?: MemoKind
  readonly prepare: (request: CoinSendRequest, token?: Trc20) => TypedPlan | Promise<TypedPlan>
  readonly execute: (plan: TypedPlan, options: CoinSendOptions) => Promise<Outcome>
}

const ACCOUNT_CHAINS: Readonly<Record<AccountChainKind, AccountChain>> = {
  xrp: {
    coin: XRP,
    reserveRaw: 1_000_000n,
    fee: 'exact',
    memo: 'xrp',
    prepare: prepareXrpSend,
    execute: executeXrpSend,
  },
  // The fee comes on top of the minimum of 1 XLM.
  stellar: {
    coin: XLM,
    reserveRaw: 10_000_100n,
    fee: 'exact',
    memo: 'stellar',
    prepare: prepareStellarSend,
    execute: executeStellarSend,
  },
  tron: {
    coin: TRX,
    reserveRaw: 1_100_000n,
    fee: 'cap',
    prepare: prepareTronSend,
    execute: executeTronSend,
  },
  ton: {
    coin: TON,
    reserveRaw: 50_000_000n,
    fee: 'cap',
    memo: 'ton',
    prepare: prepareTonSend,
    execute: executeTonSend,
  },
}

export function AccountChainSendPanel({
  kind,
  tronToken,
  ...props
}: ChainSendProps & { kind: AccountChainKind; tronToken?: Trc20 | undefined }) {
  const t = useSendPanelsT()
  const { coin, reserveRaw, fee, memo, prepare, execute } = ACCOUNT_CHAINS[kind]
  const { symbol, decimals } = tronToken ?? coin
  const adapter: ChainSendAdapter<TypedPlan> = {
    symbol,
    network: kind,
    token: tronToken?.contract,
    displayDigits: Math.min(decimals, 9),
    amountDecimals: decimals,
    recipient: recipientOn(coin.name, coin.isValid),
    memo,
    memoOf: (plan) => plan.memo,
    maxMode: 'fill',
    reserveRaw: tronToken ? 0n : reserveRaw,
    amountNote: tronToken
      ? t('acct.trxFeeNote')
      : t('acct.reserveNote', { reserve: amountText(reserveRaw, decimals, 2), symbol }),
    prepare: preparedBy(props.account, (request) => prepare(request, tronToken)),
    summary: (plan) => summaryOf(plan, coin.symbol, fee),
    execute: (plan, onProgress) => execute(plan, { onProgress }),
  }
  return <ChainSendPanel adapter={adapter} {...props} />
}
