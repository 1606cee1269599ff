import { useMemo, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { LongList } from '#app/ui/LongList.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { searchEntries } from '#passwords/core/tools/searchEntries.ts'
import type { ListedEntry } from '#passwords/core/vault/listEntries.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { folderChoices, shownFolderName } from '#passwords/screens/parts/names.ts'
import { FoldersDialog } from '#passwords/screens/sharing/FoldersDialog.tsx'
import { saidText } from '#passwords/session/said.ts'

import { itemKey } from './entryForm.ts'
import { Initial } from './Initial.tsx'
import { useItemsT } from './texts.ts'

export function ItemList({
  folder,
  onFolder,
  selected,
  onSelect,
  onNew,
}: {
  /** Empty for all folders. */
  folder: string
  onFolder: (id: string) => void
  selected: string | undefined
  onSelect: (key: string) => void
  onNew: () => void
}) {
  const { controller, state } = useKovra()
  const { entries, folders, syncing, syncError, lastSync } = state
  const t = useItemsT()
  const common = useCommonT()
  const [search, setSearch] = useState('')
  const [managing, setManaging] = useState(false)
  const found = useMemo(
    () => searchEntries(entries, search).filter((item) => !folder || item.folder === folder),
    [entries, search, folder],
  )
  const row = (item: ListedEntry) => {
    const { title, username, type, favorite } = item.entry
    const key = itemKey(item)
    const shared = folders.find((one) => one.shared && one.id === item.folder)
    return (
      <Row
        key={key}
        mark={<Initial title={title} />}
        name={
          <>
            {favorite && <Icon name="star" size={13} filled className="kovra-star" />}
            {title || t('noName')}
          </>
        }
        note={(username || t(`kind.${type}`)) + (shared ? ` · ${shownFolderName(shared.name)}` : '')}
        current={key === selected}
        onClick={() => onSelect(key)}
      />
    )
  }
  const nothing = () => {
    if (entries.length > 0 && !search.trim()) return <p className="z-text">{t('emptyFolder')}</p>
    if (entries.length > 0)
      return (
        <>
          <p className="z-text">{t(folder ? 'noMatchHere' : 'noMatch', { search })}</p>
          {folder && <Button onClick={() => onFolder('')}>{t('allFolders')}</Button>}
        </>
      )
    // A vault that was just recovered isn't empty, only not read yet.
    if (syncing || (lastSync === null && !syncError))
      return (
        <>
          <p className="z-text">{t('reading')}</p>
          <GhostRows />
        </>
      )
    if (lastSync !== null) return <Empty title={t('empty')} text={t('empty.text')} />
    return (
      <Empty title={t('unread')} text={joinSentences(syncError && saidText(syncError), t('unread.text'))}>
        <BigButton onClick={() => void controller.sync()}>{common('act.tryAgain')}</BigButton>
      </Empty>
    )
  }
  return (
    <>
      <div className="kovra-line">
        <TextField
          label={t('search.label')}
          hideLabel
          placeholder={t('search')}
          icon="search"
          inputMode="search"
          verbatim
          purpose="text"
          value={search}
          onChange={setSearch}
        />
        <Button icon="plus" onClick={onNew}>
          {t('new')}
        </Button>
      </div>
      <div className="kovra-line">
        <Rows>
          <SelectRow
            label={t('folder')}
            options={[{ id: '', text: t('allFolders') }, ...folderChoices(folders)]}
            chosen={folder}
            onChoose={onFolder}
          />
        </Rows>
        <IconButton raised icon="folder" label={t('manageFolders')} onClick={() => setManaging(true)} />
      </div>
      {found.length === 0 ? (
        nothing()
      ) : (
        <Rows label={t('list')}>
          <LongList items={found}>{row}</LongList>
        </Rows>
      )}
      {managing && <FoldersDialog onClose={() => setManaging(false)} />}
    </>
  )
}
