/*
 * Lets the user pair the wallet with a site through a `wc:` link that is typed, pasted, scanned or
 * handed in as `initialUri`, and lists the open sessions. Each of these ways leads to `pairWith`,
 * which passes the link to `pair`. Status, sessions and connection errors come from the
 * `useWalletConnect` store, while the link and the clipboard messages are the panel's own state. A
 * link that was handed in only fills the field; pairing waits for the user.
 */
import { useEffect, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { QrScanner } from '#app/ui/scanner/QrScanner.tsx'
import { Section } from '#app/ui/Section.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { clipText } from '#guard/core/clipText.ts'
import { ConnectionRow } from '#guard/screens/ConnectionRow.tsx'
import { shortAddress } from '#lib/format/address.ts'
import { pause } from '#lib/pause.ts'

import { useConnectT } from './texts.ts'
import { type WcSession, clearError, useWalletConnect } from './useWalletConnect.ts'
import { disconnect, init, pair } from './walletConnect.ts'

/** The site's proposal follows the pairing by about this long. */
const PAIRING_SHOWN_MS = 1500
const BOLD = { b: (text: string) => <b>{text}</b> }

/**
 * Looks at the scheme alone: 'wc:abc' passes here, and the rest is left to `pair`.
 */
const isLink = (text: string) => text.startsWith('wc:')

/** What a site then asks appears over the panel, as anywhere. */
export function ConnectPanel({ initialUri = '', onClose }: PanelProps<'connect'>) {
  const t = useConnectT()
  const title = usePanelName()('connect')
  const common = useCommonT()
  const { status, sessions, error } = useWalletConnect()
  // The prop counts at the first render only, so a later `initialUri` doesn't overwrite what is in
  // the field.
  const [link, setLink] = useState(initialUri)
  const [isScanning, setScanning] = useState(false)
  const [message, setMessage] = useState<string>()
  const { busy: isPairing, run } = useRun()
  // The cleanup empties the store's error, which would otherwise outlive the panel and show at its
  // next opening.
  useEffect(() => {
    void init()
    return clearError
  }, [])

  const pairWith = (uri: string) => {
    setMessage(undefined)
    setLink(uri)
    // A link that comes too early, such as one scanned during the start, stays in the field until
    // the user presses the button.
    if (status !== 'ready') return
    // The link is emptied only after `pair` has succeeded, so a failed one can be tried again. The
    // pause is part of the run, which keeps the button busy until the proposal can be expected.
    void run(async () => {
      await pair(uri)
      setLink('')
      await pause(PAIRING_SHOWN_MS)
    })
  }
  const paste = async () => {
    try {
      // Browsers may refuse to read the clipboard, and that lands in the catch below. Errors of
      // the pairing don't, since `pairWith` isn't awaited.
      const text = (await navigator.clipboard.readText()).trim()
      if (isLink(text)) pairWith(text)
      else setMessage(t('connect.notWcLink'))
    } catch {
      setMessage(t('connect.clipboardFailed'))
    }
  }
  // The last label follows what a press would do: connect if the field holds a link, otherwise
  // read the clipboard first.
  const label = () => {
    if (status === 'starting') return t('connect.starting')
    if (isPairing) return t('shared.connecting')
    return t(isLink(link) ? 'shared.connect' : 'connect.pasteAndConnect')
  }

  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      <p className="z-note">{renderRichText(t('connect.intro'), BOLD)}</p>
      <TextField
        code
        label={t('connect.link')}
        placeholder="wc:…"
        value={link}
        onChange={(text) => setLink(text.trim())}
        onEnter={isLink(link) ? () => pairWith(link) : undefined}
        after={
          <>
            <Button intent="plain" onClick={() => void paste()}>
              {t('act.paste')}
            </Button>
            <IconButton icon="scan" label={t('connect.scan')} onClick={() => setScanning(true)} />
          </>
        }
      />
      {isLink(link) && link === initialUri && !isPairing && (
        <Notice icon="info">{renderRichText(t('connect.handedOff'), BOLD)}</Notice>
      )}
      {message && <Notice tone="bad">{message}</Notice>}
      {error && <Notice tone="bad">{error}</Notice>}
      {status === 'stopped' ? (
        <BigButton onClick={() => void init()}>{common('act.retry')}</BigButton>
      ) : (
        <BigButton
          busy={isPairing}
          disabled={status !== 'ready'}
          onClick={() => (isLink(link) ? pairWith(link) : void paste())}
        >
          {label()}
        </BigButton>
      )}
      {status === 'ready' && <Sessions sessions={sessions} />}
      {isScanning && (
        <QrScanner
          onClose={() => setScanning(false)}
          onResult={(text) => {
            // One result is enough: the scanner goes away, and the text takes the same path as a
            // pasted link.
            setScanning(false)
            pairWith(text)
          }}
        />
      )}
    </Panel>
  )
}

function Sessions({ sessions }: { sessions: readonly WcSession[] }) {
  const t = useConnectT()
  return (
    <Section title={t('connect.connectedApps')}>
      {sessions.length === 0 ? (
        <p className="z-note">{t('connect.none')}</p>
      ) : (
        <Rows>
          {sessions.map(({ topic, name, url, icon, evm, solana }) => {
            // A missing address is left out: two give 'A · B', one gives 'A'. With none the string
            // is empty, and the `connect.as` text isn't made.
            const accounts = [evm, solana].flatMap((one) => (one ? [shortAddress(one)] : [])).join(' · ')
            return (
              <ConnectionRow
                key={topic}
                name={name}
                icon={icon}
                lines={[clipText(url.replace(/^https?:\/\//, '')), accounts && t('connect.as', { accounts })]}
                onDisconnect={() => disconnect(topic)}
              />
            )
          })}
        </Rows>
      )}
    </Section>
  )
}
