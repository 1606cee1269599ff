/*
 * Shows what an account holds in the pool on one network and opens the sheets that move it.
 * Tokens, access, registration and balances come from one hook, and what is rendered follows from
 * how far each has loaded. Without access the set-up part stands in place of the total and the
 * actions; once its refetch reports access, they swap. Closing a sheet asks for balances and
 * registration again, since a move may have changed both.
 */
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { ActionStrip } from '#app/ui/ActionStrip.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Total } from '#app/ui/Total.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { useRun } from '#app/ui/useRun.ts'
import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatCoinAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { DizedoruToken, PrivateBalances } from '#privacy/pool/service/poolReads.ts'
import { hasSetupFlag, setUpDizedoru } from '#privacy/pool/service/setUpDizedoru.ts'

import { DepositSheet } from './DepositSheet.tsx'
import { PoolMark } from './PoolMark.tsx'
import type { PoolSheetProps } from './poolSheet.ts'
import { SendSheet } from './SendSheet.tsx'
import { SwapSheet } from './SwapSheet.tsx'
import { useDzT } from './texts.ts'
import { usePoolAccount } from './usePoolAccount.ts'
import { WithdrawSheet } from './WithdrawSheet.tsx'

/**
 * The keys double as the verbs, so an action in VERBS without a sheet here fails to type-check
 * where it is opened.
 */
const SHEETS = { deposit: DepositSheet, send: SendSheet, withdraw: WithdrawSheet, swap: SwapSheet } as const
/**
 * The order here is the order of the buttons in the strip.
 */
const VERBS = [
  { id: 'deposit', icon: 'download' },
  { id: 'send', icon: 'send' },
  { id: 'withdraw', icon: 'upload' },
  { id: 'swap', icon: 'trade' },
] as const
type Verb = keyof typeof SHEETS

export function PoolHome({ network, account }: { network: DizedoruNetwork; account: WalletAccount }) {
  const t = useDzT()
  const common = useCommonT()
  const client = useQueryClient()
  /** The tokens stay as they were: a later answer of the service must not change a payment, or close its sheet. */
  const [open, setOpen] = useState<{ verb: Verb; tokens: PoolSheetProps['tokens'] }>()
  const address = account.evmAddress
  const owner = { account, keyring }
  const { label } = network
  const { tokens, access, registered, balances } = usePoolAccount(network, address)
  // Splitting off the first token lets [first, ...others] be typed as a list with at least one
  // entry, which a plain array would not prove.
  const [first, ...others] = tokens.data ?? []
  // An open sheet keeps this notice away: if a later answer lists no tokens, returning here would
  // unmount the sheet in the middle of a payment.
  if (tokens.data && !first && !open) return <Notice icon="info">{t('dz.none', { network: label })}</Notice>
  // Access that is still loading or failed to load is undefined and counts as none, so the actions
  // appear on a definite yes alone.
  const hasAccess = access.data === true

  const Sheet = open && SHEETS[open.verb]
  const close = () => {
    setOpen(undefined)
    // Neither refresh is awaited, so the sheet closes at once and the figures follow. The
    // invalidation works by key, so this key has to stay equal to the one the registration is
    // cached under.
    void balances.refetch()
    void client.invalidateQueries({ queryKey: ['dizedoru-registered', network.id, address] })
  }
  return (
    <>
      <div className="z-stack">
        {hasAccess && (
          <Total>{balances.data && tokens.data ? formatUsd(worthOf(tokens.data, balances.data)) : '—'}</Total>
        )}
        <p className="z-note">{t('dz.privateOn', { network: label })}</p>
      </div>
      {!hasAccess && !tokens.isPending && <SetUp network={network} account={account} access={access} />}
      {tokens.isPending && (
        <>
          <p className="z-note">{t('dz.reading', { network: label })}</p>
          <GhostRows count={3} />
        </>
      )}
      {tokens.error && (
        <Notice tone="bad">
          {humanizeError(tokens.error, t('dz.err.unreachable'))}{' '}
          <LinkButton onClick={() => void tokens.refetch()}>{common('act.retry')}</LinkButton>
        </Notice>
      )}
      {balances.error && <Notice tone="bad">{humanizeError(balances.error, t('dz.err.balance'))}</Notice>}
      {hasAccess && first && (
        <ActionStrip
          label={t('dz.verbs')}
          keys={VERBS.map(({ id, icon }) => ({
            id,
            icon,
            text: t(`dz.tab.${id}`),
            onClick: () => setOpen({ verb: id, tokens: [first, ...others] }),
          }))}
        />
      )}
      {first && (
        <Rows>
          {[first, ...others].map((token) => {
            // Undefined means that the balance is not known, which differs from 0n. An unknown one
            // shows '…' while it can still arrive, and '—' without access or after an error; a
            // known zero is shown as an amount.
            const raw = balances.data?.get(token.address.toLowerCase())
            const held = raw === undefined ? undefined : displayNumber(raw, token.decimals)
            return (
              <Row
                key={token.address}
                mark={<PoolMark network={network} token={token} />}
                name={token.symbol}
                value={held !== undefined ? formatCoinAmount(held) : hasAccess && !balances.error ? '…' : '—'}
                under={held && token.usd !== undefined ? formatUsd(held * token.usd) : undefined}
              />
            )
          })}
        </Rows>
      )}
      {hasAccess && registered.data === false && (
        <Notice icon="info">{t('dz.notRegistered', { network: label })}</Notice>
      )}
      {Sheet && (
        <Sheet
          network={network}
          owner={owner}
          tokens={open.tokens}
          balances={balances.data}
          registered={registered.data}
          onClose={close}
        />
      )}
    </>
  )
}

