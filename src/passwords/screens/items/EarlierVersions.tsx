/*
 * Lists the earlier versions of an item, each with its time and the names of the fields that
 * differ from now. Choosing one opens a sheet with its whole content, from where it can be saved
 * back unless the item is read-only. Saving goes through the controller like an ordinary edit, and
 * the list is read from the controller again on each render.
 */
import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { More } from '#app/ui/More.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import type { EarlierEntry } from '#passwords/core/records/entryContent.ts'
import { changedFields } from '#passwords/core/records/entryContent.ts'
import type { ListedEntry } from '#passwords/core/vault/listEntries.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { useIsShown } from '#passwords/screens/parts/useIsShown.ts'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { useKovraT } from '#passwords/screens/texts.ts'

import { secretLabel } from './entryForm.ts'
import { EntryRows } from './EntryRows.tsx'
import { itemTime } from './itemTime.ts'
import { useItemsT } from './texts.ts'

export function EarlierVersions({ item, readOnly }: { item: ListedEntry; readOnly: boolean }) {
  const { controller } = useKovra()
  const t = useItemsT()
  const [shown, setShown] = useState<EarlierEntry>()
  const versions = controller.history(item.folder, item.id)
  // Hooks have to stay above this return, or their number would change once the first version
  // appears.
  if (versions.length === 0) return null
  // These keys must cover what changedFields can return, since the cast below hides a missing one,
  // which would join as an empty piece. The password's label follows the item's present kind, not
  // that of the version.
  const labels = {
    type: t('kind'),
    title: t('name'),
    urls: t('websites'),
    username: t('username'),
    password: t(secretLabel(item.entry.type)),
    totp: t('kind.totp'),
    notes: t('notes'),
    fields: t('extra'),
    tags: t('tags'),
    favorite: t('favorite'),
  }
  // Each version is compared with the present entry, not with the one after it. If title and
  // password differ, their two labels are joined by a dot.
  const differences = (version: EarlierEntry) =>
    (Object.keys(changedFields(item.entry, version.entry)) as (keyof typeof labels)[])
      .map((key) => labels[key])
      .join(' · ')
  return (
    <More title={t('earlier')}>
      <Rows>
        {versions.map((version, at) => (
          <Row
            key={at}
            name={itemTime(version.ts)}
            note={t('earlier.differs', { fields: differences(version) })}
            go
            onClick={() => setShown(version)}
          />
        ))}
      </Rows>
      {shown && (
        <Version item={item} version={shown} readOnly={readOnly} onClose={() => setShown(undefined)} />
      )}
    </More>
  )
}

function Version({
  item,
  version,
  readOnly,
  onClose,
}: {
  item: ListedEntry
  version: EarlierEntry
  readOnly: boolean
  onClose: () => void
}) {
  const { controller } = useKovra()
  const t = useItemsT()
  const shared = useKovraT()
  const { busy, error, run } = useTask({ insists: true })
  const isShown = useIsShown()
  // Passing the item's own id saves the old content onto this item instead of making a new one. If
  // saving throws, neither the announcement nor the closing happens, and the sheet stays open with
  // the error.
  const bringBack = async () => {
    await controller.saveEntry(item.folder, version.entry, item.id)
    announce(t('saved'))
    // The sheet may have been closed during the save. Calling onClose regardless could then close
    // another version opened since.
    if (isShown()) onClose()
  }
  return (
    <BottomSheet
      title={t('earlier.title', { time: itemTime(version.ts) })}
      className="kovra-sheet"
      onClose={onClose}
    >
      <EntryRows entry={version.entry} />
      <ErrorLine error={error} />
      {!readOnly && (
        <Footer>
          <BigButton busy={busy} onClick={() => run(bringBack)}>
            {busy ? shared('saving') : t('earlier.use')}
          </BigButton>
        </Footer>
      )}
    </BottomSheet>
  )
}
