/*
 * Frames the unlocked vault: banners on top, the tabs, and the screen of the chosen tab. The open
 * editor and a copied password live here and not in the screens, because changing tabs unmounts a
 * screen. Both are restored from the controller at the first render and handed back to it after
 * changes, which lets them outlast a lock. Restored work that turns out to be saved already is
 * dropped during rendering, before any screen shows it.
 */
import { useEffect, useRef, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { GeneratorPage } from '#passwords/screens/generator/Generator.tsx'
import { ImportScreen } from '#passwords/screens/import/ImportScreen.tsx'
import { ItemsScreen } from '#passwords/screens/items/ItemsScreen.tsx'
import {
  type OpenEditor,
  hasLanded,
  isChanged,
  keptCopy,
  keptEditor,
  textToKeep,
} from '#passwords/screens/items/openEditor.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { shortId, shownFolderName } from '#passwords/screens/parts/names.ts'
import { RetryRecovery } from '#passwords/screens/parts/RetryRecovery.tsx'
import { StepBack } from '#app/ui/StepBack.tsx'
import { SettingsScreen } from '#passwords/screens/settings/SettingsScreen.tsx'
import { SharingScreen } from '#passwords/screens/sharing/SharingScreen.tsx'
import { useKovraT } from '#passwords/screens/texts.ts'
import { saidText } from '#passwords/session/said.ts'

/**
 * The order here is the order of the tabs. Each key also forms the name of its text, such as
 * tab.items, so a new entry needs a text too.
 */
const TABS = {
  items: { icon: 'key', Screen: ItemsScreen },
  generator: { icon: 'dice', Screen: GeneratorPage },
  sharing: { icon: 'share', Screen: SharingScreen },
  import: { icon: 'upload', Screen: ImportScreen },
  settings: { icon: 'settings', Screen: SettingsScreen },
} as const

type TabId = keyof typeof TABS

/** Everything that shows a secret is below this, and leaves the page with it at a lock. */
export function UnlockedShell({
  onTyped,
  onClose,
}: {
  onTyped: (isTyped: boolean) => void
  onClose: () => void
}) {
  const { controller, state } = useKovra()
  const { autofillSave, changingMembers, entries, folders, grants, ignored, recoveryLive, stoppedImport } =
    state
  const t = useKovraT()
  const common = useCommonT()
  const [tab, setTab] = useState<TabId>('items')
  const [seenCapture, setSeenCapture] = useState(autofillSave)
  // Setting state while rendering makes React start over before the screens are drawn. The
  // comparison with the last seen value ends the loop, and keeps a later choice of tab from being
  // overruled by the same capture. When a capture goes away, only the seen value changes and the
  // tab stays.
  if (autofillSave !== seenCapture) {
    setSeenCapture(autofillSave)
    if (autofillSave) setTab('items')
  }
  // Read in the first render, before the effect below hands the controller its new value. The
  // object is kept so that the restored editor can be told from one opened or changed later.
  const [kept] = useState(() => keptEditor(controller.typed()))
  const [editor, setEditor] = useState(kept)
  // For a move from folder A to B, a copy still in A means not saved, even if B has one too. With
  // B's copy alone, the content decides. A new item has no old folder, so every copy passes the
  // first test. Without any copy the answer is no.
  const isSaved = (one: OpenEditor) => {
    const copies = entries.filter(({ id }) => id === one.id)
    // A lock in the middle of a move leaves a copy in the old folder, too. Saving again takes it away.
    const isMoved =
      one.item?.folder === one.folder || copies.every(({ folder }) => folder !== one.item?.folder)
    // Earlier versions count as well: a save that arrived and was then overwritten elsewhere is
    // still a save.
    return isMoved && copies.some((now) => hasLanded(one, [now, ...controller.history(now.folder, now.id)]))
  }
  // Saved again, it would undo what another device has changed since.
  if (kept && editor === kept && isSaved(kept)) setEditor(undefined)
  const [copied, setCopied] = useState(() => keptCopy(controller.typed()))
  // A copied password needs no keeping once an entry holds it.
  if (copied !== undefined && entries.some(({ entry }) => entry.password === copied)) setCopied(undefined)
  const isTyped = editor !== undefined && isChanged(editor)
  // The cleanup reports false when the shell goes away, so the parent isn't left believing that
  // text is still open.
  useEffect(() => {
    onTyped(isTyped)
    return () => onTyped(false)
  }, [isTyped, onTyped])
  // A lock may stop the item between two folders. A captured login is in no queue any more.
  const isMoving = editor?.item !== undefined && editor.folder !== editor.item.folder
  // Wider than isTyped: an editor with no changed text is kept too if it moves an item or holds a
  // captured login. Only isTyped is reported to the parent and brings the step back to the items
  // tab.
  const isKept = isTyped || isMoving || editor?.captured !== undefined
  // Runs after each change to the editor or the copy. With nothing worth keeping it passes
  // undefined, which replaces what was handed over before.
  useEffect(() => {
    controller.keepTyped(textToKeep(isKept ? editor : undefined, copied))
  }, [controller, editor, isKept, copied])
  const main = useRef<HTMLElement>(null)
  // The scrolling element is an ancestor outside this component, so a new tab would otherwise open
  // at the old one's position. Without such a panel nothing happens.
  useEffect(() => {
    main.current?.closest('.z-panel')?.scrollTo?.(0, 0)
  }, [tab])

  const { Screen } = TABS[tab]
  // Decides between two wordings of the import banner. Rows 3 and 7 are listed as "3, 7"; without
  // this value the general text is used.
  const unreadRows = stoppedImport?.unreadRows
  const count = grants.length
  // The screen isn't given the copied password while the open editor's form holds the same one.
  // The state keeps it all the same, so it is offered again if the form changes or is closed.
  return (
    <>
      {!recoveryLive && <RecoveryBanner />}
      {stoppedImport && (
        <Banner
          kind="warn"
          title={t(unreadRows ? 'import.rows.title' : 'import.title')}
          action={
            <>
              <Button intent="plain" onClick={() => void controller.forgetStoppedImport()}>
                {t('moved.notNow')}
              </Button>
              {tab !== 'import' && <Button onClick={() => setTab('import')}>{t('tab.import')}</Button>}
            </>
          }
        >
          {unreadRows
            ? t('import.rows', { ...stoppedImport, rows: unreadRows.join(', ') })
            : t('import.text', stoppedImport)}
        </Banner>
      )}
      {/* Otherwise the screen that began it says so. */}
      {changingMembers === 0 &&
        folders.map(
          ({ id, name, pending }) =>
            pending?.items && (
              <Banner
                key={id}
                kind="info"
                title={t('sharing.title', { name: shownFolderName(name) })}
                // By itself Kovra posts only what others pay for. There, the person can go on with it.
                action={
                  tab !== 'sharing' && (
                    <Button intent="ghost" onClick={() => setTab('sharing')}>
                      {t('tab.sharing')}
                    </Button>
                  )
                }
              >
                {t('sharing.text', pending.items)}
              </Banner>
            ),
        )}
      {ignored.map(({ folder, folderName, writer }) => (
        <Banner
          key={folder + writer}
          kind="warn"
          title={t('ignored.title', { writer: shortId(writer), folder: shownFolderName(folderName) })}
          action={
            <Button intent="ghost" onClick={() => void controller.forgetIgnored(folder, writer)}>
              {common('act.close')}
            </Button>
          }
        >
          {t('ignored.text')}
        </Banner>
      ))}
      {count > 0 && tab !== 'sharing' && (
        <Banner
          kind="info"
          title={count === 1 ? t('grants.one') : t('grants.many', { count })}
          action={
            <Button intent="ghost" onClick={() => setTab('sharing')}>
              {t('review')}
            </Button>
          }
        />
      )}
      <nav className="kovra-nav" aria-label="Kovra" data-at-foot>
        {(Object.keys(TABS) as TabId[]).map((id) => (
          <button
            key={id}
            className="z-tab"
            type="button"
            aria-current={id === tab ? 'page' : undefined}
            onClick={() => setTab(id)}
          >
            <Icon name={TABS[id].icon} small />
            <span>{t(`tab.${id}`)}</span>
            {id === 'sharing' && count > 0 && (
              <b role="img" aria-label={t('grants.waiting', { count })}>
                {count}
              </b>
            )}
          </button>
        ))}
      </nav>
      <section ref={main} className="kovra-main" aria-label={t(`tab.${tab}`)}>
        <Screen
          editor={editor}
          onEditor={setEditor}
          copied={editor?.form.password === copied ? undefined : copied}
          onCopied={setCopied}
          onClose={onClose}
        />
      </section>
      {isTyped && tab !== 'items' && <StepBack onBack={() => setTab('items')} />}
    </>
  )
}

/**
 * Without a recorded error the banner has only the general text; with one, the reason of the last
 * try is added after a space. The retry button is there in both cases.
 */
function RecoveryBanner() {
  const { recoveryError } = useKovra().state
  const t = useKovraT()
  // Every new vault is here for a moment while its slot is posted: red is kept for a failure.
  return (
    <Banner kind={recoveryError ? 'bad' : 'warn'} title={t('recovery.title')} action={<RetryRecovery />}>
      {t('recovery.text')}
      {recoveryError && ` ${t('recovery.lastTry', { reason: saidText(recoveryError) })}`}
    </Banner>
  )
}
