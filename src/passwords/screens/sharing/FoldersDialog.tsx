/*
 * A sheet that lists the folders and lets the person add, rename and delete them. The list is
 * drawn from the controller's state, so changes appear when that state does, not through local
 * copies. Local state holds only which folder is being renamed, which is up for deletion, and the
 * name typed for a new one. Adding, renaming and deleting share one task, and thus one busy flag
 * and one error line.
 */
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { shownFolderName } from '#passwords/screens/parts/names.ts'
import { type Task, useTask } from '#passwords/screens/parts/useTask.ts'
import { useKovraT } from '#passwords/screens/texts.ts'
import type { FolderSummary } from '#passwords/session/KovraState.ts'

import { useSharingT } from './texts.ts'

export function FoldersDialog({ onClose }: { onClose: () => void }) {
  const { controller, state } = useKovra()
  const t = useSharingT()
  const shared = useKovraT()
  // Since `run` ignores a call while another operation runs, a rename cannot overlap a deletion.
  // With `insists`, a failure after the sheet was closed still reaches the person as a toast.
  const task = useTask({ insists: true })
  const [renaming, setRenaming] = useState<string>()
  const [deleting, setDeleting] = useState<string>()
  const [name, setName] = useState('')
  // Looked up by id on each draw instead of being stored. Once the folder has left the state, this
  // is undefined and the question vanishes without a reset of `deleting`.
  const doomed = state.folders.find(({ id }) => id === deleting)
  // How many entries lie in the folder to be deleted, for the question's wording: 1 takes the
  // singular text, while 0 and 3 take the general one.
  const count = state.entries.filter(({ folder }) => folder === deleting).length

  // Enter in the field calls this directly, past the disabled button, so a blank name has to be
  // refused here as well. Trimming is only the test: the controller gets the name as typed.
  const add = () =>
    name.trim() &&
    task.run(async () => {
      await controller.createFolder(name)
      // Emptied only after success, so that a name whose creation failed can be tried again
      // without typing it anew.
      setName('')
      announce(t('folders.made'))
    })
  // Runs only from the banner's button; the trash icon merely sets `deleting`. After a failure the
  // banner stays, and the same button can try again.
  const remove = (id: string) =>
    task.run(async () => {
      await controller.deleteFolder(id)
      announce(t('folders.deleted'))
    })
  // One folder as it normally looks. Rename and delete appear only on the person's own folders,
  // even where a folder shared by somebody else may be written to. For an own shared folder the
  // tag counts its members; for another's it says that it was shared with the person.
  const line = (folder: FolderSummary) => (
    <li key={folder.id}>
      <span>
        <Icon name="folder" small /> {shownFolderName(folder.name)}{' '}
        {folder.shared && (
          <Tag>
            {folder.mine
              ? t('folders.sharedWith', { count: folder.members.length })
              : t('folders.sharedWithYou')}
          </Tag>
        )}{' '}
        {folder.rights === 'read' && <Tag>{t('readOnly')}</Tag>}
      </span>
      {folder.mine && (
        <div className="kovra-keys">
          <IconButton icon="edit" label={t('folders.rename')} onClick={() => setRenaming(folder.id)} />
          <IconButton icon="trash" label={t('folders.delete')} onClick={() => setDeleting(folder.id)} />
        </div>
      )}
    </li>
  )
  return (
    <BottomSheet title={t('folders')} className="kovra-sheet" onClose={onClose}>
      <ul className="kovra-list">
        {state.folders.map((folder) =>
          folder.id === renaming ? (
            <RenameLine key={folder.id} folder={folder} task={task} onEnd={() => setRenaming(undefined)} />
          ) : (
            line(folder)
          ),
        )}
      </ul>
      {doomed && (
        <Banner
          kind="bad"
          title={t(count === 1 ? 'folders.ask.one' : 'folders.ask', {
            name: shownFolderName(doomed.name),
            count,
          })}
          action={
            <>
              <Button intent="ghost" onClick={() => setDeleting(undefined)}>
                {shared('keepIt')}
              </Button>
              <Button intent="bad" busy={task.busy} onClick={() => remove(doomed.id)}>
                {t('folders.deleteFolder')}
              </Button>
            </>
          }
        >
          {doomed.shared && t('folders.ask.shared')}
        </Banner>
      )}
      <div className="z-group">
        <TextField
          label={t('folders.name')}
          hideLabel
          placeholder={t('folders.name')}
          value={name}
          onChange={setName}
          onEnter={add}
        />
        <BigButton variant="ghost" disabled={!name.trim()} busy={task.busy} onClick={add}>
          {task.busy ? shared('saving') : t('folders.add')}
        </BigButton>
      </div>
      <ErrorLine error={task.error} />
    </BottomSheet>
  )
}

/**
 * Takes the place of a folder's line while it is renamed. The parent's task is passed in, so a
 * failure shows in the parent's error line and the other operations are held back meanwhile.
 */
function RenameLine({ folder, task, onEnd }: { folder: FolderSummary; task: Task; onEnd: () => void }) {
  const { controller } = useKovra()
  const t = useSharingT()
  const common = useCommonT()
  // Starts from the name as shown, so a folder that the vault named by itself comes up in the
  // language of the page.
  const [name, setName] = useState(shownFolderName(folder.name))
  // `onEnd` is chained after the controller's promise: a rename that fails keeps the field open
  // with what was typed. The check for a blank name covers Enter, which does not pass through the
  // button.
  const save = () => name.trim() && task.run(() => controller.renameFolder(folder.id, name).then(onEnd))
  return (
    <li>
      <TextField
        label={t('folders.name')}
        hideLabel
        autoFocus
        value={name}
        onChange={setName}
        onEnter={save}
      />
      <div className="kovra-keys">
        <Button disabled={!name.trim()} busy={task.busy} onClick={save}>
          {common('act.save')}
        </Button>
        <Button intent="plain" onClick={onEnd}>
          {common('act.cancel')}
        </Button>
      </div>
    </li>
  )
}
