/*
 * Shows how a publishing stands: its progress while busy, and otherwise why it stopped or what
 * went wrong. The pause button is separate, so that callers can put it in the place of their main
 * button.
 */
import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Progress } from '#app/ui/Progress.tsx'

import { useComposeT } from './texts.ts'
import type { Publishing } from './usePublish.ts'

export function UploadState({ publishing }: { publishing: Publishing }) {
  const { busy, ending, blocked, problem } = publishing.action
  if (busy) return <Uploading publishing={publishing} />
  // What is on chain already is kept, so a pause or a half-finished upload is nothing bad.
  if (ending?.is === 'partial') return <Notice tone="wait">{ending.why}</Notice>
  // A blocked action is shown as waiting, other problems as bad. Without a problem nothing is
  // rendered.
  return problem && <Notice tone={blocked ? 'wait' : 'bad'}>{problem}</Notice>
}

function Uploading({ publishing: { progress, action } }: { publishing: Publishing }) {
  const t = useComposeT()
  // Before the first report there is no progress, which reads as preparing, 0 of 1.
  const { stage = 'preparing', done = 0, total = 1 } = progress ?? {}
  const label =
    stage === 'chunk' && total > 1
      ? t('compose.writing', { done, total })
      : stage === 'preparing'
        ? t('compose.preparing')
        : (action.status ?? t('compose.sealing'))
  // With 3 of 8 done the bar stands at 37.5 percent. A single step has no share to show, so the
  // percentage is left out.
  return (
    <>
      <Progress label={label} percent={total > 1 ? (100 * done) / total : undefined} />
      <p className="z-note" role="status">
        <b>{label}</b>
        {total > 1 && <> · {t('compose.keepOpen')}</>}
      </p>
    </>
  )
}

export function PauseButton({ publishing: { progress, pause } }: { publishing: Publishing }) {
  const t = useComposeT()
  // A pause makes sense between chunks, so there is none before writing starts or when there is
  // just one.
  if (progress?.stage !== 'chunk' || progress.total === 1) return null
  return (
    <Button intent="ghost" onClick={pause}>
      {t('compose.pause')}
    </Button>
  )
}
