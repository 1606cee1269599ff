import { usePanels } from '#app/navigation/usePanels.ts'
import { cleanSendPrefill, type SendPrefill, useSendRequestStore } from '#app/session/sendRequest.ts'
import { Segments } from '#app/ui/Segments.tsx'
import { useSendT } from '#send/texts.ts'

/** The account on Monad that a form pays from. The other one's form takes over what is filled in. */
export function SourceChoice({ from, payment }: { from: 'main' | 'pq'; payment: SendPrefill }) {
  const t = useSendT()
  const { open } = usePanels()
  const openMainSend = useSendRequestStore((store) => store.openMainSend)
  const change = () => {
    const initial = cleanSendPrefill(payment)
    if (from === 'main') open('pqsend', { initial })
    else openMainSend(initial)
  }
  return (
    <div className="z-field">
      <p className="z-label" aria-hidden="true">
        {t('pq.sendFrom')}
      </p>
      <Segments
        label={t('pq.sendFrom')}
        choices={[
          { id: 'main', text: t('pq.fromMain') },
          { id: 'pq', text: t('pq.fromPq') },
        ]}
        chosen={from}
        onChoose={(chosen) => chosen !== from && change()}
      />
      <p className="z-note">{t('pq.sendFromHint')}</p>
    </div>
  )
}
