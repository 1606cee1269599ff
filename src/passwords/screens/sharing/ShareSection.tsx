/*
 * Shares one of the user's own folders with another vault in two steps: look up the other's card,
 * then compare safety numbers and confirm. The section keeps the folder, the rights, the typed
 * text and the card found for it; the review appears only while that card belongs to the text in
 * the field. The review does the sharing and, on success, has the field emptied, which removes the
 * review as well. A failure is worded by the folder's state at that moment, because the work may
 * go on in spite of it.
 */
import { KovraFault } from '#passwords/core/KovraFault.ts'
import { useState } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import type { Rights } from '#passwords/core/sharing/members.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { folderChoices, shortId, shownFolderName } from '#passwords/screens/parts/names.ts'
import { useIsShown } from '#passwords/screens/parts/useIsShown.ts'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'
import type { CardView } from '#passwords/session/cards.ts'
import { useKovraT } from '#passwords/screens/texts.ts'
import type { FolderSummary } from '#passwords/session/KovraState.ts'

import { SafetyNumber } from './SafetyNumber.tsx'
import { useSharingT } from './texts.ts'

export function ShareSection() {
  const { controller, state } = useKovra()
  const t = useSharingT()
  const lookup = useTask()
  // A sync may put another one first, while the person compares safety numbers.
  const [chosen, setChosen] = useState(() => state.folders.find(({ mine }) => mine)?.id)
  const [rights, setRights] = useState<Rights>('write')
  const [typed, setTyped] = useState('')
  // The card is stored with the text it was looked up for. If "ab" is looked up and the field says
  // "abc" when the answer comes, the two differ and no review is shown.
  const [found, setFound] = useState<{ typed: string; card: CardView }>()
  const own = state.folders.filter(({ mine }) => mine)
  // Falls back to the first own folder when the chosen one has gone, or when there was none yet at
  // the first render. It is undefined only if the user has no folder of their own.
  const folder = own.find(({ id }) => id === chosen) ?? own[0]

  const type = (text: string) => {
    setTyped(text)
    setFound(undefined)
  }
  // Enter gets here without passing the disabled button, so blank text has to be stopped here as
  // well. The trim is only for this test: the lookup gets the text as typed.
  const look = () =>
    typed.trim() &&
    lookup.run(async () => {
      // Takes away an earlier review before the new answer arrives, and the tick for compared
      // numbers goes with it. A new card thus starts unticked.
      setFound(undefined)
      const card = await controller.lookupCard(typed)
      // Throwing makes the lookup fail, so the card is never stored and the reason appears at the
      // text field.
      if (card.isMe) throw new KovraFault('ownVault', "that's your own vault. Ask them for theirs")
      setFound({ typed, card })
    })
  if (!folder)
    return (
      <Section title={t('share')}>
        <p className="z-text">{t('share.noFolder')}</p>
      </Section>
    )
  return (
    <Section title={t('share')}>
      <div className="z-group">
        <Rows>
          <SelectRow
            label={t('share.folder')}
            options={folderChoices(own)}
            chosen={folder.id}
            onChoose={setChosen}
          />
          <SelectRow
            label={t('share.rights')}
            options={[
              { id: 'write', text: t('share.write') },
              { id: 'read', text: t('share.read') },
            ]}
            chosen={rights}
            onChoose={setRights}
          />
        </Rows>
        <TextField
          label={t('share.who')}
          note={t('share.who.hint')}
          error={lookup.error}
          code
          value={typed}
          onChange={type}
          onEnter={look}
        />
        <div className="kovra-keys">
          <Button intent="ghost" disabled={!typed.trim()} busy={lookup.busy} onClick={look}>
            {t(lookup.busy ? 'share.looking' : 'share.look')}
          </Button>
        </div>
        {/* An answer for a text that was changed meanwhile is not shown. */}
        {found?.typed === typed && (
          <ShareReview folder={folder} rights={rights} them={found.card} onDone={() => type('')} />
        )}
      </div>
    </Section>
  )
}

function ShareReview({
  folder,
  rights,
  them,
  onDone,
}: {
  folder: FolderSummary
  rights: Rights
  them: CardView
  onDone: () => void
}) {
  const { controller, state } = useKovra()
  const t = useSharingT()
  const shared = useKovraT()
  const { busy, error, run } = useTask()
  const isShown = useIsShown()
  // Stays ticked when the folder or the rights change, because what was compared belongs to the
  // other vault and to neither of those.
  const [compared, setCompared] = useState(false)
  const count = state.entries.filter((item) => item.folder === folder.id).length
  // It may have finished since, or been called off.
  const failed = (reason: string) => {
    // Read from the controller and not from the rendered state, because this also runs after a
    // long wait, when the values of that render may be out of date.
    const now = controller.getState().folders.find(({ id }) => id === folder.id)
    const { removing = [], adding = [] } = now?.pending ?? {}
    const inside = [...adding, ...(now?.members ?? []).map(({ vault }) => vault)]
    // The longer text needs three things: a change is still pending, the vault is a member or
    // being added, and it isn't being removed. With A a member and B in adding, a failure for B
    // gets it; once B is in removing, or nothing is pending, the bare reason is returned.
    const goesOn = now?.pending && inside.includes(them.vaultId) && !removing.includes(them.vaultId)
    return goesOn ? t('share.failed', { reason }) : reason
  }
  const share = () => {
    // Must be read before the task starts. Read only after the failure, it would be compared with
    // itself and a lock in between would go unnoticed.
    const { lockSeq } = controller.getState()
    run(
      async () => {
        // Passes on the card from the same view whose safety number is shown above the tick, so
        // what was compared and what is used belong together.
        await controller.shareFolder(folder.id, them.card, rights)
        announce(t('share.done'))
        // By now somebody else's id may be there.
        if (isShown()) onDone()
      },
      (failure) => {
        const reason = kovraErrorText(failure)
        // Whoever went on meanwhile would believe that it was done. What a lock has stopped goes on at the next unlock.
        if (!isShown() && controller.getState().lockSeq === lockSeq) announce(failed(reason), 'alert')
        // Returned without the longer wording, since the error line applies it at each render.
        // Done here too, it would be wrapped twice, and the line couldn't change once the pending
        // work is finished or called off.
        return reason
      },
    )
  }
  return (
    <>
      <SafetyNumber label={t('safety.vault', { id: shortId(them.vaultId) })} safety={them.safety} />
      <Check checked={compared} onChange={setCompared}>
        {t('share.compared')}
      </Check>
      <p className="z-note">
        {busy && folder.pending?.items
          ? shared('sharing.text', folder.pending.items)
          : joinSentences(
              count === 1 ? t('share.cost.one') : t('share.cost.many', { count }),
              t('share.removal'),
            )}
      </p>
      <ErrorLine error={error && failed(error)} />
      <BigButton disabled={!compared} busy={busy} onClick={share}>
        {busy ? t('share.running') : t('share.do', { name: shownFolderName(folder.name) })}
      </BigButton>
    </>
  )
}
