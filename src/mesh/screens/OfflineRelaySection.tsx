/*
 * Renders the settings for relaying offline payments: the Bluetooth switch, the import of a code
 * by camera or paste, and the list of own payments. `OfflineRelaySection` reads the mesh once
 * through `useMesh` and hands that view down, so the switch's status and the counts come from the
 * same read. Without a Bluetooth link the switch gives way to a note, while import and list stay
 * usable.
 */
import { useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { QrScanner } from '#app/ui/scanner/QrScanner.tsx'
import { Section } from '#app/ui/Section.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'
import { importResultMessage } from '#mesh/importResultMessage.ts'
import { importMeshCode, setMeshRelay } from '#mesh/mesh.ts'
import { isMeshCode } from '#mesh/meshCode.ts'
import { meshLinkSupported } from '#mesh/relay/nativeRelay.ts'
import { meshDict } from '#mesh/texts.ts'

import { OwnPaymentRow } from './OwnPaymentRow.tsx'
import { useLinkChange } from './useLinkChange.ts'
import { type MeshView, useMesh } from './useMesh.ts'

export function OfflineRelaySection() {
  const t = meshDict.useT()
  const mesh = useMesh()
  // Before the first read `mesh.link` is undefined, which counts as supported, so the switch
  // doesn't appear late in the app. A failed read gives all flags as false and hides it.
  const hasLink = meshLinkSupported() && mesh.link?.supported !== false
  return (
    <Section title={t('sec.title')}>
      <div className="z-group">
        <Pane>
          <h3 className="z-name">{t('panel.title')}</h3>
          <p className="z-note">{t('panel.intro')}</p>
          <Notice tone="wait">{t('panel.notFinal')}</Notice>
          {!hasLink && <p className="z-note">{t('relay.unsupported')}</p>}
        </Pane>
        {hasLink && <BluetoothRelay mesh={mesh} />}
        <Pane>
          <CodeImport />
          {!hasLink && mesh.carrying > 0 && <Stats mesh={mesh} />}
        </Pane>
        <h3 className="z-name">{t('own.title')}</h3>
        {mesh.own.length === 0 && <p className="z-note">{t('own.none')}</p>}
        {mesh.own.map((payment) => (
          <OwnPaymentRow key={payment.hash} payment={payment} />
        ))}
      </div>
    </Section>
  )
}

function BluetoothRelay({ mesh }: { mesh: MeshView }) {
  const t = meshDict.useT()
  // The saved wish of the person, while `mesh.linkRunning` says whether the link really runs. The
  // two can differ, so a status is shown whenever the switch is on.
  const isOn = useSettingsStore(({ meshRelay }) => meshRelay)
  const { busy, run } = useLinkChange()
  const status = statusKey(mesh)
  return (
    <>
      <Rows>
        <ToggleRow
          icon="device"
          label={t('relay.label')}
          note={t('relay.sub')}
          on={isOn}
          disabled={busy}
          onChange={(on) => void run(() => setMeshRelay(on))}
        />
      </Rows>
      <p className="z-note">{t('relay.privacy')}</p>
      {isOn && <Notice tone={status === 'relay.on' ? 'good' : 'wait'}>{t(status)}</Notice>}
      {isOn && <Stats mesh={mesh} />}
    </>
  )
}

/**
 * The order decides which reason is shown: a running link comes before all flags, and Bluetooth
 * being off before a missing permission.
 */
function statusKey({ linkRunning, linkNote, link }: MeshView) {
  // The lesser wording needs both flags to be false. A phone that can advertise but isn't doing so
  // at the moment still gets 'relay.on'.
  if (linkRunning) return link && !link.advertising && !link.canAdvertise ? 'relay.onNoAdvertise' : 'relay.on'
  // Compared with `false` because `link` is undefined before the first read; that case falls
  // through to `linkNote` below.
  if (link?.enabled === false) return 'relay.btOff'
  if (link?.granted === false) return 'relay.denied'
  return linkNote === 'bluetooth-off' ? 'relay.btOff' : 'relay.stopped'
}

/**
 * Shown under the switch while it is on. Without a link it appears only once something is carried,
 * for example after a scanned code.
 */
function Stats({ mesh: { carrying, relayed, handed } }: { mesh: MeshView }) {
  return <p className="z-note">{meshDict.useT()('stats.line', { carrying, relayed, handed })}</p>
}

function CodeImport() {
  const t = meshDict.useT()
  const [isScanning, setScanning] = useState(false)
  const [pasted, setPasted] = useState('')
  // Serves both the scanner and the paste button. The scanner closes and the field empties before
  // the import is awaited, and the result is then told in a toast.
  const take = async (code: string) => {
    setScanning(false)
    setPasted('')
    const { text, kind } = importResultMessage(await importMeshCode(code))
    toast(text, kind, 4000)
  }
  // The paste button and the scanner test a text with the same `isMeshCode`, so other text doesn't
  // get as far as `take`.
  return (
    <>
      <BigButton variant="ghost" icon="scan" onClick={() => setScanning(true)}>
        {t('scan.button')}
      </BigButton>
      <TextField
        label={t('paste.placeholder')}
        placeholder={t('paste.placeholder')}
        hideLabel
        type="url"
        verbatim
        value={pasted}
        onChange={setPasted}
      />
      <Button intent="ghost" disabled={!isMeshCode(pasted)} onClick={() => void take(pasted)}>
        {t('paste.button')}
      </Button>
      {isScanning && (
        <QrScanner
          title={t('scan.title')}
          fallback={t('scan.fallback')}
          accept={isMeshCode}
          onResult={(text) => void take(text)}
          onClose={() => setScanning(false)}
        />
      )}
    </>
  )
}
