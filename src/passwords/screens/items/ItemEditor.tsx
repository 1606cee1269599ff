import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { useModalLock } from '#app/ui/useModalLock.ts'
import { ENTRY_TYPES } from '#passwords/core/records/entry.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { folderChoices, shownFolderName } from '#passwords/screens/parts/names.ts'
import { pressOnEnter } from '#passwords/screens/parts/pressOnEnter.ts'
import { Question } from '#passwords/screens/parts/Question.tsx'
import { useIsShown } from '#passwords/screens/parts/useIsShown.ts'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { useKovraT } from '#passwords/screens/texts.ts'

import { EntryFields } from './EntryFields.tsx'
import { type EntryForm, entryOfForm, formFault, formOf, itemKey } from './entryForm.ts'
import { type OpenEditor, isOvertaken } from './openEditor.ts'
import { useItemsT } from './texts.ts'

export function ItemEditor({
  editor,
  onEditor,
  onSaved,
  onCancel,
}: {
  editor: OpenEditor
  onEditor: (change: (now: OpenEditor | undefined) => OpenEditor | undefined) => void
  /** Gets the saved item's key. The editor has closed, unless more was typed since Save. */
  onSaved: (key: string) => void
  onCancel: () => void
}) {
  const { controller, state } = useKovra()
  const t = useItemsT()
  const shared = useKovraT()
  const common = useCommonT()
  const task = useTask({ insists: true })
  const { id, item, captured, form } = editor
  /** Unless the person has opened another one meanwhile. */
  const update = (next: (now: OpenEditor) => OpenEditor | undefined) =>
    onEditor((now) => (now?.id === id ? next(now) : now))
  const isShown = useIsShown()
  const [isAsking, setAsking] = useState(false)
  useModalLock(onCancel)

  const writable = state.folders.filter(({ rights }) => rights === 'write')
  // Another device may have moved the item since, or deleted its folder: what was typed goes after it, or into another one.
  const place = item && (controller.whereIs(item) ?? item)
  const home = writable.find((one) => one.id === place?.folder)
  // What reaches a shared folder can't be taken back, so a private one is offered first, and made if need be.
  const fallback = home?.id ?? controller.privateFolder() ?? ''
  const chosen = editor.folder === item?.folder ? place?.folder : editor.folder
  const folder = writable.find((one) => one.id === chosen)?.id ?? fallback
  const change = (part: Partial<EntryForm>) => update((now) => ({ ...now, form: { ...now.form, ...part } }))
  const write = useLatestCallback(async (replaces: boolean) => {
    // Whoever looks at another tab meanwhile draws this one no more.
    const { entries } = controller.getState()
    const itemId = place?.id ?? id
    const now = entries.find((one) => one.id === itemId && one.folder === (home?.id ?? folder))
    if (!replaces && now && isOvertaken(editor, now.entry)) {
      if (!isShown()) announce(t('aside'), 'alert')
      return setAsking(true)
    }
    // With the item as the form showed it: another device may have saved it anew since.
    const [entry, before] = [entryOfForm(form), item && entryOfForm(formOf(item.entry))]
    const savedId = await (home && home.id !== folder
      ? controller.moveEntry(home.id, itemId, folder, entry, before)
      : controller.saveEntry(folder, entry, itemId, home && before))
    announce(t(item ? 'saved' : 'added'))
    const copies = controller.getState().entries.filter((one) => one.id === savedId)
    // Another device may have moved it in this moment.
    const saved = copies.find((one) => one.folder === folder) ?? copies[0]
    update((now) =>
      now.form === form && now.folder === editor.folder
        ? undefined
        : { ...now, id: savedId, item: saved ?? now.item },
    )
    if (saved) onSaved(itemKey(saved))
  })
  const save = (replaces = false) => {
    setAsking(false)
    const fault = formFault(form, item?.entry)
    if (fault) return task.setError(t(`fault.${fault}`))
    task.run(async () => {
      // What was typed before a lock may be old, and what others have saved since isn't read yet.
      if (item && state.lastSync === null) await controller.read()
      await write(replaces)
    })
  }
  return (
    <div className="kovra-editor" onKeyDown={pressOnEnter}>
      <h2 className="z-title">{t(item ? 'editor.edit' : captured ? 'editor.captured' : 'editor.new')}</h2>
      {captured && (
        <Banner kind="info" title={t('captured')}>
          {t('captured.text')}
        </Banner>
      )}
      <Rows>
        <SelectRow
          label={t('kind')}
          options={ENTRY_TYPES.map((type) => ({ id: type, text: t(`kind.${type}`) }))}
          chosen={form.type}
          onChoose={(type) => change({ type })}
        />
        <SelectRow
          label={t('folder')}
          options={[...(fallback ? [] : [{ id: '', text: t('firstFolder') }]), ...folderChoices(writable)]}
          chosen={folder}
          onChoose={(chosen) => update((now) => ({ ...now, folder: chosen }))}
          {...(home?.shared &&
            home.id !== folder && { note: t('othersLose', { name: shownFolderName(home.name) }) })}
        />
      </Rows>
      <EntryFields form={form} isNew={!item} onChange={change} />
      <ErrorLine error={task.error} />
      <div className="z-pair">
        <BigButton variant="ghost" onClick={onCancel}>
          {common('act.cancel')}
        </BigButton>
        <BigButton type="submit" busy={task.busy} onClick={() => save()}>
          {task.busy ? shared('saving') : common('act.save')}
        </BigButton>
      </div>
      {isAsking && (
        <Question
          title={t('newer.title')}
          text={t('newer.text')}
          no={t('leave.stay')}
          onNo={() => setAsking(false)}
          yes={
            <ConfirmButton about={[]} variant="bad" onClick={() => save(true)}>
              {t('newer.do')}
            </ConfirmButton>
          }
        />
      )}
    </div>
  )
}
