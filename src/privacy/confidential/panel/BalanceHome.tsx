import { joinSentences } from '#app/i18n/joinSentences.ts'
import { ActionStrip } from '#app/ui/ActionStrip.tsx'
import { Button } from '#app/ui/Button.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Total } from '#app/ui/Total.tsx'
import { MAX_FOLD } from '#core/privacy/confidential/confidentialProtocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { updateStep } from '#privacy/confidential/account/updateStep.ts'
import type { ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'
import { formatHidden } from '#privacy/confidential/formatHidden.ts'

import type { Move } from './moves.ts'
import type { Overview } from './readOverview.ts'
import { useConfT } from './texts.ts'
import { UnreadablePayments } from './UnreadablePayments.tsx'
import type { MonadAction } from './useMonadAction.ts'

export function BalanceHome({
  owner,
  token,
  overview,
  action,
  skips,
  onSkips,
  onMove,
}: {
  owner: ConfidentialOwner
  token: ConfidentialToken
  overview: Overview
  action: MonadAction
  /** Payments that the person agreed to lose. */
  skips: readonly bigint[]
  onSkips: (skips: readonly bigint[]) => void
  onMove: (move: Move) => void
}) {
  const t = useConfT()
  const { version, wrapper, balance, publicBalance, key } = overview
  const { symbol, hidden, decimals, native } = token
  const asText = (amount: bigint) => formatHidden(amount, decimals)

  const unreadable = balance?.unreadable ?? []
  const fold = (at: Hex, doing: string, done: string) => {
    let skipped = 0
    const prepare = async () => {
      const update = await version.prepareUpdate(owner, at, {}, skips)
      skipped = update.skipped
      return update
    }
    const told = () => {
      if (skipped === 0) return done
      return joinSentences(
        done,
        skipped === 1 ? t('conf.skipped.one') : t('conf.skipped.other', { n: skipped }),
      )
    }
    action.send(updateStep(token, { wrapper: at, prepare }), { doing, done: told })
  }

  return (
    <>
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
                { doing: t('conf.busy.creating'), done: t('conf.done.created', { hidden }) },
              )
            }
          >
            {action.status ?? t('conf.wrapper.create', { hidden })}
          </BigButton>
        </>
      )}
      {wrapper && (
        <div className="z-stack">
          <Total>{balance ? `${asText(balance.total)} ${hidden}` : '—'}</Total>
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
          disabled={action.blocked}
          onClick={() => fold(wrapper, t('conf.busy.collecting'), t('conf.done.collected'))}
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
          onSkipNow={() => fold(wrapper, t('conf.busy.skipping'), t('conf.done.skipped'))}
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
      </Rows>
    </>
  )
}

function incomingText(t: ReturnType<typeof useConfT>, amount: string, count: number): string {
  return count === 1
    ? t('conf.bal.incoming.one', { amount })
    : t('conf.bal.incoming.other', { amount, count })
}
