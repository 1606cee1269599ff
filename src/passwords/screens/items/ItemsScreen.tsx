import { type Dispatch, type SetStateAction, useCallback, useEffect, useMemo, useState } from 'react'

import { ListDetail } from '#app/ui/ListDetail.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'

import { itemKey } from './entryForm.ts'
import { ItemEditor } from './ItemEditor.tsx'
import { ItemList } from './ItemList.tsx'
import { ItemView } from './ItemView.tsx'
import { LeaveQuestion } from './LeaveQuestion.tsx'
import { type OpenEditor, isChanged, openEditor } from './openEditor.ts'
import { useItemsT } from './texts.ts'

/** The editor is held above the tabs: what is typed outlasts a look at another one, and a lock. */
export function ItemsScreen({
  editor,
  onEditor,
}: {
  editor: OpenEditor | undefined
  onEditor: Dispatch<SetStateAction<OpenEditor | undefined>>
}) {
  const { controller, state } = useKovra()
  const { entries, folders, autofillSave } = state
  const t = useItemsT()
  const [chosenFolder, setChosenFolder] = useState('')
  const [selected, setSelected] = useState<string>()
  const folder = folders.some(({ id }) => id === chosenFolder) ? chosenFolder : ''
  const edit = useCallback(
    (editing: Parameters<typeof openEditor>[0]) => {
      if (!editing.item) setSelected(undefined)
      onEditor(openEditor(editing, folder))
    },
    [folder, onEditor],
  )
  const isEditing = editor !== undefined
  useEffect(() => {
    if (isEditing || !autofillSave) return undefined
    // Taking changes the controller's state, so it waits until this render is over.
    const timer = setTimeout(() => {
      const captured = controller.takeAutofillSave()
      if (captured) edit({ captured })
    })
    return () => clearTimeout(timer)
  }, [autofillSave, isEditing, controller, edit])

  const item = useMemo(() => entries.find((one) => itemKey(one) === selected), [entries, selected])
  const show = (key: string | undefined) => {
    onEditor(undefined)
    setSelected(key)
  }
  const [leaving, setLeaving] = useState<{ from: OpenEditor; go: () => void }>()
  const leave = (go: () => void) => (editor && isChanged(editor) ? setLeaving({ from: editor, go }) : go())
  const back = () => leave(() => show(editor ? selected : undefined))
  const detail = editor ? (
    <ItemEditor key={editor.id} editor={editor} onEditor={onEditor} onSaved={setSelected} onCancel={back} />
  ) : (
    item && <ItemView key={selected} item={item} onEdit={() => edit({ item })} onBack={back} />
  )
  return (
    <>
      <ListDetail
        list={
          <ItemList
            folder={folder}
            onFolder={setChosenFolder}
            selected={selected}
            onSelect={(key) => leave(() => show(key))}
            onNew={() => leave(() => edit({}))}
          />
        }
        detail={detail}
        placeholder={<p className="z-text">{t('pick')}</p>}
        onBack={back}
      />
      {leaving && leaving.from === editor && (
        <LeaveQuestion
          onStay={() => setLeaving(undefined)}
          onLeave={() => {
            setLeaving(undefined)
            leaving.go()
          }}
        />
      )}
    </>
  )
}