/**
 * Adds up the dollar value of all tokens. 2,500,000 raw units with 6 decimals at a price of 2 add
 * 5; a token without a price or a balance adds 0, so the total can be lower than what is really
 * held.
 */
function worthOf(tokens: readonly DizedoruToken[], balances: PrivateBalances): number {
  return tokens.reduce((sum, { address, decimals, usd = 0 }) => {
    const raw = balances.get(address.toLowerCase()) ?? 0n
    return sum + displayNumber(raw, decimals) * usd
  }, 0)
}

function SetUp({
  network,
  account,
  access,
}: {
  network: DizedoruNetwork
  account: WalletAccount
  access: ReturnType<typeof usePoolAccount>['access']
}) {
  const t = useDzT()
  const [problem, setProblem] = useState<string>()
  const { busy, run } = useRun<unknown>({
    onStart: () => setProblem(undefined),
    onError: (error) => setProblem(humanizeError(error, t('dz.err.setup'))),
  })
  // Serves both the button and the effect below, so an automatic set-up shows the same busy state
  // and the same errors as a pressed one.
  const setUp = useLatestCallback(
    () =>
      void run(async () => {
        await setUpDizedoru(network, { account, keyring })
        // Returning the refetch makes it part of the run, so its end is waited for too. Its answer
        // is what turns access to true and takes this component off the screen.
        return access.refetch()
      }),
  )
  // The service says no, yet a flag says that this account was set up on this network before. The
  // comparison with false matters: while access is still loading it is undefined, and nothing may
  // start then.
  const isForgotten = access.data === false && hasSetupFlag(network, account.evmAddress)
  // Repeats the set-up without a press when the service no longer knows the account. After a
  // failure isForgotten stays true, so the effect does not fire again by itself; the error shows
  // and the button is there for another try.
  useEffect(() => {
    if (isForgotten) setUp()
  }, [isForgotten, setUp])
  return (
    <>
      <p className="z-text">{renderRichText(t('dz.viewOnly'), { b: (words) => <b>{words}</b> })}</p>
      <BigButton busy={busy} disabled={access.isPending} onClick={setUp}>
        {busy ? t('dz.settingUp') : t('dz.setUpOn', { network: network.label })}
      </BigButton>
      {problem && <Notice tone="bad">{problem}</Notice>}
    </>
  )
}
