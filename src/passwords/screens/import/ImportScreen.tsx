/*
 * Imports logins from a CSV file in two steps: open reads the file into a preview, and start hands
 * that preview to the controller. A run that saves everything replaces the preview with a summary
 * of what was not taken over. One that stops short leaves the remaining entries in the preview, so
 * the same button carries on with them. Progress comes from state.importing, which also disables
 * the file and folder choices during a run.
 */
import { KovraFault } from '#passwords/core/KovraFault.ts'
import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { FileField } from '#app/ui/FileField.tsx'
import { More } from '#app/ui/More.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Progress } from '#app/ui/Progress.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { attempt } from '#lib/attempt.ts'
import { bytesToUtf8 } from '#lib/encoding/utf8.ts'
import type { CsvImport } from '#passwords/core/tools/importCsv.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { bold } from '#passwords/screens/parts/bold.tsx'
import { Heading } from '#passwords/screens/parts/Heading.tsx'
import { folderChoices } from '#passwords/screens/parts/names.ts'
import { useIsShown } from '#passwords/screens/parts/useIsShown.ts'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'
import { useKovraT } from '#passwords/screens/texts.ts'
import type { ImportResult } from '#passwords/session/runImport.ts'
import { saidText } from '#passwords/session/said.ts'

import { useImportT } from './texts.ts'

/**
 * This is 20,971,520 bytes. A file of exactly this size still passes, and the check comes before
 * the file is read into memory.
 */
const MAX_FILE_BYTES = 20 * 1024 * 1024
/**
 * With 25 skipped rows, 20 are listed and one last line counts the other 5.
 */
const SKIPPED_SHOWN = 20
/**
 * The generic format has no name here; Findings takes its text from the translations instead.
 */
const FORMAT_NAMES = {
  chrome: 'Chrome / Edge / Brave',
  bitwarden: 'Bitwarden',
  '1password': '1Password',
  lastpass: 'LastPass',
}

