/*
 * Puts together the sharing page: offers waiting for an answer, a warning while recovery isn't
 * live, the user's own card, the form for sharing a folder and the list of members. The page
 * itself only remembers which offer is being looked at and opens the dialog for it. The sections
 * below get no props and read the shared context themselves. The card section shows the vault's id
 * and safety number and can publish the card, so that others can be given what they need to
 * compare.
 */
import { useEffect, useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { QrCode } from '#app/ui/QrCode.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import type { PendingGrant } from '#passwords/core/vault/VaultState.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { CopyButton } from '#passwords/screens/parts/CopyButton.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { Heading } from '#passwords/screens/parts/Heading.tsx'
import { offeredFolderName, shortId } from '#passwords/screens/parts/names.ts'
import { useCopy } from '#passwords/screens/parts/useCopy.ts'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { useKovraT } from '#passwords/screens/texts.ts'

import { GrantDialog } from './GrantDialog.tsx'
import { MembersSection } from './MembersSection.tsx'
import { SafetyNumber } from './SafetyNumber.tsx'
import { ShareSection } from './ShareSection.tsx'
import { useSharingT } from './texts.ts'

export function SharingScreen() {
  const { grants, recoveryLive } = useKovra().state
  const t = useSharingT()
  const shared = useKovraT()
  // Holds the offer itself and not its place in the list. If the list changes while the dialog is
  // open, the dialog keeps its offer, and closing compares by identity: a late close for offer A
  // leaves B open when B has been chosen since.
  const [reviewed, setReviewed] = useState<PendingGrant>()
  return (
    <div className="kovra-page">
      <Heading>{shared('tab.sharing')}</Heading>
      {grants.length > 0 && (
        <Section title={t('waiting')}>
          <Rows>
            {grants.map((pending, at) => (
              <Row
                key={at}
                icon="folder"
                name={offeredFolderName(pending.grant)}
                // Anybody can offer one under another's id. Whoever looks at it learns who has signed.
                note={t('from', { who: shortId(pending.grant.from) })}
                go={shared('review')}
                onClick={() => setReviewed(pending)}
              />
            ))}
          </Rows>
        </Section>
      )}
      {!recoveryLive && (
        <Banner kind="warn" title={t('waits')}>
          {t('waits.text')}
        </Banner>
      )}
      <CardSection />
      <ShareSection />
      <MembersSection />
      {reviewed && (
        <GrantDialog
          pending={reviewed}
          // Whoever didn't wait may look at another offer by now.
          onClose={() => setReviewed((now) => (now === reviewed ? undefined : now))}
        />
      )}
    </div>
  )
}

function CardSection() {
  const { controller } = useKovra()
  const t = useSharingT()
  const shared = useKovraT()
  const copy = useCopy()
  const { busy, error, run } = useTask()
  // The card is read once when the section appears, so the QR code, the copied id, the safety
  // number and the copied hex all come from a single reading.
  const [{ vaultId, safety, cardHex }] = useState(() => controller.myCard())
  // False until something proves otherwise, so the publish button is there while the check is
  // running.
  const [published, setPublished] = useState(false)
  useEffect(() => {
    // Only a yes changes anything. A no that arrives late can't undo a publish that has just
    // succeeded, and a failed check is swallowed: the button stays and the person can still
    // publish.
    controller.isCardPublished().then(
      (is) => is && setPublished(true),
      () => undefined,
    )
  }, [controller])
  // The tag replaces the button only after the publishing has resolved. On failure the button
  // remains for another try, with the error below it.
  const publish = () => run(() => controller.publishCard().then(() => setPublished(true)))
  return (
    <Section title={t('card')}>
      <div className="z-group">
        <p className="z-text">{t('card.text')}</p>
        <div className="kovra-beside-code">
          <QrCode paper text={vaultId} label={t('card.qr')} />
          <div className="z-group">
            <Rows>
              <CopyRow
                label={shared('vaultId')}
                copyLabel={shared('vaultId.copy')}
                value={vaultId}
                code
                copy={copy.plain}
              />
            </Rows>
            <SafetyNumber label={t('safety.yours')} safety={safety} />
          </div>
        </div>
        <div className="kovra-keys">
          {published ? (
            <Tag tone="good">{t('card.published')}</Tag>
          ) : (
            <Button busy={busy} onClick={publish}>
              {t(busy ? 'card.publishing' : 'card.publish')}
            </Button>
          )}
          <CopyButton text={cardHex} label={t('card.copy')} secret={false}>
            {t('card.copy')}
          </CopyButton>
        </div>
        <ErrorLine error={error} />
      </div>
    </Section>
  )
}
