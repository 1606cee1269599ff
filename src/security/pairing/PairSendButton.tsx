import { useState } from 'react'

import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { mail } from '#config/deployment/mail.ts'

import { usePairT } from './texts.ts'

const PairSendSheet = lazyScreen(() => import('./PairSendSheet.tsx').then((file) => file.PairSendSheet))

export function PairSendButton() {
  const t = usePairT()
  const [open, setOpen] = useState(false)
  if (!mail.contract) return null
  return (
    <>
      <Rows>
        <Row
          icon="device"
          name={t('pair.send.title')}
          note={t('pair.send.sub')}
          go
          onClick={() => setOpen(true)}
        />
      </Rows>
      {open && <PairSendSheet onClose={() => setOpen(false)} />}
    </>
  )
}