export function ImportScreen() {
  const { controller, state } = useKovra()
  const t = useImportT()
  const shared = useKovraT()
  const task = useTask()
  // Holds what is still to be imported, and is undefined before a file is read and after a
  // complete run.
  const [preview, setPreview] = useState<CsvImport>()
  const [keepFolders, setKeepFolders] = useState(true)
  // An empty id stands for the first option, target.new, rather than for a missing choice.
  const [chosenFolder, setChosenFolder] = useState('')
  // The outcome of a run that fell short, kept for the banner until another file is opened or a
  // new run starts.
  const [unfinished, setUnfinished] = useState<ImportResult>()
  /** What the file still holds alone, for whoever is about to delete it. */
  const [imported, setImported] = useState<CsvImport & { readonly count: number }>()
  // Asked only once a run has ended, because the user may have left this screen while it was going
  // on.
  const isShown = useIsShown()
  const { importing } = state
  // Folders without the right to write are not offered as a target.
  const writable = state.folders.filter(({ rights }) => rights === 'write')
  // Another device may have deleted it since.
  const folderId = writable.some(({ id }) => id === chosenFolder) ? chosenFolder : ''

  const open = (file: File | undefined) =>
    file &&
    task.run(async () => {
      // Earlier results go first, so a file that then fails to open doesn't leave the last file's
      // preview and its start button on the screen.
      setUnfinished(undefined)
      setPreview(undefined)
      setImported(undefined)
      if (file.size > MAX_FILE_BYTES)
        throw new KovraFault('bigFile', 'that file is over 20 MB. Export fewer items at a time')
      const bytes = new Uint8Array(await file.arrayBuffer())
      // A failed decoding becomes undefined and then a fault with its own text. The test is
      // against undefined, so an empty text still goes on to previewImport.
      const text = attempt(() => bytesToUtf8(bytes))
      if (text === undefined) throw new KovraFault('notUtf8File', "that file isn't UTF-8")
      setPreview(controller.previewImport(text))
    })
  // Takes the preview as an argument and passes the target along. A thrown error reaches the
  // surrounding task, whereas a failure reported in the result is handled below.
  const start = async (csv: CsvImport) => {
    setUnfinished(undefined)
    const result = await controller.runImport(csv, { keepFolders, folderId })
    // Both tests are needed: a run that was stopped may carry no error and still have saved fewer
    // than its total.
    const isWhole = !result.error && result.saved === result.total
    // Only the entries are replaced, so the skipped rows and left-out columns stay visible. If 40
    // of 100 were saved and rest holds the other 60, the button then offers 60.
    setPreview(isWhole ? undefined : { ...csv, entries: result.rest })
    if (isWhole) {
      const { length: skipped } = csv.skipped
      const { saved: count } = result
      // The preview is gone by now, so its lists are kept here to show which rows and columns
      // exist only in the file.
      setImported({ ...csv, count })
      if (skipped === 0) announce(t('done', { count }))
      else announce(t('done.skipped', { count, skipped }), 'alert')
    } else if (isShown()) setUnfinished(result)
    else {
      // The banner would go unseen once the user has left, so the outcome is announced and handed
      // to the controller.
      announce(t('partly', { saved: result.saved, total: result.total }), 'alert')
      controller.showStoppedImport(result)
    }
  }

  // Counts what is left to import, not the rows of the file. At zero the start button is disabled.
  const total = preview?.entries.length ?? 0
  // One entry with a folder is enough to offer keeping folders. If that is ticked, the target is
  // labelled as being for the rest only.
  const hasFolders = preview?.entries.some(({ folder }) => folder) ?? false
  return (
    <div className="kovra-page">
      <Heading text={t('text')}>{shared('tab.import')}</Heading>
      {!state.recoveryLive && (
        <Banner kind="warn" title={t('waits')}>
          {t('waits.text')}
        </Banner>
      )}
      <fieldset className="z-group" disabled={importing !== null}>
        <FileField
          label={t('file')}
          note={t('file.hint')}
          error={task.error}
          choose={t('file.choose')}
          accept=".csv,text/csv"
          file={undefined}
          onChange={open}
        />
        {preview && (
          <>
            <Findings preview={preview} />
            <NotImported {...preview} title={t('skipped')} />
            {hasFolders && (
              <Check checked={keepFolders} onChange={setKeepFolders}>
                {t('keepFolders')}
              </Check>
            )}
            <Rows>
              <SelectRow
                label={t(hasFolders && keepFolders ? 'target.rest' : 'target.all')}
                options={[{ id: '', text: t('target.new') }, ...folderChoices(writable)]}
                chosen={folderId}
                onChoose={setChosenFolder}
              />
            </Rows>
            <p className="z-note">{t('slow')}</p>
          </>
        )}
      </fieldset>
      {imported && (
        <>
          {imported.skipped.length > 0 && (
            <Notice icon="warn">
              {t('done.skipped', { count: imported.count, skipped: imported.skipped.length })}
            </Notice>
          )}
          <NotImported {...imported} title={t('skipped.past')} />
        </>
      )}
      {unfinished && (
        <Banner
          kind={unfinished.error ? 'bad' : 'info'}
          title={t('partly', { saved: unfinished.saved, total: unfinished.total })}
        >
          {unfinished.error ? t('failed', { reason: saidText(unfinished.error) }) : t('stopped')}
        </Banner>
      )}
      {importing && (
        <div className="z-group">
          <Progress label={t('progress')} percent={(100 * importing.saved) / importing.total} />
          <div className="kovra-line">
            <p className="z-note">{t('progress.count', { done: importing.saved, total: importing.total })}</p>
            <Button intent="ghost" onClick={() => controller.stopImport()}>
              {t('stop')}
            </Button>
          </div>
        </div>
      )}
      {preview && !importing && (
        <BigButton disabled={total === 0} onClick={() => task.run(() => start(preview))}>
          {t('start', { count: total })}
        </BigButton>
      )}
    </div>
  )
}

function Findings({ preview: { format, entries, skipped } }: { preview: CsvImport }) {
  const t = useImportT()
  const found = { count: entries.length, source: format === 'generic' ? t('generic') : FORMAT_NAMES[format] }
  return (
    <p className="z-text">
      {bold(
        skipped.length > 0 ? t('found.skipped', { ...found, skipped: skipped.length }) : t('found', found),
      )}
    </p>
  )
}

/**
 * Serves both before a run and after it, with a title to suit. When nothing was skipped or left
 * out it shows nothing.
 */
function NotImported({
  title,
  skipped,
  leftOut,
}: Pick<CsvImport, 'skipped' | 'leftOut'> & { title: string }) {
  const t = useImportT()
  return (
    <>
      {skipped.length > 0 && (
        <More title={title}>
          <ul className="z-note">
            {skipped.slice(0, SKIPPED_SHOWN).map(({ row, reason }) => (
              <li key={row}>{t('skipped.row', { row, reason: kovraErrorText(reason) })}</li>
            ))}
            {skipped.length > SKIPPED_SHOWN && (
              <li>{t('skipped.more', { count: skipped.length - SKIPPED_SHOWN })}</li>
            )}
          </ul>
        </More>
      )}
      {leftOut.length > 0 && <Notice icon="warn">{t('leftOut', { columns: leftOut.join(', ') })}</Notice>}
    </>
  )
}
