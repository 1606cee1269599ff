import './settings.css'

import { useLayoutEffect, useEffect, useRef, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'

import { type PageId, PAGES } from './pages.tsx'
import { SECTIONS } from './sections.tsx'
import type { SettingsHost } from './SettingsHost.ts'
import { useSettingsT } from './texts.ts'

type Sought = PageId | 'safety'

export function SettingsPanel({
  embedded = false,
  onBack,
  sought,
  ...host
}: SettingsHost & {
  /** Inside a tab or a sheet, which has its own way out. */
  embedded?: boolean
  /** What the person looks for: the entry of a page, or a section. */
  sought?: Sought | undefined
  /** Leads from the list of sections to what the settings stand in. */
  onBack?: () => void
}) {
  const name = usePanelName()('settings')
  if (embedded) return <Pages {...host} sought={sought} onBack={onBack} />
  return (
    <Panel wide label={name} onClose={host.onClose}>
      <Pages {...host} closable />
    </Panel>
  )
}

function Pages({
  closable = false,
  onBack,
  sought,
  ...host
}: SettingsHost & { closable?: boolean; onBack?: (() => void) | undefined; sought?: Sought | undefined }) {
  const t = useSettingsT()
  const name = usePanelName()('settings')
  const { has } = usePanels()
  const [page, open] = useState<PageId>()
  const place = usePlaceOf(page, sought)
  useEffect(() => {
    // Another tab may have changed them. Where they can't be read, the present ones stay.
    useSettingsStore
      .getState()
      .load()
      .catch(() => undefined)
  }, [])
  if (!page) {
    return (
      <div ref={place} className="z-settings" tabIndex={-1}>
        <PanelBar title={name} onBack={onBack} onClose={closable ? host.onClose : undefined} />
        <div>
          {SECTIONS.map((part, at) => (
            <div key={at} className="z-settings__sections">
              {part
                .filter(({ of }) => !of || has(of))
                .map(({ id, Draw }) => (
                  <Draw key={id} {...host} open={open} />
                ))}
            </div>
          ))}
        </div>
      </div>
    )
  }
  const { title, narrow, Page } = PAGES[page]
  return (
    <div ref={place} className={`z-settings ${narrow ? 'z-settings--narrow' : ''}`} tabIndex={-1}>
      <PanelBar title={t(title)} onBack={() => open(undefined)} />
      <Page onClose={host.onClose} onShell={host.onShell} />
    </div>
  )
}

/** A page begins at its top; on the way back the keyboard stands where it left. */
function usePlaceOf(page: PageId | undefined, sought: Sought | undefined) {
  const place = useRef<HTMLDivElement>(null)
  const last = useRef(sought)
  useLayoutEffect(() => {
    const opener = last.current && document.getElementById(`settings-${last.current}`)
    if (opener) opener.focus()
    else {
      place.current?.focus({ preventScroll: true })
      // What stands above the settings stays in sight where it can.
      if (page && place.current && place.current.getBoundingClientRect().top < 0)
        place.current.scrollIntoView()
    }
    last.current = page
  }, [page])
  return place
}
