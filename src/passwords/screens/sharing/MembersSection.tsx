/*
 * Lists the folders that are the user's own and have members or an unfinished change, and lets a
 * member be removed after a question. The section holds the one pending removal; a Remove button
 * in a folder's lines sets it, and the dialog clears it when it closes. The lines are drawn from
 * the folder summaries in the shared state, so they follow the controller's work without a copy of
 * their own. Removing a member and resuming unfinished work are separate tasks, each with its own
 * busy state and error.
 */
import { type ReactNode, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { shownFolderName } from '#passwords/screens/parts/names.ts'
import { Question } from '#passwords/screens/parts/Question.tsx'
import { StepBack } from '#app/ui/StepBack.tsx'
import { useIsShown } from '#passwords/screens/parts/useIsShown.ts'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { useWho } from '#passwords/screens/parts/useWho.ts'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'
import { useKovraT } from '#passwords/screens/texts.ts'
import type { FolderSummary } from '#passwords/session/KovraState.ts'

import { useSharingT } from './texts.ts'

/**
 * The folder is the summary from the render in which Remove was pressed, and may be older than the
 * state by the time the answer comes. That does no harm, as the dialog takes only the id and the
 * name from it.
 */
interface Removal {
  folder: FolderSummary
  vault: string
}

export function MembersSection() {
  const { controller, state } = useKovra()
  const t = useSharingT()
  const shared = useKovraT()
  // One task serves all folders, since finishRotations takes no folder: pressing the button in one
  // pane makes it busy in each pane that has one, and the error stands once below them.
  const retry = useTask({ insists: true })
  const [removal, setRemoval] = useState<Removal>()
  // A folder without members stays in the list while a change is pending. Otherwise the first
  // person being added would not be seen, nor would the button that resumes the work.
  const folders = state.folders.filter(
    ({ mine, members, pending }) => mine && (members.length > 0 || pending),
  )
  // People being added or removed are looked up too, as they needn't be among the members. A vault
  // can therefore be in this list twice.
  const who = useWho(
    folders.flatMap(({ members, pending }) => [
      ...members.map(({ vault }) => vault),
      ...(pending?.adding ?? []),
      ...(pending?.removing ?? []),
    ]),
  )
  return (
    <>
      {folders.length > 0 && (
        <Section title={t('members')}>
          <div className="z-group">
            <p className="z-note">{t('members.unknown')}</p>
            {folders.map((folder) => (
              <Pane key={folder.id}>
                <h3 className="z-name">{shownFolderName(folder.name)}</h3>
                <MemberLines folder={folder} who={who} onRemove={(vault) => setRemoval({ folder, vault })} />
                {folder.pending && (
                  <Button
                    intent="ghost"
                    busy={retry.busy}
                    onClick={() => retry.run(() => controller.finishRotations())}
                  >
                    {retry.busy ? shared('trying') : t('members.retry')}
                  </Button>
                )}
              </Pane>
            ))}
            <ErrorLine error={retry.error} />
          </div>
        </Section>
      )}
      {removal && (
        <RemoveDialog {...removal} who={who(removal.vault)} onClose={() => setRemoval(undefined)} />
      )}
    </>
  )
}

function MemberLines({
  folder,
  who,
  onRemove,
}: {
  folder: FolderSummary
  who: (vault: string) => string
  onRemove: (vault: string) => void
}) {
  const t = useSharingT()
  const common = useCommonT()
  const { removing = [], adding = [] } = folder.pending ?? {}
  // Whoever is in a pending change is left out here, or they would get two lines. With members A,
  // B and C, B in removing and C in adding, only A is settled: B waits without a button, C waits
  // with one, and A shows a tag for the rights.
  const settled = folder.members.filter(({ vault }) => !removing.includes(vault) && !adding.includes(vault))
  const remove = (vault: string) => (
    <Button intent="plain" onClick={() => onRemove(vault)}>
      {common('act.remove')}
    </Button>
  )
  // Without an end the line has no button, which is how someone already being removed can't be
  // removed again from here.
  const unfinished = (vaults: readonly string[], text: string, end?: (vault: string) => ReactNode) =>
    vaults.map((vault) => (
      <li key={vault}>
        <b>{who(vault)}</b>
        <Notice tone="wait">{text}</Notice>
        {end?.(vault)}
      </li>
    ))
  return (
    <ul className="kovra-list">
      {unfinished(removing, t('members.removing'))}
      {/* A large folder takes minutes, and the wrong person may have got it. */}
      {unfinished(adding, t('members.adding'), remove)}
      {settled.map(({ vault, rights }) => (
        <li key={vault}>
          <span>
            <b>{who(vault)}</b> <Tag>{t(rights === 'write' ? 'members.write' : 'members.read')}</Tag>
          </span>
          {remove(vault)}
        </li>
      ))}
    </ul>
  )
}

function RemoveDialog({ folder, vault, who, onClose }: Removal & { who: string; onClose: () => void }) {
  const { controller } = useKovra()
  const t = useSharingT()
  const common = useCommonT()
  const { busy, error, run } = useTask({ insists: true })
  const isShown = useIsShown()
  // Closing the dialog while this runs doesn't cancel it: the call goes on and its success is
  // still announced. That is why the step back below may use onClose even when busy.
  const remove = () =>
    run(
      async () => {
        // Success is announced only after this has resolved. If it rejects, both following steps
        // are skipped, the question stays open, and the second function words the failure for it.
        await controller.revokeMember(folder.id, vault)
        announce(t('remove.done'))
        // Whoever didn't wait may be asked about somebody else by now.
        if (isShown()) onClose()
      },
      (failure) => t('remove.failed', { reason: kovraErrorText(failure) }),
    )
  return (
    <Question
      title={t('remove.title')}
      text={t('remove.text', { who, name: shownFolderName(folder.name) })}
      error={error}
      no={common('act.cancel')}
      onNo={onClose}
      yes={
        <ConfirmButton about={[]} variant="bad" busy={busy} onClick={remove}>
          {busy ? t('remove.running') : common('act.remove')}
        </ConfirmButton>
      }
    >
      {/* A step back leads out of this question before it leads out of Kovra, which then asks, too. */}
      {busy && <StepBack onBack={onClose} />}
    </Question>
  )
}
