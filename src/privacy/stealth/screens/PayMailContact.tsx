import { useCallback } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { Slots } from '#app/navigation/useSlot.ts'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { TryAgain } from '#messaging/screens/TryAgain.tsx'
import { useMailRead } from '#messaging/screens/useMailRead.ts'
import { resolveMailAddress } from '#privacy/stealth/resolveStealth.ts'
import { shownName } from '#send/rules/judgeName.ts'

import { StealthSendPanel } from './StealthSendPanel.tsx'
import { useStealthT } from './texts.ts'

/** Pays whom one writes to at an address that only they can open, over the conversation. */
export const PayMailContact: Slots['PayMailContact'] = ({
  account,
  mailAddress,
  name: taken,
  otherwise,
  onClose,
}) => {
  const t = useStealthT()
  const name = shownName({ name: taken, owner: mailAddress })
  const read = useCallback(
    async () => ({ found: await resolveMailAddress(mailAddress, taken) }),
    [mailAddress, taken],
  )
  const { value, error, again } = useMailRead(read)
  if (value?.found)
    return <StealthSendPanel asSheet account={account} recipient={value.found} onClose={onClose} />
  return (
    <BottomSheet title={t('st.send.title', { name })} onClose={onClose}>
      {value ? (
        <>
          <p className="z-text">{t('st.notSetUp', { name })}</p>
          {otherwise}
        </>
      ) : error ? (
        <TryAgain text={humanizeError(error, t('st.resolveFailed'))} onClick={again} />
      ) : (
        <>
          <p className="z-note" role="status">
            {t('st.lookingUp', { name })}
          </p>
          <GhostRows count={1} />
        </>
      )}
    </BottomSheet>
  )
}
