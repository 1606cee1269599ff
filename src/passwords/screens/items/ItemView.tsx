import { useState } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { Button } from '#app/ui/Button.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { useModalLock } from '#app/ui/useModalLock.ts'
import type { ListedEntry } from '#passwords/core/vault/listEntries.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { shownFolderName } from '#passwords/screens/parts/names.ts'
import { Question } from '#passwords/screens/parts/Question.tsx'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { useWho } from '#passwords/screens/parts/useWho.ts'
import { useKovraT } from '#passwords/screens/texts.ts'

import { EarlierVersions } from './EarlierVersions.tsx'
import { EntryRows } from './EntryRows.tsx'
import { Initial } from './Initial.tsx'
import { itemTime } from './itemTime.ts'
import { useItemsT } from './texts.ts'

export function ItemView({
  item,
  onEdit,
  onBack,
}: {
  item: ListedEntry
  onEdit: () => void
  onBack: () => void
}) {
  const { folders, vaultId } = useKovra().state
  const t = useItemsT()
  const [deleting, setDeleting] = useState(false)
  // Back and Escape lead to the list before they close the panel.
  useModalLock(onBack)
  const { entry, writer } = item
  const folder = folders.find(({ id }) => id === item.folder)
  const name = folder ? shownFolderName(folder.name) : t('folder')
  const time = itemTime(item.ts)
  const who = useWho([writer])
  const changedBy =
    writer === vaultId ? t('changed.you', { time }) : t('changed.by', { time, writer: who(writer) })
  return (
    <>
      <header className="z-bar">
        <div className="z-bar__name">
          <Initial title={entry.title} />
          <div className="z-row__a">
            <h2 className="z-head">{entry.title || t('noName')}</h2>
            <p className="z-sub">
              {t(`kind.${entry.type}`)} · {folder?.shared ? t('sharedFolder', { name }) : name}
            </p>
          </div>
        </div>
        {folder?.rights !== 'read' && (
          <div className="z-bar__do">
            <Button intent="ghost" icon="edit" onClick={onEdit}>
              {t('edit')}
            </Button>
            <IconButton icon="trash" label={t('delete')} onClick={() => setDeleting(true)} />
          </div>
        )}
      </header>
      <EntryRows entry={entry} />
      <p className="z-note">{folder?.shared ? changedBy : t('changed', { time })}</p>
      <EarlierVersions item={item} readOnly={folder?.rights === 'read'} />
      {deleting && <DeleteDialog item={item} onKeep={() => setDeleting(false)} />}
    </>
  )
}

/** The view closes by itself when its item leaves the list. */
function DeleteDialog({ item, onKeep }: { item: ListedEntry; onKeep: () => void }) {
  const { controller, state } = useKovra()
  const t = useItemsT()
  const shared = useKovraT()
  const { busy, error, run } = useTask({ insists: true })
  const folder = state.folders.find((one) => one.shared && one.id === item.folder)
  const remove = async () => {
    await controller.deleteEntry(item.folder, item.id)
    announce(t('deleted'))
  }
  return (
    <Question
      title={t('delete.title')}
      text={joinSentences(
        t('delete.text', { title: item.entry.title || t('delete.unnamed') }),
        folder && t('othersLose', { name: shownFolderName(folder.name) }),
      )}
      error={error}
      no={shared('keepIt')}
      onNo={onKeep}
      yes={
        <ConfirmButton about={[]} variant="bad" busy={busy} onClick={() => run(remove)}>
          {t(busy ? 'deleting' : 'delete')}
        </ConfirmButton>
      }
    />
  )
}
