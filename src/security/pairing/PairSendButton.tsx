import { useState } from 'react'

import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { mail } from '#config/deployment/mail.ts'

import { usePairT } from './texts.ts'

const PairSendSheet = lazyScreen(() => import('./PairSendSheet.tsx').then((file) => file.PairSendSheet))

/** In the settings of the device that has the wallet. */
export function PairSendButton() {
  const t = usePairT()
  const [open, setOpen] = useState(false)
  const way = mail.contract
    ? ({ note: t('pair.send.sub'), go: true, onClick: () => setOpen(true) } as const)
    : { note: t('pair.unavailable'), wholeNote: true }
  return (
    <>
      <Rows>
        <Row icon="device" name={t('pair.send.title')} {...way} />
      </Rows>
      {open && <PairSendSheet onClose={() => setOpen(false)} />}
    </>
  )
}
