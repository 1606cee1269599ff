import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import { SteadyBox } from '#app/ui/SteadyBox.tsx'
import { HeldRows } from '#app/ui/trade/HeldRows.tsx'
import { PositionCard } from '#app/ui/trade/PositionCard.tsx'
import { isJustHootToken } from '#core/chains/near/justHootVersion.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { JobDone } from '#lib/runJob.ts'
import { withdrawFromIntents } from '#near/buy/withdrawFromIntents.ts'
import { fmtPips } from '#near/swap/core/pips.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import { type HeldToken, readIntentsHeld } from './readIntentsHeld.ts'
import { useDetailT } from './texts.ts'

export function IntentsHeldList({ account }: { account: WalletAccount }) {
  const t = useDetailT()
  const queries = useQueryClient()
  const {
    data: held = [],
    isError,
    refetch,
  } = useQuery({
    queryKey: ['intents-held', account.nearAddress],
    queryFn: () => readIntentsHeld(account.nearAddress),
    enabled: account.nearAddress !== '',
    staleTime: 60_000,
    retry: false,
  })
  const [showsAll, showAll] = useState(false)
  const [moving, setMoving] = useState<HeldToken>()
  const readAgain = () => void queries.invalidateQueries({ queryKey: ['intents-held'] })
  const action = useAction<JobDone>({
    onDone: () => {
      readAgain()
      refreshMoney(queries)
    },
  })
  if (held.length === 0 && !isError && !action.ending) return null

  const move = (token: HeldToken) => {
    setMoving(token)
    action.run((onProgress) =>
      // An amount that has changed meanwhile would be refused again.
      withdrawFromIntents({ account, keyring, onProgress }, token.tokenId, token.raw).finally(readAgain),
    )
  }
  const noteOf = ({ tokenId, raw, decimals, taxOut, verified }: HeldToken) =>
    [
      decimals === undefined
        ? t('held.units', { n: String(raw) })
        : formatAmount(displayNumber(raw, decimals)),
      ...(taxOut > 0 ? [t('held.taxOut', { pct: fmtPips(taxOut) })] : []),
      ...(verified ? [] : [t('held.unverified'), tokenId]),
    ].join(' · ')
  const shown = held.filter(({ verified }) => verified || showsAll)
  const hidden = held.length - shown.length
  return (
    <Section title={t('held.title')}>
      <div className="z-group">
        {held.length > 0 && <p className="z-note">{t('held.desc')}</p>}
        {isError && (
          <Notice tone="bad" again={() => void refetch()}>
            {t('held.unread')}
          </Notice>
        )}
        {/* The link below stays where it is when a card has gone. */}
        <SteadyBox>
          <HeldRows className="z-group">
            {shown.map((token) => (
              <PositionCard
                key={token.tokenId}
                label={token.symbol}
                head={{
                  name: isJustHootToken(token.tokenId) ? `${token.symbol} 🦉` : token.symbol,
                  note: noteOf(token),
                }}
                actions={
                  <Button intent="ghost" disabled={action.blocked} onClick={() => move(token)}>
                    {t(action.busy && moving?.tokenId === token.tokenId ? 'held.moving' : 'held.move')}
                  </Button>
                }
              />
            ))}
          </HeldRows>
        </SteadyBox>
        {hidden > 0 && (
          <LinkButton onClick={() => showAll(true)}>
            {t(hidden === 1 ? 'held.showOthers.one' : 'held.showOthers.other', { n: hidden })}
          </LinkButton>
        )}
        {action.ending?.is === 'done' && moving && (
          <Notice tone="good">
            {t(moving.taxOut > 0 ? 'held.movedTax' : 'held.moved', {
              symbol: moving.symbol,
              pct: fmtPips(moving.taxOut),
            })}
          </Notice>
        )}
        {action.problem && (
          <Notice tone={action.ending?.is === 'unsure' ? 'wait' : 'bad'}>{action.problem}</Notice>
        )}
      </div>
    </Section>
  )
}
