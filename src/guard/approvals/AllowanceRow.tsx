/*
 * Renders one allowance as a row: token and network, spender, how much is exposed, a sentence of
 * explanation and the button that revokes it. The judgement arrives ready in `risk` and the
 * progress in `state`; the row keeps nothing itself and only calls `onRevoke`. Its DOM id is the
 * allowance's key, by which `useRevokes` finds the element to collapse once the revocation is
 * done.
 */
import './approvals.css'

import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { type AllowanceRisk, allowanceKey } from './core/assessAllowances.ts'
import { useApprovalsT } from './texts.ts'
import type { RevokeState } from './useRevokes.ts'

/**
 * Rounds to whole dollars with US grouping: 1234.5 gives "$1,235", and 0.4 gives "$0".
 */
export const wholeUsd = (usd: number) => `$${Math.round(usd).toLocaleString('en-US')}`

export function AllowanceRow({
  risk: { allowance, exposureUsd, level, reason, freeToRevoke },
  state,
  onRevoke,
}: {
  risk: AllowanceRisk
  /**
   * Undefined while no revocation is under way. 'revoking' makes the button busy; 'unsure'
   * disables it and puts a waiting notice in place of the reason.
   */
  state: RevokeState | undefined
  onRevoke: () => void
}) {
  const t = useApprovalsT()
  const { chainId, chainName, token, tokenSymbol: symbol, spenderLabel: spender, unlimited } = allowance
  const name = `${symbol} · ${chainName}`
  // Carries no dollar sign, unlike `wholeUsd`, because it is only a value for the reason's
  // sentence.
  const usd = Math.round(exposureUsd).toLocaleString('en-US')
  return (
    <div
      id={allowanceKey(allowance)}
      className="z-allowance"
      role="group"
      aria-label={`${name} · ${spender}`}
    >
      <div className="z-row-and-key">
        <Row
          mark={<TokenMark chainId={chainId} address={token} symbol={symbol} />}
          name={
            <>
              {name} {level === 'high' && <Tag tone="bad">{t('approvals.high')}</Tag>}
              {freeToRevoke && <Tag>{t('approvals.unused')}</Tag>}
            </>
          }
          note={
            <>
              {spender} ·{' '}
              {unlimited ? (
                <span data-tone="medium">{t('approvals.unlimited')}</span>
              ) : (
                t('approvals.limited')
              )}
              {exposureUsd > 0 && (
                <>
                  {' · '}
                  <span data-tone={level}>{t('approvals.exposed', { amount: wholeUsd(exposureUsd) })}</span>
                </>
              )}
            </>
          }
          wholeNote
        />
        <Button intent="plain" busy={state === 'revoking'} disabled={state === 'unsure'} onClick={onRevoke}>
          {t(state ? 'approvals.revoking' : 'shared.revoke')}
        </Button>
      </div>
      <div className="z-row-foot">
        {state === 'unsure' ? (
          <Notice tone="wait">{t('approvals.unsure')}</Notice>
        ) : (
          <p className="z-note">{t(reason, { spender, symbol, usd })}</p>
        )}
      </div>
    </div>
  )
}
