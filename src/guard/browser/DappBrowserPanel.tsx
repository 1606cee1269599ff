/*
 * Renders the start page and offers four ways to a web address: the typed field, the featured
 * sites, the recent pages and the app directory. They all end in `open`, which records the page,
 * hands it to the browser and closes the panel. A load that fails comes back through the shared
 * browser store, whose error text is shown under the field. The list of connected sites reads the
 * same store, and ending a connection there changes the store, which redraws the list.
 */
import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { hasInAppBrowser } from '#app/session/platform/nativeShell.ts'
import { Button } from '#app/ui/Button.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { FEATURED_SITES } from '#config/deployment/connections.ts'
import { MONAD_APPS } from '#guard/apps/appDirectory.ts'
import { useAppsT } from '#guard/apps/texts.ts'
import { ConnectionRow } from '#guard/screens/ConnectionRow.tsx'

import { addBrowserRecent, hostOf, loadBrowserRecents } from './browserRecents.ts'
import { openBrowser } from './dappBrowser.ts'
import { disconnectOrigin } from './disconnectOrigin.ts'
import { normaliseBrowserInput } from './normaliseBrowserInput.ts'
import { useBrowserT } from './texts.ts'
import { useDappBrowser } from './useDappBrowser.ts'

/** The start page of the in-app browser. */
export function DappBrowserPanel({ onClose }: PanelProps<'browser'>) {
  const t = useBrowserT()
  const title = usePanelName()('browser')
  const appsT = useAppsT()
  // A failed load leaves its text in the store, so it is still there when the person comes back to
  // this panel. The next page opened in the native browser clears it.
  const error = useDappBrowser((state) => state.error)
  const [typed, setTyped] = useState('')
  // The function is passed, not called, so storage is read once when the panel mounts. A page
  // opened from here shows up the next time, as `open` closes the panel.
  const [recents] = useState(loadBrowserRecents)

  const open = (url: string) => {
    addBrowserRecent(url)
    openBrowser(url)
    onClose()
  }
  // Undefined for a blank field. Other text gives an address: "shop.example/cart" becomes that
  // site over https, and "two words" becomes a search.
  const address = normaliseBrowserInput(typed)
  // One value steers both Enter and the button, so a blank field can't open a page by either.
  const go = address ? () => open(address) : undefined

  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      <p className="z-note">{t(hasInAppBrowser() ? 'browser.intro' : 'browser.unsupported')}</p>
      <TextField
        verbatim
        purpose="text"
        hideLabel
        inputMode="url"
        label={t('browser.placeholder')}
        placeholder={t('browser.placeholder')}
        value={typed}
        onChange={setTyped}
        onEnter={go}
        after={
          <Button disabled={!go} onClick={() => go?.()}>
            {t('browser.go')}
          </Button>
        }
      />
      {error && <Notice tone="bad">{error}</Notice>}
      <Section title={t('browser.startHere')}>
        <Rows>
          {FEATURED_SITES.map(({ name, url, note }) => (
            <Row key={url} icon="globe" name={name} note={t(note)} go onClick={() => open(url)} />
          ))}
        </Rows>
      </Section>
      {recents.length > 0 && (
        <Section title={t('browser.recent')}>
          <Choices
            label={t('browser.recent')}
            choices={recents.map(({ url }) => ({ id: url, text: hostOf(url)?.replace(/^www\./, '') ?? url }))}
            chosen={undefined}
            onChoose={open}
          />
        </Section>
      )}
      <Section title={t('browser.monadApps')}>
        <Rows>
          {MONAD_APPS.map(({ name, url, category, blurb }) => (
            <Row
              key={url}
              icon="explore"
              name={
                <>
                  {name} <Tag>{appsT(`apps.category.${category}`)}</Tag>
                </>
              }
              note={appsT(blurb)}
              go
              onClick={() => open(url)}
            />
          ))}
        </Rows>
      </Section>
      <ConnectedSites />
    </Panel>
  )
}

function ConnectedSites() {
  const t = useBrowserT()
  const connections = useDappBrowser((state) => state.connections)
  // An origin can have a record without an account, because `openBrowser` may store just a
  // starting network for it. Such records are dropped here.
  const sites = Object.entries(connections).flatMap(
    ([origin, { evmAccounts, solanaAccount, nearAccount }]) => {
      // Each place holds a label or something falsy, so a site with an EVM and a NEAR account ends
      // up as "EVM · NEAR".
      const held = [evmAccounts.length > 0 && 'EVM', solanaAccount && 'Solana', nearAccount && 'NEAR']
      return held.some(Boolean) ? [{ origin, namespaces: held.filter(Boolean).join(' · ') }] : []
    },
  )
  // Ends the site's connection in all three namespaces at once, whichever of them the row names.
  const disconnect = (origin: string) => {
    disconnectOrigin(origin)
    toast(t('browser.disconnected', { origin }))
  }
  return (
    <Section title={t('shared.connectedSites')}>
      {sites.length === 0 ? (
        <p className="z-note">{t('browser.nothing')}</p>
      ) : (
        <Rows>
          {sites.map(({ origin, namespaces }) => (
            <ConnectionRow
              key={origin}
              name={origin.replace('https://', '')}
              lines={[namespaces]}
              onDisconnect={() => disconnect(origin)}
            />
          ))}
        </Rows>
      )}
    </Section>
  )
}
