import { useState } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { toast } from '#app/ui/toast.ts'
import { EDITIONS_ADDRESS } from '#config/deployment/social.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { closeEdition } from '#social/editions/changeEditions.ts'
import { editionState, exactMon, formatEditionPrice } from '#social/editions/editionTerms.ts'
import type { Edition } from '#social/editions/readEditions.ts'
import { Points } from '#social/screens/sales/Points.tsx'
import { useSection } from '#social/screens/useSection.ts'

import { useEditionT } from './texts.ts'

export function ManageEditionSheet({
  id,
  edition,
  onClose,
}: {
  id: Hex
  edition: Edition
  onClose: () => void
}) {
  const t = useEditionT()
  const { writer } = useSection()
  const [isSure, setSure] = useState(false)
  const action = useAction({
    onDone: () => {
      toast(t('ed.closed'))
      onClose()
    },
  })
  const { busy, blocked, problem } = action
  const close = useBusyClose(onClose, busy)
  const { minted, supply, price, royaltyBps } = edition
  const isOpen = editionState(edition) === 'open'
  const counts = { minted: minted.toLocaleString('en-US'), supply: supply.toLocaleString('en-US') }
  return (
    <BottomSheet title={t('ed.manage.title')} onClose={close}>
      <Points
        points={[
          t('ed.manage.status', { ...counts, price: formatEditionPrice(price) }),
          t('ed.manage.earned', { amount: exactMon(price * BigInt(minted)) }),
          t('ed.manage.royalty', { pct: royaltyBps / 100 }),
          <span key="id" className="z-mono">
            {t('ed.manage.tokenId', { id })}
          </span>,
          <span key="contract" className="z-mono">
            {t('ed.manage.contract', { address: EDITIONS_ADDRESS })}
          </span>,
        ]}
      />
      {problem && <Notice tone={blocked ? 'wait' : 'bad'}>{problem}</Notice>}
      {isSure ? (
        <>
          <div>
            <p>
              <b>{t('ed.manage.sureTitle')}</b>
            </p>
            <p className="z-note">{t('ed.manage.sureBody', { n: counts.minted })}</p>
          </div>
          <ConfirmButton
            about={[]}
            variant="bad"
            busy={busy}
            disabled={blocked && !busy}
            onClick={() => action.run((onProgress) => closeEdition(writer, id, { onProgress }))}
          >
            {t(busy ? 'ed.manage.closing' : 'ed.manage.closeForGood')}
          </ConfirmButton>
          <BigButton variant="plain" disabled={busy} onClick={() => setSure(false)}>
            {t('ed.manage.keepOpen')}
          </BigButton>
        </>
      ) : (
        <>
          {isOpen && (
            <BigButton variant="ghost" onClick={() => setSure(true)}>
              {t('ed.manage.closeEarly')}
            </BigButton>
          )}
          <BigButton variant={isOpen ? 'plain' : 'ghost'} onClick={close}>
            {t('ed.manage.done')}
          </BigButton>
        </>
      )}
    </BottomSheet>
  )
}
