import { useCallback, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { AddressText } from '#app/ui/AddressText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Button } from '#app/ui/Button.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { QrCode } from '#app/ui/QrCode.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { share } from '#app/ui/share.ts'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { toast } from '#app/ui/toast.ts'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { type MailIdentityStatus, mailIdentityStatus } from '#messaging/identity/mailIdentity.ts'
import { changeMailSettings, rotateMailKeys } from '#messaging/identity/mailSettings.ts'
import { enableMailUpgrade, mailUpgradeStatus } from '#messaging/identity/mailUpgrade.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { mailerOf } from '#messaging/mailerOf.ts'
import { letMailSenderIn } from '#messaging/receiving/mailRequests.ts'
import { useRecipientT } from '#send/rules/texts.ts'

import { HandleForm } from './HandleForm.tsx'
import { MailKeyTopUp } from './MailKeyTopUp.tsx'
import { useMailT } from './texts.ts'
import { TryAgain } from './TryAgain.tsx'
import { tellFailure, useMailAction } from './useMailAction.ts'
import { useMailCard } from './useMailCard.ts'
import { useMailRead } from './useMailRead.ts'

export function MailIdentitySettings({ account, onBack }: { account: WalletAccount; onBack: () => void }) {
  const t = useMailT()
  const mailer = mailerOf(account)
  const read = useCallback(() => mailIdentityStatus(mailer), [mailer])
  const { value: status, error, again } = useMailRead(read, { live: true })
  const card = useMailCard(account)
  const { paranoid, notify } = useSettingsStore(({ mail }) => mail)
  const set = (fields: { paranoid: boolean } | { notify: boolean }) =>
    void changeMailSettings(() => fields).catch(tellFailure)
  const isPublished = status !== undefined && status.publishedVersion !== null
  return (
    <>
      <PanelBar title={t('msg.set.title')} onBack={onBack} />
      {!status && Boolean(error) && <TryAgain text={humanizeError(error)} onClick={again} />}
      {status && <IdentityBox account={account} status={status} onFunded={again} />}
      {isPublished && !status.handle && (
        <Pane>
          <HandleForm mailer={mailer} />
        </Pane>
      )}
      {card && <CardBox text={card.text} />}
      <Rows>
        <ToggleRow
          label={t('msg.set.paranoid')}
          note={t('msg.set.paranoidDesc')}
          on={paranoid}
          onChange={(on) => set({ paranoid: on })}
        />
        <ToggleRow label={t('msg.set.notify')} on={notify} onChange={(on) => set({ notify: on })} />
      </Rows>
      <BlockedPeople mailer={mailer} />
      {isPublished && <StrongerKeysBox mailer={mailer} />}
      <RotateButton onRotated={onBack} />
    </>
  )
}

function IdentityBox({
  account,
  status: { handle, id, mailAddress, gasWei, publishedVersion },
  onFunded,
}: {
  account: WalletAccount
  status: MailIdentityStatus
  onFunded: () => void
}) {
  const t = useMailT()
  const recipientT = useRecipientT()
  const panels = usePanels()
  return (
    <Pane>
      <h2 className="z-head">
        {handle ? `@${handle}` : t('msg.set.noHandle')}
        {id !== null && ` · #${id}`}
      </h2>
      <p>
        <AddressText address={mailAddress} />
      </p>
      <p className="z-note">{recipientT('recipient.mail')}</p>
      <p className="z-note">
        {t('msg.set.gas', { mon: amountText(gasWei, 18, 6), version: publishedVersion ?? '—' })}
      </p>
      <MailKeyTopUp account={account} onFunded={onFunded} />
      {handle && panels.has('privatereceive') && (
        <Row
          icon="request"
          name={t('msg.set.paid', { name: `@${handle}` })}
          go
          onClick={() => panels.open('privatereceive')}
        />
      )}
    </Pane>
  )
}

function CardBox({ text }: { text: string }) {
  const t = useMailT()
  const copy = () => copyText(text, t('msg.set.card'))
  return (
    <Pane className="mail-card">
      <QrCode paper text={text} label={t('msg.set.cardAlt')} />
      <p className="z-note z-center">{t('msg.set.scanBoth')}</p>
      <div className="z-pair">
        <Button intent="ghost" icon="copy" onClick={() => void copy()}>
          {t('msg.set.copyCard')}
        </Button>
        <Button
          intent="ghost"
          icon="share"
          onClick={() => void ('share' in navigator ? share({ text }) : copy())}
        >
          {t('msg.set.share')}
        </Button>
      </div>
    </Pane>
  )
}

function BlockedPeople({ mailer }: { mailer: Mailer }) {
  const t = useMailT()
  const read = useCallback(() => mailer.stores.loadMailContacts(mailer.accountId), [mailer])
  const { value: contacts = [] } = useMailRead(read, { live: true })
  const { busy, run } = useMailAction()
  const blocked = contacts.filter(({ blockedAt }) => blockedAt)
  if (blocked.length === 0) return null
  return (
    <Section title={t('msg.blocked')}>
      <Rows>
        {blocked.map(({ key, displayName }) => (
          <Row
            key={key}
            mark={<Avatar address={key} size={40} />}
            name={displayName}
            value={
              <Button intent="plain" disabled={busy} onClick={() => run(() => letMailSenderIn(mailer, key))}>
                {t('msg.unblock')}
              </Button>
            }
          />
        ))}
      </Rows>
    </Section>
  )
}

function StrongerKeysBox({ mailer }: { mailer: Mailer }) {
  const t = useMailT()
  const read = useCallback(() => mailUpgradeStatus(mailer, true).catch(() => ({ block: null })), [mailer])
  const { value } = useMailRead(read, { live: true })
  const { busy, run } = useMailAction()
  if (!value) return null
  const isOn = value.block !== null
  const enable = async () => {
    await enableMailUpgrade(mailer)
    toast(t('msg.up.done'))
    announceMailActivity()
  }
  return (
    <Pane>
      <h2 className="z-name">{t(isOn ? 'msg.up.done' : 'msg.up.title')}</h2>
      <p className="z-text">{t(isOn ? 'msg.up.doneDesc' : 'msg.up.desc')}</p>
      {!isOn && (
        <>
          <Notice icon="device">{t('msg.up.devices')}</Notice>
          <BigButton variant="ghost" busy={busy} onClick={() => run(enable)}>
            {t(busy ? 'msg.up.working' : 'msg.up.button')}
          </BigButton>
        </>
      )}
    </Pane>
  )
}

function RotateButton({ onRotated }: { onRotated: () => void }) {
  const t = useMailT()
  const common = useCommonT()
  const [isAsking, setAsking] = useState(false)
  const { busy, run } = useMailAction()
  const rotate = async () => {
    await rotateMailKeys()
    toast(t('msg.set.rotated'))
    onRotated()
  }
  return (
    <Footer>
      <BigButton variant="plain" onClick={() => setAsking(true)}>
        {t('msg.set.rotate')}
      </BigButton>
      {isAsking && (
        <BottomSheet title={t('msg.set.rotateAsk')} onClose={() => setAsking(false)}>
          <p className="z-text">{t('msg.set.rotateDesc')}</p>
          <Footer>
            <BigButton variant="bad" busy={busy} onClick={() => run(rotate)}>
              {t('msg.set.rotate')}
            </BigButton>
            <BigButton variant="plain" onClick={() => setAsking(false)}>
              {common('act.cancel')}
            </BigButton>
          </Footer>
        </BottomSheet>
      )}
    </Footer>
  )
}
