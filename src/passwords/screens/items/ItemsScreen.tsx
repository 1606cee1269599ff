import { type Dispatch, type SetStateAction, useCallback, useEffect, useMemo, useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { ListDetail } from '#app/ui/ListDetail.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { StepBack } from '#app/ui/StepBack.tsx'

import { itemKey } from './entryForm.ts'
import { ItemEditor } from './ItemEditor.tsx'
import { ItemList } from './ItemList.tsx'
import { ItemView } from './ItemView.tsx'
import { LeaveQuestion } from './LeaveQuestion.tsx'
import { type OpenEditor, isChanged, openEditor, takesPassword } from './openEditor.ts'
import { useItemsT } from './texts.ts'

/** The editor is held above the tabs: what is typed outlasts a look at another one, and a lock. */
export function ItemsScreen({
  editor,
  onEditor,
  copied,
  onCopied,
  onClose,
}: {
  editor: OpenEditor | undefined
  onEditor: Dispatch<SetStateAction<OpenEditor | undefined>>
  /** A password from the generator that no item has yet. */
  copied: string | undefined
  onCopied: (password: undefined) => void
  /** Closes Kovra, unless something would be lost. */
  onClose: () => void
}) {
  const { controller, state } = useKovra()
  const { entries, folders, autofillSave, saving } = state
  const t = useItemsT()
  const [chosenFolder, setChosenFolder] = useState('')
  const [selected, setSelected] = useState<string>()
  /** Somebody who can't save now needs their other passwords all the same. */
  const [isAside, setAside] = useState(false)
  const folder = folders.some(({ id }) => id === chosenFolder) ? chosenFolder : ''
  const edit = useCallback(
    (editing: Parameters<typeof openEditor>[0]) => {
      if (!editing.item) setSelected(undefined)
      setAside(false)
      // A captured login comes by itself, whatever folder is being looked at: that one may be shared.
      onEditor(openEditor(editing, editing.captured ? '' : folder))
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
  const [leaving, setLeaving] = useState<{ from: OpenEditor; go: () => void; look?: () => void }>()
  const leave = (go: () => void, look?: () => void) => {
    // A captured login is nowhere else any more.
    if (!editor || !(editor.captured || isChanged(editor))) return go()
    if (saving === 0 || !look) return setLeaving({ from: editor, go, ...(look && { look }) })
    // What is being saved is offered again where that fails.
    setAside(true)
    look()
  }
  const select = (key: string | undefined) => {
    const show = () => setSelected(key)
    if (isAside) show()
    else leave(() => (onEditor(undefined), show()), show)
  }
  /** Unless the person has gone to another item during the save. */
  const showSaved = (key: string) => setSelected((now) => (now === selected ? key : now))
  const isOpen = editor !== undefined && !isAside
  const back = () => select(isOpen ? selected : undefined)
  const detail = isOpen ? (
    <ItemEditor key={editor.id} editor={editor} onEditor={onEditor} onSaved={showSaved} onCancel={back} />
  ) : (
    item && <ItemView key={selected} item={item} onEdit={() => leave(() => edit({ item }))} onBack={back} />
  )
  const placeCopied = (password: string) => {
    const place = () => onEditor((now) => now && { ...now, form: { ...now.form, password } })
    if (isOpen && takesPassword(editor)) place()
    else leave(() => (edit({}), place()))
  }
  const answer = (then?: () => void) => {
    setLeaving(undefined)
    then?.()
  }
  return (
    <>
      {copied !== undefined && (
        <Banner
          kind="info"
          title={t('copied')}
          action={
            <>
              <Button intent="plain" onClick={() => onCopied(undefined)}>
                {t('leave.do')}
              </Button>
              <Button onClick={() => placeCopied(copied)}>{t('copied.do')}</Button>
            </>
          }
        />
      )}
      <ListDetail
        list={
          <>
            {editor && isAside && saving === 0 && (
              <Banner
                kind="info"
                title={t('aside')}
                action={<Button onClick={() => setAside(false)}>{t('leave.stay')}</Button>}
              />
            )}
            <ItemList
              folder={folder}
              onFolder={setChosenFolder}
              selected={selected}
              onSelect={select}
              onNew={() => leave(() => edit({}))}
            />
          </>
        }
        detail={detail}
        placeholder={entries.length > 0 && <p className="z-text">{t('pick')}</p>}
        onBack={back}
      />
      {/* From the list, a step back leaves Kovra. */}
      {saving > 0 && !detail && <StepBack onBack={onClose} />}
      {leaving && leaving.from === editor && (
        <LeaveQuestion
          onStay={() => answer(() => setAside(false))}
          onLook={leaving.look && (() => answer(() => (setAside(true), leaving.look?.())))}
          onLeave={() => answer(leaving.go)}
        />
      )}
    </>
  )
}
