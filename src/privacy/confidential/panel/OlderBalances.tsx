import { keepOfflineKey } from '#app/session/offlineKeys.ts'
import { Button } from '#app/ui/Button.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { MAX_FOLD } from '#core/privacy/confidential/confidentialProtocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { ConfidentialOwner, UpdateRequest } from '#privacy/confidential/ConfidentialVersion.ts'
import { updateStep } from '#privacy/confidential/account/updateStep.ts'
import type { ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'
import { registrationMatches } from '#privacy/confidential/contracts/registrations.ts'
import { formatHidden } from '#privacy/confidential/formatHidden.ts'
import { QuillaneUnlock } from '#privacy/offlineKeys/QuillaneUnlock.tsx'

import type { OlderBalance } from './readOverview.ts'
import { useConfT } from './texts.ts'
import type { MonadAction } from './useMonadAction.ts'

/** What is left in versions that are no longer used, each with its way out. */
export function OlderBalances({
  owner,
  token,
  older,
  action,
  onOpened,
}: {
  owner: ConfidentialOwner
  token: ConfidentialToken
  older: readonly OlderBalance[]
  action: MonadAction
  /** With its offline key. */
  onOpened: () => Promise<unknown>
}) {
  const t = useConfT()
  const { symbol, hidden, decimals, native } = token
  const asText = (amount: bigint) => formatHidden(amount, decimals)
  const update = (
    { version, wrapper }: OlderBalance,
    request: UpdateRequest,
    told: { doing: string; done: string },
  ) =>
    action.send(
      updateStep(owner.account, token, {
        wrapper,
        prepare: () => version.prepareUpdate(owner, wrapper, request),
      }),
      told,
    )
  return older.map((old) => {
    const { version, fee, afterFee, registration } = old.version
    if (!old.balance) {
      const { evmAddress } = owner.account
      const accept = async (keys: ConfidentialKeys) => {
        if (!registrationMatches((await registration?.(evmAddress)) ?? null, keys)) return false
        keepOfflineKey(evmAddress, keys)
        await onOpened()
        return true
      }
      return (
        <div key={version} className="z-stack">
          <p className="z-text">{t('conf.old.n', { version })}</p>
          <QuillaneUnlock accept={accept} busy={action.busy} />
        </div>
      )
    }
    const { total, reach, pendingCount } = old.balance
    // Where all is behind a payment that doesn't open, the refusal says so.
    const amountOut = reach > 0n ? reach : total
    const collectsFirst = pendingCount > MAX_FOLD
    const takeOut = () => {
      const withdraw = { to: owner.account.evmAddress as Hex, amount: amountOut, asNative: native }
      const amount = asText(afterFee(amountOut))
      update(
        old,
        { withdraw },
        {
          doing: t('conf.busy.unwrapping'),
          done: t('conf.done.unwrappedOld', { amount, symbol, version }),
        },
      )
    }
    const collect = () =>
      update(old, {}, { doing: t('conf.busy.collecting'), done: t('conf.done.collectedOld') })
    return (
      <div key={version} className="z-stack">
        <Rows>
          <Row
            icon="lock"
            name={version === 1 ? t('conf.old.first') : t('conf.old.n', { version })}
            note={version === 1 ? t('conf.old.noteFirst', { fee }) : t('conf.old.noteN', { version, fee })}
            wholeNote
            value={`${asText(total)} ${hidden}`}
          />
        </Rows>
        <Button intent="ghost" disabled={action.blocked} onClick={collectsFirst ? collect : takeOut}>
          {collectsFirst ? t('conf.old.collectFirst') : t('conf.old.unwrapAll', { symbol })}
        </Button>
      </div>
    )
  })
}
