/*
 * Lets the user pick a range of receipts by number, proves it and offers the result to copy or
 * save. The range starts as the latest unbroken run and is checked as it changes, so the button
 * gets either a reason why it can't be used or the receipts to prove. `useProving` owns the work:
 * it allows one proof at a time, hands progress back to the section and leaves the finished text
 * in `made`. Leaving the section aborts the work.
 */
import { useEffect, useMemo, useRef, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Progress } from '#app/ui/Progress.tsx'
import { saveTextFile } from '#app/ui/saveTextFile.ts'
import { toast } from '#app/ui/toast.ts'
import { circuits } from '#config/circuits.ts'
import { VERIFY_ROUTE } from '#config/deployment/agentIdentity.ts'
import { appOrigin } from '#config/deployment/profile.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { encodeProofBundle } from '#receipts/proofs/core/proofBundle.ts'
import { type ProvingProgress, proveReceipts } from '#receipts/proofs/proveReceipts.ts'
import { proofsT } from '#receipts/proofs/texts.ts'

import {
  type Range,
  breakIn,
  lastRun,
  type provableReceipts,
  rangeFault,
  receiptsIn,
} from './provableRuns.ts'
import { usePanelT } from './texts.ts'

/** Proves a run of decisions without showing what they were about. */
export function ProofSection({ provable }: { provable: ReturnType<typeof provableReceipts> }) {
  const t = usePanelT()
  // Undefined until a field is edited. The first edit copies both ends, so from then on the range
  // no longer follows new receipts.
  const [typed, setTyped] = useState<{ from: string; to: string }>()
  const { progress, made, start, stop } = useProving()
  // Both hash receipts.
  const run = useMemo(() => lastRun(provable), [provable])
  const shown = typed ?? { from: String(run?.from ?? ''), to: String(run?.to ?? '') }
  // An emptied field gives 0 and text that is no number gives NaN; `rangeFault` turns both down as
  // `receipts.range.order`.
  const from = Number(shown.from)
  const to = Number(shown.to)
  // Depends on the two numbers, because a range object would be new on each render.
  const broken = useMemo(() => breakIn(receiptsIn(provable, { from, to })), [provable, from, to])
  const range: Range = { from, to }
  const chosen = receiptsIn(provable, range)
  const misfit = rangeFault(provable, range)
  // `misfit` is a text key, while `broken` is already a sentence. The misfit goes first, because
  // across a gap `breakIn` compares receipts whose numbers don't adjoin.
  const fault = misfit ? t(misfit) : broken
  // This return has to stay below the hooks, which React needs called in the same order on each
  // render.
  if (!circuits.isAvailable) return <Notice icon="info">{proofsT('unavailable')}</Notice>
  return (
    <Pane>
      <h2 className="z-head">{t('receipts.zkTitle')}</h2>
      <p className="z-text">{t('receipts.zkBody', { from: shown.from || '…', to: shown.to || '…' })}</p>
      <div className="z-pair">
        <NumberField
          label={t('receipts.fromLabel')}
          value={shown.from}
          disabled={progress !== undefined}
          onChange={(from) => setTyped({ ...shown, from })}
        />
        <NumberField
          label={t('receipts.toLabel')}
          value={shown.to}
          disabled={progress !== undefined}
          onChange={(to) => setTyped({ ...shown, to })}
        />
      </div>
      <BigButton busy={progress !== undefined} missing={fault ?? null} onClick={() => start(chosen, range)}>
        {progress
          ? t('receipts.proving')
          : t(chosen.length === 1 ? 'receipts.makeProof.one' : 'receipts.makeProof.other', {
              n: chosen.length,
            })}
      </BigButton>
      {progress && (
        <>
          <Progress
            label={t('receipts.proving')}
            percent={progress.done === 0 ? undefined : (100 * progress.done) / progress.total}
          />
          <p className="z-note" role="status">
            {t('receipts.provingLine', { ...progress })}
          </p>
          <BigButton variant="plain" onClick={stop}>
            {t('receipts.stopProving')}
          </BigButton>
        </>
      )}
      {made && <Made {...made} />}
    </Pane>
  )
}

interface MadeProof extends Range {
  readonly text: string
  readonly count: number
}

/**
 * The size in the notice counts characters: a text of 51200 is shown as 50.
 */
function Made({ text, count, from, to }: MadeProof) {
  const t = usePanelT()
  const common = useCommonT()
  const save = () => saveTextFile(`zelvar-receipt-proof-${from}-${to}.json`, text, 'application/json')
  return (
    <>
      <Notice tone="good">
        {t('receipts.proofReady', { from, to, count, kb: (text.length / 1024).toFixed(0) })}
      </Notice>
      <div className="z-pair">
        <BigButton
          variant="ghost"
          icon="copy"
          onClick={() => void copyText(text, t('receipts.copied.bundle'))}
        >
          {common('act.copy')}
        </BigButton>
        <BigButton variant="ghost" onClick={() => void save()}>
          {t('receipts.download')}
        </BigButton>
      </div>
      <p className="z-note">{t('receipts.whoever', { page: `${appOrigin}${VERIFY_ROUTE}` })}</p>
    </>
  )
}

/** The work ends with the section: nobody would get the proof. */
function useProving() {
  const t = usePanelT()
  const [progress, setProgress] = useState<ProvingProgress>()
  const [made, setMade] = useState<MadeProof>()
  // Set while a proof is being made. It is a ref because `start` has to see it at once, before the
  // next render.
  const running = useRef<AbortController>(undefined)
  useEffect(() => () => running.current?.abort(), [])

  const start = (receipts: readonly AgentReceipt[], range: Range) => {
    if (running.current) return
    const stopping = (running.current = new AbortController())
    setMade(undefined)
    // Stands until the first report comes. While `done` is 0 the bar gets no percent; at 1 of 4 it
    // gets 25.
    setProgress({ done: 0, total: receipts.length, text: t('receipts.starting') })
    proveReceipts(receipts, { signal: stopping.signal, onProgress: setProgress })
      .then(
        (bundle) => {
          setMade({ ...range, text: encodeProofBundle(bundle), count: receipts.length })
          toast(t('receipts.proofMade', { from: range.from, to: range.to }), 'positive')
        },
        (error: unknown) => {
          // An error that comes after a stop, or after the section has gone, is kept quiet, since
          // the work was ended on purpose.
          if (!stopping.signal.aborted) toast(humanizeError(error, t('receipts.proveFailed')), 'alert', 8000)
        },
      )
      .finally(() => {
        // Runs after success, failure and stop alike. Until then `running` stays set, so a start
        // pressed right after a stop does nothing.
        running.current = undefined
        setProgress(undefined)
      })
  }
  return { progress, made, start, stop: () => running.current?.abort() }
}
