import { ActionStrip } from '#app/ui/ActionStrip.tsx'
import { Button } from '#app/ui/Button.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { Total } from '#app/ui/Total.tsx'
import { MAX_FOLD } from '#core/privacy/confidential/confidentialProtocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import type { ConfidentialOwner, ConfidentialVersion } from '#privacy/confidential/ConfidentialVersion.ts'
import { updateStep } from '#privacy/confidential/account/updateStep.ts'
import { CONFIDENTIAL_TOKENS, type ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'
import { formatHidden } from '#privacy/confidential/formatHidden.ts'

import type { Move } from './moves.ts'
import type { OlderBalance, Overview } from './readOverview.ts'
import { useConfT } from './texts.ts'
import { UnreadablePayments } from './UnreadablePayments.tsx'
import { useMonadAction } from './useMonadAction.ts'

/** What is in the balance, what waits to get in, and the three things to do with it. */
export function BalanceHome({
  owner,
  token,
  overview,
  refreshing,
  skips,
  onSkips,
  onToken,
  onMove,
  onChanged,
}: {
  owner: ConfidentialOwner
  token: ConfidentialToken
  overview: Overview
  refreshing: boolean
  /** Payments that the person agreed to lose. */
  skips: readonly bigint[]
  onSkips: (skips: readonly bigint[]) => void
  onToken: (token: ConfidentialToken) => void
  onMove: (move: Move) => void
  onChanged: () => Promise<unknown>
}) {
  const t = useConfT()
  const action = useMonadAction(owner, onChanged)
  const { version, wrapper, balance, publicBalance, older, key } = overview
  const { symbol, hidden, decimals, native } = token
  const asText = (amount: bigint) => formatHidden(amount, decimals)

  const unreadable = balance?.unreadable ?? []
  const isBlocked = unreadable.length > 0 && skips.length === 0
  const fold = (from: ConfidentialVersion, at: Hex, said: string) =>
    action.send(
      updateStep(owner.account, token, {
        wrapper: at,
        prepare: () => from.prepareUpdate(owner, at, {}, skips),
      }),
      () => said,
    )
  const takeBack = ({ version: from, wrapper: at, balance: left }: OlderBalance) => {
    const withdraw = { to: owner.account.evmAddress as Hex, amount: left.total, asNative: native }
    const amount = asText(from.afterFee(left.total))
    action.send(
      updateStep(owner.account, token, {
        wrapper: at,
        prepare: () => from.prepareUpdate(owner, at, { withdraw }),
      }),
      () => t('conf.done.unwrappedOld', { amount, symbol, version: from.version }),
    )
  }
  const skippedText =
    skips.length === 0
      ? ''
      : ` ${skips.length === 1 ? t('conf.skipped.one') : t('conf.skipped.other', { n: skips.length })}`

  return (
    <>
      <Segments
        label={t('conf.tokens')}
        choices={CONFIDENTIAL_TOKENS.map((one) => ({ id: one.key, text: one.hidden }))}
        chosen={token.key}
        onChoose={(id) => {
          const chosen = CONFIDENTIAL_TOKENS.find((one) => one.key === id)
          if (chosen) onToken(chosen)
        }}
        disabled={action.blocked}
      />
      {!wrapper && (
        <>
          <p className="z-text">{t('conf.wrapper.none', { symbol })}</p>
          <BigButton
            busy={action.busy}
            disabled={action.blocked && !action.busy}
            onClick={() =>
              action.send(
                {
                  label: t('conf.wrapper.create', { hidden }),
                  call: () => Promise.resolve(version.createWrapperCall(token.token)),
                },
                () => t('conf.done.created', { hidden }),
              )
            }
          >
            {action.status ?? t('conf.wrapper.create', { hidden })}
          </BigButton>
        </>
      )}
      {wrapper && (
        <div className="z-stack">
          <Total stale={refreshing}>{balance ? `${asText(balance.total)} ${hidden}` : '—'}</Total>
          <p className="z-note">{t(key === 'offline' ? 'conf.bal.labelQuillane' : 'conf.bal.label')}</p>
        </div>
      )}
      {wrapper && balance && balance.incoming > 0n && (
        <Notice tone="wait">
          {incomingText(t, asText(balance.incoming), balance.pendingCount - unreadable.length)}
        </Notice>
      )}
      {wrapper && balance && balance.pendingCount > MAX_FOLD && (
        <Button
          intent="ghost"
          disabled={action.blocked || isBlocked}
          onClick={() => fold(version, wrapper, t('conf.done.collected') + skippedText)}
        >
          {t('conf.bal.collect')}
        </Button>
      )}
      {wrapper && balance && unreadable.length > 0 && (
        <UnreadablePayments
          unreadable={unreadable}
          skipping={skips.length > 0}
          disabled={action.blocked}
          onSkipping={(on) => onSkips(on ? unreadable.map(({ index }) => index) : [])}
          onSkipNow={() => fold(version, wrapper, t('conf.done.skipped') + skippedText)}
        />
      )}
      {wrapper && balance && (
        <ActionStrip
          label={t('conf.verbs')}
          keys={[
            { id: 'wrap', icon: 'eyeOff', text: t('conf.tab.wrap'), onClick: () => onMove('wrap') },
            { id: 'send', icon: 'send', text: t('conf.tab.send'), onClick: () => onMove('send') },
            { id: 'unwrap', icon: 'eye', text: t('conf.tab.unwrap'), onClick: () => onMove('unwrap') },
          ]}
        />
      )}
      <Rows>
        <Row
          mark={<TokenMark chainId="monad" address={native ? 'native' : token.token} symbol={symbol} />}
          name={t('conf.bal.public', { symbol })}
          value={publicBalance === undefined ? '—' : asText(publicBalance)}
        />
        {older.map((old) => (
          <Row
            key={old.version.version}
            icon="lock"
            name={
              old.version.version === 1
                ? t('conf.old.first')
                : t('conf.old.n', { version: old.version.version })
            }
            note={
              old.version.version === 1
                ? t('conf.old.noteFirst', { fee: old.version.fee })
                : t('conf.old.noteN', { version: old.version.version, fee: old.version.fee })
            }
            wholeNote
            value={`${asText(old.balance.total)} ${hidden}`}
          />
        ))}
      </Rows>
      {older.map((old) => (
        <Button
          key={old.version.version}
          intent="ghost"
          disabled={action.blocked}
          onClick={() =>
            old.balance.pendingCount > MAX_FOLD
              ? fold(old.version, old.wrapper, t('conf.done.collectedOld'))
              : takeBack(old)
          }
        >
          {old.balance.pendingCount > MAX_FOLD
            ? t('conf.old.collectFirst')
            : t('conf.old.unwrapAll', { symbol })}
        </Button>
      ))}
      {wrapper && action.status && <Notice tone="wait">{action.status}</Notice>}
      {action.problem && <Notice tone="bad">{action.problem}</Notice>}
    </>
  )
}

function incomingText(t: ReturnType<typeof useConfT>, amount: string, count: number): string {
  return count === 1
    ? t('conf.bal.incoming.one', { amount })
    : t('conf.bal.incoming.other', { amount, count })
}
