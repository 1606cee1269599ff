import { useState } from 'react'

import { AmountField } from '#app/ui/AmountField.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { plainAmountText } from '#lib/amounts/displayNumber.ts'
import { MEMO_LENGTH } from '#send/pay/core/payLink.ts'
import type { SheetProps } from '#simple/sheets/sheet.ts'

import { useRequestT } from './texts.ts'

/** How much and what for. The pay screen makes the link. */
export function RequestSheet({ bridge, close }: SheetProps) {
  const t = useRequestT()
  const [typed, setTyped] = useState('')
  const [memo, setMemo] = useState('')
  const make = () => {
    const dollars = Number(typed)
    const amount = dollars > 0 ? plainAmountText(dollars, 6) : undefined
    haptic('tick')
    close(() => bridge.open('pay', { mode: 'request', amount, memo: memo || undefined }))
  }
  const receivePrivately = () => {
    haptic()
    close(() => bridge.open('privatereceive'))
  }
  return (
    <>
      <PanelBar title={t('request.title')} onClose={() => close()} />
      <p className="z-text">{t('request.intro')}</p>
      <AmountField
        label={t('request.amount')}
        bare
        sign="$"
        autoFocus
        value={typed}
        onChange={setTyped}
        onEnter={make}
        note={t('request.optional')}
      />
      <TextField
        label={t('request.notePlaceholder')}
        hideLabel
        placeholder={t('request.notePlaceholder')}
        maxLength={MEMO_LENGTH}
        value={memo}
        onChange={setMemo}
        onEnter={make}
      />
      <Footer>
        <BigButton onClick={make}>{t('request.make')}</BigButton>
        {bridge.has('privatereceive') && (
          <BigButton variant="plain" onClick={receivePrivately}>
            {t('request.private')}
          </BigButton>
        )}
      </Footer>
    </>
  )
}
