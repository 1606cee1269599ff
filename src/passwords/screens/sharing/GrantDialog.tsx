/*
 * Lets the person accept or decline a folder that another vault offers. It looks up the sender's
 * card first and asks for a pasted one if none is found. With a card, the offer's signature is
 * checked and a safety number is shown to compare. Accepting needs a card, the ticked comparison
 * and no mismatch with a number known before. Declining is possible without any of these.
 */
import { KovraFault } from '#passwords/core/KovraFault.ts'
import { useEffect, useMemo, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { TextArea } from '#app/ui/TextArea.tsx'
import type { PendingGrant } from '#passwords/core/vault/VaultState.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { offeredFolderName, shortId } from '#passwords/screens/parts/names.ts'
import { Spinner } from '#passwords/screens/parts/Spinner.tsx'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { useWho } from '#passwords/screens/parts/useWho.ts'
import type { CardView, GrantSender } from '#passwords/session/cards.ts'

import { SafetyNumber } from './SafetyNumber.tsx'
import { useSharingT } from './texts.ts'

/**
 * Stands in for the answer when the lookup fails, so that a failure leads to the paste field like
 * an unpublished card does, and not to an endless spinner.
 */
const NO_SENDER: GrantSender = {
  sender: null,
  known: null,
  conflict: false,
  truncated: false,
  mismatch: false,
}

export function GrantDialog({ pending, onClose }: { pending: PendingGrant; onClose: () => void }) {
  const { controller } = useKovra()
  const t = useSharingT()
  const { busy, error, run } = useTask({ insists: true })
  // Undefined means that the lookup still runs, which shows the spinner. An answer whose `sender`
  // is null means that it ended without a card.
  const [answer, setAnswer] = useState<GrantSender>()
  const [pasted, setPasted] = useState<CardView>()
  const [compared, setCompared] = useState(false)
  useEffect(() => {
    void controller
      .grantSender(pending)
      .catch(() => NO_SENDER)
      .then(setAnswer)
  }, [controller, pending])

  const { from } = pending.grant
  // A card that was found counts only if it belongs to the vault the offer names as its source.
  // Otherwise the pasted card is used, which `PasteCard` has already held to the same rule.
  const sender = answer?.sender?.vaultId === from ? answer.sender : pasted
  // Undefined without a card or where `offerSignedBy` yields nothing. Memoised so that ticking the
  // box or a busy flag does not repeat the check.
  const signed = useMemo(
    () => sender && controller.offerSignedBy(pending, sender.card),
    [controller, pending, sender],
  )
  // The signed offer supplies the name and rights shown wherever there is one; until then the
  // pending grant does.
  const { grant } = signed ?? pending
  const [id, name] = [shortId(from), offeredFolderName(grant)]
  // Compares the safety number known from before with the one of the card in use. Without an
  // earlier number there is nothing to contradict, so this is false. A mismatch blocks accepting
  // and takes the place of the milder conflict banner.
  const mismatch = Boolean(sender && answer?.known && answer.known.safety !== sender.safety)
  const who = useWho([from])
  // Anybody can make an offer under another's id, or take it: only who has surely signed is called by name.
  const isTheirs = signed !== undefined && !mismatch && !answer?.conflict
  // The card goes along only if the offer was surely signed with it; otherwise the controller
  // declines without one. The sheet closes at once and waits for nothing.
  const decline = () => {
    controller.declineGrant(pending, signed && sender?.card)
    announce(t('grant.declined'), 'info')
    onClose()
  }
  // Without a sender this does nothing, which also narrows the type for `sender.card`. The sheet
  // closes only after the controller has accepted; a failure leaves it open with its error.
  const accept = () =>
    sender &&
    run(async () => {
      await controller.acceptGrant(pending, sender.card)
      announce(t('grant.added', { name }))
      onClose()
    })
  return (
    <BottomSheet title={t('grant.title', { name })} className="kovra-sheet" onClose={onClose}>
      <p className="z-text">{t(`grant.${grant.rights}`, { who: isTheirs ? who(from) : id })}</p>
      {!answer && <Spinner label={t('grant.looking')} />}
      {answer && !sender && <PasteCard from={from} onCard={setPasted} />}
      {mismatch && (
        <Banner kind="bad" title={t('grant.mismatch')}>
          {t('grant.mismatch.text', { id })}
        </Banner>
      )}
      {!mismatch && (answer?.conflict || answer?.truncated) && (
        <Banner kind="warn" title={t('grant.conflict')}>
          {t('grant.conflict.text')}
        </Banner>
      )}
      {sender && (
        <>
          <SafetyNumber label={t('safety.theirs')} safety={sender.safety} />
          <Check checked={compared} onChange={setCompared}>
            {t('grant.compared')}
          </Check>
        </>
      )}
      <ErrorLine error={error} />
      <div className="z-pair">
        <BigButton variant="ghost" disabled={busy} onClick={decline}>
          {t('grant.decline')}
        </BigButton>
        <BigButton disabled={!sender || !compared || mismatch} busy={busy} onClick={accept}>
          {t(busy ? 'grant.adding' : 'grant.accept')}
        </BigButton>
      </div>
    </BottomSheet>
  )
}

/**
 * Takes a card by hand when none could be found. It has its own task, so its errors stand at the
 * text area and do not mix with those of accepting.
 */
function PasteCard({ from, onCard }: { from: string; onCard: (card: CardView) => void }) {
  const { controller } = useKovra()
  const t = useSharingT()
  const { busy, error, run } = useTask()
  const [typed, setTyped] = useState('')
  const check = () =>
    run(async () => {
      const card = await controller.lookupCard(typed)
      // `GrantDialog` uses the pasted card without comparing its vault again, so the comparison
      // must happen before `onCard`. The thrown fault becomes the field's error through the task,
      // and the text stays for correction.
      if (card.vaultId !== from)
        throw new KovraFault(
          'foreignCard',
          'that card belongs to another vault than the one that shared this folder',
        )
      onCard(card)
    })
  return (
    <div className="z-group">
      <p className="z-note">{t('grant.unpublished')}</p>
      <TextArea label={t('grant.card')} error={error} code value={typed} onChange={setTyped} />
      <Button intent="ghost" disabled={!typed.trim()} busy={busy} onClick={check}>
        {t('grant.check')}
      </Button>
    </div>
  )
}
