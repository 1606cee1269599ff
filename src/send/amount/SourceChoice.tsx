import { usePanels } from '#app/navigation/usePanels.ts'
import { cleanSendPrefill, type SendPrefill } from '#app/session/sendRequest.ts'
import { Segments } from '#app/ui/Segments.tsx'
import { useSendT } from '#send/texts.ts'

/** Pays from the main account, or takes what is filled in to the post-quantum one. */
export function SourceChoice({ payment }: { payment: SendPrefill }) {
  const t = useSendT()
  const { open } = usePanels()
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
        chosen="main"
        onChoose={(from) => from === 'pq' && open('pqsend', { initial: cleanSendPrefill(payment) })}
      />
      <p className="z-note">{t('pq.sendFromHint')}</p>
    </div>
  )
}
