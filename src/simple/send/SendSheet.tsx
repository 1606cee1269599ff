import { useMemo } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { chainLabel } from '#chains/chainLabel.ts'
import { PAYLINK_ESCROW } from '#config/deployment/payLinks.ts'
import { SendFlow } from '#send/steps/SendFlow.tsx'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { sumGroupUsd } from '#portfolio/core/groupPortfolio.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { canSendHolding } from '#portfolio/core/holdingSendTarget.ts'
import { tokenPlace } from '#portfolio/core/holdingKey.ts'
import { isMoney } from '#portfolio/core/holdingPicture.ts'
import { HiddenBalanceRows } from '#portfolio/private/HiddenBalanceRows.tsx'
import { useHiddenBalances } from '#portfolio/private/hiddenBalances.ts'
import { useNothing } from '#portfolio/token/useNothing.ts'
import { useHomeFacts } from '#portfolio/useHomeFacts.ts'
import { MoneyRow } from '#simple/home/MoneyRow.tsx'
import { useSilentTitle } from '#simple/home/useSilentTitle.ts'
import type { SheetProps } from '#simple/sheets/sheet.ts'
import { useSimpleT } from '#simple/texts.ts'

import { recipientOf } from './recipientOf.ts'

export function SendSheet({
  bridge,
  groups,
  openSheet,
  close,
  who,
  label,
  amount,
}: SheetProps & { who?: string; label?: string; amount?: string }) {
  const t = useSimpleT()
  const cash = useMemo(() => groups.cash.flatMap(({ rows }) => rows), [groups])
  const { portfolio, external, homeChainId } = bridge
  const { holds, isUnsearched, isComing, silent } = useHomeFacts(bridge.account)
  // What was last known somewhere can't be sent before it is read again.
  const lastKnown = [...external.publicRows, ...external.privateRows].filter(
    (row) => row.stale && isMoney(row),
  )
  const unanswered = holds === 'no' ? [] : [...new Set([...lastKnown.map(networkOf), ...silent])]
  const silentTitle = useSilentTitle(unanswered)
  const none = useNothing(t('send.none.title'), t('send.none.body'), isUnsearched)
  const isHome = ({ chainId }: { chainId: string }) => chainId === homeChainId
  const isHomeAsked = portfolio?.pendingChains?.includes(homeChainId) && !portfolio.rows.some(isHome)
  const isAsked = isHomeAsked || (holds === 'unknown' && isComing)
  const hasNoRows = !isAsked && portfolio?.rows.every(({ raw }) => raw === 0n)
  const others = [...groups.cash, ...groups.crypto].flatMap((line) =>
    line.holding && canSendHolding(line.holding) ? { line, holding: line.holding } : [],
  )
  const hiddenBalances = useHiddenBalances(bridge.account.id) ?? []
  const bar = (title: string) => <PanelBar title={title} onClose={() => close()} />
  const hasOthers = others.length + hiddenBalances.length > 0
  const nothing = hasNoRows && !hasOthers
  // The three steps pay from the EVM networks and Solana, and find the coin for anybody who is named.
  if (hasNoRows && hasOthers && who === undefined) {
    return (
      <>
        {bar(t('verb.send'))}
        <Rows>
          {others.map(({ line, holding }) => (
            <MoneyRow
              key={line.id}
              line={line}
              name={line.name}
              note={line.symbol}
              hidden={false}
              onClick={() => close(() => bridge.open('holdingsend', { holding }))}
            />
          ))}
          <HiddenBalanceRows
            balances={hiddenBalances}
            onOpen={() => close(() => bridge.open('confidential', {}))}
          />
        </Rows>
      </>
    )
  }
  if (nothing && unanswered.length > 0) {
    return (
      <>
        {bar(silentTitle)}
        <p className="z-text">{t('silent.body')}</p>
      </>
    )
  }
  if (nothing) {
    return (
      <>
        {bar(none.title)}
        <p className="z-text">{none.text}</p>
        <BigButton onClick={() => close(() => openSheet({ k: 'add' }))}>{t('empty.cta')}</BigButton>
      </>
    )
  }
  return (
    <>
      <PanelBar onClose={() => close()} />
      <SendFlow
        account={bridge.account}
        cash={cash}
        portfolio={portfolio}
        cashUsd={sumGroupUsd(groups.cash.filter(({ holding }) => !holding))}
        homeChainId={homeChainId}
        initialWho={who}
        initialLabel={label}
        initialAmount={amount}
        hiddenFunds={bridge.has('confidential') ? (to) => hiddenFunds(bridge.account, to) : undefined}
        onReview={({ to, amount: sum, row, privately, hidden }) =>
          close(() => {
            if (hidden) return bridge.open('confidential', { initialTo: to, initialAmount: sum })
            return privately
              ? bridge.open('stealthsend', {
                  recipient: privately.recipient,
                  // The sum is in dollars: only a dollar coin can take it over.
                  ...(row && { initialAmount: sum, initialToken: row.token.address }),
                })
              : row
                ? bridge.open('send', { initial: row, initialTo: to, initialAmount: sum })
                : bridge.propose({ tool: 'send', to })
          })
        }
        resolveHandle={(name) => recipientOf(name, bridge.has('stealthsend'))}
        onOther={(to) => close(() => bridge.open('send', { initialTo: to }))}
        onHolding={(holding, to, initialAmount) =>
          close(() => bridge.open('holdingsend', { holding, initialTo: to, initialAmount }))
        }
        onPayLink={(payload) => close(() => bridge.open('pay', { payload }))}
        onWithdraw={bridge.has('cashout') ? () => close(() => bridge.open('cashout')) : undefined}
        onMakeLink={
          PAYLINK_ESCROW
            ? (sum) => {
                haptic()
                close(() => bridge.open('pay', { mode: 'link', amount: sum }))
              }
            : undefined
        }
      />
    </>
  )
}

function networkOf(holding: ExternalHolding): string {
  const token = tokenPlace(holding)
  return token ? chainLabel(token.network) : holding.name
}

async function hiddenFunds(account: WalletAccount, to: string): Promise<number> {
  const funds = await import('#privacy/confidential/hiddenFunds.ts')
  return account.evmAddress ? funds.hiddenFunds({ account, keyring }, to as Hex) : 0
}
