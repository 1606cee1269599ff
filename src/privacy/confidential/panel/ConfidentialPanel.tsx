import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { forgetOfflineKeys } from '#app/session/offlineKeys.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { More } from '#app/ui/More.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { PENDING_EVENT } from '#chains/payments.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { priceOfHidden, showAtHome } from '#privacy/confidential/shownAtHome.ts'
import { CONFIDENTIAL_TOKENS, type ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'

import { BalanceHome } from './BalanceHome.tsx'
import { MoveForm } from './MoveForm.tsx'
import type { Move } from './moves.ts'
import { OlderBalances } from './OlderBalances.tsx'
import { type MovableOverview, isMovable, readOverview } from './readOverview.ts'
import { SelfTestLine } from './SelfTestLine.tsx'
import { useConfT } from './texts.ts'
import { TurnOn } from './TurnOn.tsx'
import { useMonadAction } from './useMonadAction.ts'

const [FIRST] = CONFIDENTIAL_TOKENS as [ConfidentialToken, ...ConfidentialToken[]]

/** Money whose amount only its owner can read: put in, sent and taken out. */
export function ConfidentialPanel({
  account,
  initialTo,
  initialAmount,
  onClose,
}: PanelProps<'confidential'>) {
  const t = useConfT()
  const title = usePanelName()('confidential')
  const common = useCommonT()
  const address = account.evmAddress
  const owner = { account, keyring }
  const [token, setToken] = useState(FIRST)
  const [move, setMove] = useState<Move | undefined>(initialTo === undefined ? undefined : 'send')
  const [skips, setSkips] = useState<readonly bigint[]>([])
  // An offline key serves one visit.
  useEffect(() => () => forgetOfflineKeys(address), [address])

  // What was read with a key must not outlive it, so nothing is kept after the panel has closed.
  const { data, error, isPlaceholderData, refetch } = useQuery({
    queryKey: ['confidential-balance', address, token.key],
    queryFn: () => readOverview(owner, token),
    // For another coin of the same account the layout stays; only the sums change.
    placeholderData: (last, query) => (query?.queryKey[1] === address ? last : undefined),
    gcTime: 0,
    retry: false,
  })
  const refresh = () => {
    setSkips([])
    return refetch()
  }
  const price = priceOfHidden(account, token)
  useEffect(() => {
    if (data && !isPlaceholderData) showAtHome(account, token, data)
  }, [account, token, data, isPlaceholderData])
  const action = useMonadAction(owner, refresh)
  const close = useBusyClose(onClose, action.busy)
  // Somebody may leave a payment on its way, or make one in another tab.
  const follow = useLatestCallback(() => {
    if (!move && !action.busy) void refetch()
  })
  useEffect(() => {
    addEventListener(PENDING_EVENT, follow)
    return () => removeEventListener(PENDING_EVENT, follow)
  }, [follow])
  const { version, registered, key } = data ?? {}
  const isOpen = registered && key !== 'missing'
  // One coin's balance may be unreadable, and an earlier version may hold either.
  const hasCoins = data ? isOpen || data.hasEarlier : error !== null

  // Once a form is open it stays: one false answer of a node must not close a payment.
  const [opened, setOpened] = useState<MovableOverview>()
  const movable = data && !isPlaceholderData && isMovable(data) ? data : opened
  if (move && movable !== opened) setOpened(movable)

  if (move && movable)
    return (
      <MoveForm
        key={move}
        owner={owner}
        move={move}
        token={token}
        overview={movable}
        price={price}
        skips={skips}
        initialTo={initialTo}
        initialAmount={initialAmount}
        onClose={() => {
          setMove(undefined)
          setOpened(undefined)
          void refresh()
        }}
      />
    )
  return (
    <Panel label={title} onClose={close}>
      <PanelBar title={title} onClose={close} closeDisabled={action.busy} />
      <div className="z-group">
        {!registered && <p className="z-text">{t('conf.intro')}</p>}
        {data === null && <Notice icon="info">{t('conf.notLive')}</Notice>}
        {(data === undefined || isPlaceholderData) && !error && <GhostRows count={3} />}
        {error && (
          <Notice tone="bad">
            {humanizeError(error)}{' '}
            <LinkButton onClick={() => void refresh()}>{common('act.retry')}</LinkButton>
          </Notice>
        )}
        {data && (!registered || key === 'missing') && (
          <TurnOn owner={owner} overview={data} action={action} onChanged={refresh} />
        )}
        {hasCoins && (
          <Segments
            label={t('conf.tokens')}
            choices={CONFIDENTIAL_TOKENS.map((one) => ({ id: one.key, text: one.hidden }))}
            chosen={token.key}
            onChoose={(id) => {
              setSkips([])
              setToken(CONFIDENTIAL_TOKENS.find((one) => one.key === id) ?? token)
            }}
            disabled={action.blocked}
          />
        )}
        {data && isOpen && !isPlaceholderData && (
          <BalanceHome
            owner={owner}
            token={token}
            overview={data}
            action={action}
            skips={skips}
            onSkips={setSkips}
            onMove={(next) => action.blocked || setMove(next)}
          />
        )}
        {data && !isPlaceholderData && (
          <OlderBalances owner={owner} token={token} older={data.older} action={action} onOpened={refresh} />
        )}
        {action.status && action.label !== t('conf.on.cta') && <Notice tone="wait">{action.status}</Notice>}
        {action.problem && <Notice tone="bad">{action.problem}</Notice>}
        {action.ended && (
          <Notice tone="good">
            {action.ended.said}{' '}
            <ReceiptLink hash={action.ended.hash} href={transactionPage('monad', action.ended.hash)} />
          </Notice>
        )}
        {version && (
          <More title={t('conf.how')}>
            <div className="z-stack">
              {version.version > 1 && (
                <p className="z-text">
                  {renderRichText(t(version.version === 3 ? 'conf.v3' : 'conf.v2'), {
                    b: (words) => <b>{words}</b>,
                  })}
                </p>
              )}
              <p className="z-text">{renderRichText(t('conf.public'), { b: (words) => <b>{words}</b> })}</p>
              <SelfTestLine selfTest={version.selfTest} />
            </div>
          </More>
        )}
      </div>
    </Panel>
  )
}
