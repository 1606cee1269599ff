/*
 * Draws one block for each earlier confidential version it is given. A block without a balance
 * asks for the offline key first, keeps it once it matches the registration and then tells the
 * caller through onOpened. A block with a balance shows the total and one button, which either
 * collects queued payments or withdraws. These two and the skipping of unreadable payments all go
 * through update, which hands a step to the shared action, so its blocked state disables them
 * together.
 */
import { useState } from 'react'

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
import { UnreadablePayments } from './UnreadablePayments.tsx'
import type { MonadAction } from './useMonadAction.ts'

interface OlderProps {
  owner: ConfidentialOwner
  token: ConfidentialToken
  action: MonadAction
  /** With its offline key. */
  onOpened: () => Promise<unknown>
}

/**
 * Version and wrapper together form the key, so the tick in one block stays with that block when
 * the list is read again.
 */
export const OlderBalances = ({ older, ...props }: OlderProps & { older: readonly OlderBalance[] }) =>
  older.map((old) => <OlderVersion key={`${old.version.version} ${old.wrapper}`} old={old} {...props} />)

function OlderVersion({ old, owner, token, action, onOpened }: OlderProps & { old: OlderBalance }) {
  const t = useConfT()
  // Indexes of the unreadable payments to pass over, empty until the person ticks the box. Every
  // update from this block carries them, a withdrawal or a collection as well.
  const [skips, setSkips] = useState<readonly bigint[]>([])
  const { symbol, hidden, decimals, native } = token
  const asText = (amount: bigint) => formatHidden(amount, decimals)
  const { version, fee, afterFee, registration, prepareUpdate } = old.version
  // The hooks stand above this early return, so their order stays the same when the balance
  // appears after unlocking.
  if (!old.balance) {
    const { evmAddress } = owner.account
    const accept = async (keys: ConfidentialKeys) => {
      // A key that doesn't match returns false before anything is kept, so a wrong entry leaves
      // the offline key held for this address as it was.
      if (!registrationMatches((await registration?.(evmAddress)) ?? null, keys)) return false
      keepOfflineKey(evmAddress, keys)
      await onOpened()
      return true
    }
    return (
      <div className="z-stack">
        <p className="z-text">{t('conf.old.n', { version })}</p>
        <QuillaneUnlock accept={accept} busy={action.busy} />
      </div>
    )
  }
  const update = (request: UpdateRequest, told: { doing: string; done: string }) => {
    const { wrapper } = old
    // Closes over the skips of this render: a tick changed later doesn't alter a request that was
    // already handed over.
    const prepare = () => prepareUpdate(owner, wrapper, request, skips)
    action.send(updateStep(token, { wrapper, prepare }), told)
  }
  const { total, reach, pendingCount, unreadable } = old.balance
  // With total 100 and reach 60, 60 is withdrawn while nothing is skipped and 100 once the box is
  // ticked. With reach 0 and no tick it asks for all 100 instead of a withdrawal of nothing.
  const amountOut = skips.length > 0 || reach === 0n ? total : reach
  // Exactly MAX_FOLD pending entries still go straight to the withdrawal; one more turns the
  // button into a collecting one until the count has dropped.
  const collectsFirst = pendingCount > MAX_FOLD
  const takeOut = () => {
    const withdraw = { to: owner.account.evmAddress as Hex, amount: amountOut, asNative: native }
    // The message names what is left after this version's fee, while the request carries the
    // amount before it.
    const amount = asText(afterFee(amountOut))
    update(
      { withdraw },
      { doing: t('conf.busy.unwrapping'), done: t('conf.done.unwrappedOld', { amount, symbol, version }) },
    )
  }
  // An empty request neither sends nor withdraws. The skip button below uses the same one, and
  // only the skips and the messages differ.
  const collect = () => update({}, { doing: t('conf.busy.collecting'), done: t('conf.done.collectedOld') })
  return (
    <div className="z-stack">
      <Rows>
        <Row
          icon="lock"
          name={version === 1 ? t('conf.old.first') : t('conf.old.n', { version })}
          note={version === 1 ? t('conf.old.noteFirst', { fee }) : t('conf.old.noteN', { version, fee })}
          wholeNote
          value={`${asText(total)} ${hidden}`}
        />
      </Rows>
      {reach < total && (
        <UnreadablePayments
          unreadable={unreadable}
          skipping={skips.length > 0}
          disabled={action.blocked}
          onSkipping={(on) => setSkips(on ? unreadable.map(({ index }) => index) : [])}
          onSkipNow={() => update({}, { doing: t('conf.busy.skipping'), done: t('conf.done.skipped') })}
        />
      )}
      <Button intent="ghost" disabled={action.blocked} onClick={collectsFirst ? collect : takeOut}>
        {collectsFirst ? t('conf.old.collectFirst') : t('conf.old.unwrapAll', { symbol })}
      </Button>
    </div>
  )
}
