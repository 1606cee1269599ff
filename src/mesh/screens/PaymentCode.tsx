/*
 * Offers the link of one payment as a QR code, as an NFC tag and for copying, all with the same
 * text.
 */
import { Button } from '#app/ui/Button.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { QrCode } from '#app/ui/QrCode.tsx'
import { meshDict } from '#mesh/texts.ts'

import './mesh.css'
import { useMeshTag } from './useMeshTag.ts'

export function PaymentCode({ text }: { text: string }) {
  const t = meshDict.useT()
  // 'none' shows no notice. It covers a phone without NFC, a tag that couldn't be set and the time
  // before the first answer.
  const tap = useMeshTag(text)
  return (
    <div className="z-mesh-code">
      <QrCode text={text} label={t('own.code')} paper dense />
      {tap === 'ready' && <Notice tone="good">{t('tap.ready')}</Notice>}
      {tap === 'nfc-off' && <Notice icon="info">{t('tap.nfcOff')}</Notice>}
      <p className="z-note z-center">{t('own.codeHelp')}</p>
      <Button intent="ghost" icon="copy" onClick={() => void copyText(text)}>
        {t('own.copy')}
      </Button>
    </div>
  )
}
