import { AccountFace } from '#app/ui/AccountFace.tsx'
import { AddressText } from '#app/ui/AddressText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { share } from '#app/ui/share.ts'
import { useMailHandle } from '#messaging/screens/useMailHandle.ts'
import type { SheetProps } from '#simple/sheets/sheet.ts'
import { shownAddress } from './shownAddress.ts'
import { useAddT } from './texts.ts'

export function MyCard({ bridge, close }: SheetProps) {
  const t = useAddT()
  const { account, homeChainId } = bridge
  const address = shownAddress(account, homeChainId)
  const handle = useMailHandle(account)
  const shareAddress = async () => {
    haptic('tick')
    if (!(await share({ text: address }))) await copyText(address, t('card.copied'))
  }
  return (
    <>
      <PanelBar title={t('card.title')} onClose={() => close()} />
      <p className="z-text">{t('card.intro')}</p>
      <div className="z-pane z-pane--pad simple-card">
        <AccountFace account={account} />
        <p className="z-name">
          {handle === undefined ? '…' : handle === null ? t('card.noName') : `@${handle}`}
        </p>
        <p>
          <AddressText address={address} />
        </p>
      </div>
      {handle === null && (
        <p className="z-note">
          <LinkButton onClick={() => close()}>{t('card.pickName')}</LinkButton>
        </p>
      )}
      <Footer note={t('card.note')}>
        <BigButton icon="share" onClick={() => void shareAddress()}>
          {t('card.share')}
        </BigButton>
        <BigButton variant="ghost" onClick={() => close(() => bridge.open('receive'))}>
          {t('card.qr')}
        </BigButton>
      </Footer>
    </>
  )
}
