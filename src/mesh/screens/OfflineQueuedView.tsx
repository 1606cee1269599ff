/*
 * Shows how a payment that was queued offline is doing and, until its end is known, the ways to
 * pass it on. The state is looked up in the mesh store by hash, so the view changes as the store
 * does.
 */
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { OutcomeView } from '#app/ui/OutcomeView.tsx'
import { startMeshForOwn, useMeshState } from '#mesh/mesh.ts'
import { meshLinkSupported } from '#mesh/relay/nativeRelay.ts'
import { isFinalState, isTravelling } from '#mesh/relay/ownPayments.ts'
import { meshDict } from '#mesh/texts.ts'

import { PaymentCode } from './PaymentCode.tsx'
import { useLinkChange } from './useLinkChange.ts'

export function OfflineQueuedView({
  hash,
  text,
  onDone,
  doneLabel,
}: {
  hash: string
  text: string
  onDone: () => void
  doneLabel: string
}) {
  const t = meshDict.useT()
  const { own, linkRunning } = useMeshState()
  const { busy, run } = useLinkChange()
  // The hash is lowered to match those in the store. A payment that isn't listed there counts as
  // 'carrying', so its code is still offered.
  const state = own.find((payment) => payment.hash === hash.toLowerCase())?.state ?? 'carrying'
  // 'sent' is open as well: it no longer travels but isn't final, so the code and the Bluetooth
  // button stay.
  const isOpen = !isFinalState(state)
  // 'carrying' gets the queued title with its own text, a "relay-" state the same title with the
  // words for that state. 'sent' and the final states have a title only.
  const words = isTravelling(state)
    ? { title: t('send.queuedTitle'), text: t(state === 'carrying' ? 'send.queuedSub' : `state.${state}`) }
    : { title: t(`state.${state}`) }
  return (
    <>
      <OutcomeView
        phase={isOpen ? 'half' : state === 'confirmed' ? 'full' : 'new'}
        high={isOpen}
        {...words}
      />
      {isOpen && (
        <>
          <Notice tone="wait">{t('panel.notFinal')}</Notice>
          {linkRunning && <Notice tone="good">{t('send.bluetoothOn')}</Notice>}
          {!linkRunning && meshLinkSupported() && (
            <BigButton variant="ghost" busy={busy} onClick={() => void run(startMeshForOwn)}>
              {t('send.bluetooth')}
            </BigButton>
          )}
          <p className="z-note z-center">{t('send.qrHelp')}</p>
          <PaymentCode text={text} />
        </>
      )}
      <Footer>
        <BigButton onClick={onDone}>{doneLabel}</BigButton>
      </Footer>
    </>
  )
}
