import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { QrCode } from '#app/ui/QrCode.tsx'
import { SecretText } from '#app/ui/SecretText.tsx'
import { share } from '#app/ui/share.ts'

import { usePayT } from './texts.ts'

/** A link to scan, copy or share. It may carry money, so it is drawn and never page text. */
export function PayShareCard({ url, title }: { url: string; title: string }) {
  const t = usePayT()
  const common = useCommonT()
  const copy = () => copyText(url, t('pay.share.copied'))
  return (
    <div className="z-group">
      <div className="z-ticket">
        <QrCode text={url} label={t('pay.share.qrAlt')} />
      </div>
      <div className="z-pair">
        <BigButton variant="ghost" icon="copy" onClick={() => void copy()}>
          {common('act.copy')}
        </BigButton>
        <BigButton
          variant="ghost"
          icon="share"
          onClick={() => void share({ title, url }).then((shared) => shared || copy())}
        >
          {common('act.share')}
        </BigButton>
      </div>
      <SecretText
        className="z-note"
        text={url}
        wrap="anywhere"
        align="center"
        label={t('pay.share.secretLabel')}
      />
    </div>
  )
}
