import { useCallback, useEffect, useMemo, useState } from 'react'

import { ListDetail } from '#app/ui/ListDetail.tsx'
import type { Entry } from '#passwords/core/records/entry.ts'
import type { ListedEntry } from '#passwords/core/vault/listEntries.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'

import { itemKey } from './entryForm.ts'
import { ItemEditor } from './ItemEditor.tsx'
import { ItemList } from './ItemList.tsx'
import { ItemView } from './ItemView.tsx'
import { useItemsT } from './texts.ts'

/** `item` is held as it was when the editor opened: a sync meanwhile leaves the form alone. */
interface Editing {
  readonly item?: ListedEntry
  readonly captured?: Entry
}

export function ItemsScreen() {
  const { controller, state } = useKovra()
  const { entries, folders, autofillSave } = state
  const t = useItemsT()
  const [chosenFolder, setChosenFolder] = useState('')
  const [selected, setSelected] = useState<string>()
  const [editor, setEditor] = useState<Editing & { opening: number }>()
  const edit = useCallback((editing: Editing) => {
    if (!editing.item) setSelected(undefined)
    setEditor((before) => ({ ...editing, opening: (before?.opening ?? 0) + 1 }))
  }, [])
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

  const folder = folders.some(({ id }) => id === chosenFolder) ? chosenFolder : ''
  const item = useMemo(() => entries.find((one) => itemKey(one) === selected), [entries, selected])
  const show = (key: string | undefined) => {
    setEditor(undefined)
    setSelected(key)
  }
  const back = () => show(editor ? selected : undefined)
  const detail = editor ? (
    <ItemEditor
      key={editor.opening}
      item={editor.item}
      captured={editor.captured}
      defaultFolder={folder}
      onDone={show}
      onCancel={back}
    />
  ) : (
    item && <ItemView key={selected} item={item} onEdit={() => edit({ item })} onBack={back} />
  )
  return (
    <ListDetail
      list={
        <ItemList
          folder={folder}
          onFolder={setChosenFolder}
          selected={selected}
          onSelect={show}
          onNew={() => edit({})}
        />
      }
      detail={detail}
      placeholder={<p className="z-text">{t('pick')}</p>}
      onBack={back}
    />
  )
}
