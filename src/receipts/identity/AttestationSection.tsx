/*
 * Looks up the latest outside report on the agent and shows one of four things: the problem, a
 * note that it is reading, the report, or why there is none. The age of the report and its verdict
 * on the manual are judged separately, so an old report can still say that the manual matches. A
 * new mount starts the lookup again, which is how the page refreshes it.
 */
import { useState } from 'react'

import { Facts } from '#app/ui/Facts.tsx'
import { More } from '#app/ui/More.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { ATTESTATION_CONTRACT, WALLET_AGENT_ID } from '#config/deployment/agentIdentity.ts'
import { chainById } from '#core/chains/chains.ts'
import { formatUnixTime } from '#lib/format/time.ts'
import { UserError } from '#lib/UserError.ts'
import { useLookUp } from '#receipts/verify/useLookUp.ts'

import { type AttestationReport, freshness, readAttestation } from './readAttestation.ts'
import { identityT, useIdentityT } from './texts.ts'

/** What somebody outside reports about the agent's manual. It fails alone. */
export function AttestationSection() {
  const t = useIdentityT()
  // The report is wrapped in an object because it may be null. `found` without a report means that
  // the read is over and there is none; no `found` means that it still runs.
  const { found, problem } = useLookUp(async () => {
    const chain = chainById('monad')
    if (!chain) throw new UserError(identityT('id.noMonad'))
    return { report: await readAttestation(chain, WALLET_AGENT_ID) }
  })
  return (
    <Section title={t('id.att.title')}>
      <Pane>
        {problem ? (
          <Notice tone="bad">{problem}</Notice>
        ) : !found ? (
          <Notice icon="clock">{t('id.att.reading')}</Notice>
        ) : found.report ? (
          <Report {...found.report} />
        ) : (
          <Notice icon="info">
            {t(ATTESTATION_CONTRACT ? 'id.att.noReport' : 'id.att.notLive')} {t('id.att.plan')}
          </Notice>
        )}
      </Pane>
    </Section>
  )
}

function Report(report: AttestationReport) {
  const t = useIdentityT()
  const { attestedAtMs, reports, manual, feedbackCount: count, summary } = report
  // The age is judged once, at mount. Later renders keep it, so the notice doesn't change its tone
  // while somebody reads.
  const [age] = useState(() => freshness(attestedAtMs, Date.now()))
  // The verdict is part of the text's key: `match` reads `id.att.match`. A new verdict in
  // `AttestationReport` needs a text of that name.
  const manualText = t(`id.att.${manual}`)
  return (
    <>
      <Notice tone={age === 'fresh' ? 'good' : 'wait'}>
        {t('id.att.report', { when: formatUnixTime(attestedAtMs / 1000), count: reports })}
      </Notice>
      {manual === 'match' ? (
        <Notice tone="good">{t('id.att.reported', { text: manualText })}</Notice>
      ) : (
        <Notice tone="bad">{manualText}</Notice>
      )}
      <p className="z-note">
        {t('id.att.unverified')}{' '}
        {summary === undefined
          ? t('id.att.count', { count })
          : t('id.att.countSummary', { count, summary: summary.toFixed(2) })}
      </p>
      <More title={t('id.details')}>
        <Facts
          facts={{
            [t('id.att.pinned')]: <span className="z-mono">{report.manualHashOnChain}</span>,
            [t('id.att.published')]: <span className="z-mono">{report.manualHashPublished}</span>,
            [t('id.att.workflow')]: <span className="z-mono">{report.workflowId}</span>,
          }}
        />
      </More>
      {age === 'stale' && <Notice tone="wait">{t('id.att.stale')}</Notice>}
    </>
  )
}
