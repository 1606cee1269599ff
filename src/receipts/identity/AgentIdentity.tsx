/*
 * Shows the public page of the wallet's agent: its registry entry, whether the pinned manual hash
 * is the one of this build, and how its proposals were decided. The registry entry and the
 * feedback come from one hook in `Registered`, which hands the finished record to `Record` for
 * display. The attestation section reads by itself, so neither read waits for the other or takes
 * it down. One refresh button serves both, by way of a counter that the page holds.
 */
import { useState } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { BrandBar } from '#app/ui/BrandBar.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Figures } from '#app/ui/Figures.tsx'
import { More } from '#app/ui/More.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Title } from '#app/ui/Title.tsx'
import { DayBars } from '#app/ui/trade/DayBars.tsx'
import {
  AGENT_REGISTRATION_TX,
  IDENTITY_REGISTRY,
  REPUTATION_REGISTRY,
  WALLET_AGENT_ID,
} from '#config/deployment/agentIdentity.ts'
import { chainById } from '#core/chains/chains.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { isHex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { MANUAL_HASH } from '#receipts/core/manualHash.ts'

import { agentExplorerLink, documentLink } from './agentLinks.ts'
import { AttestationSection } from './AttestationSection.tsx'
import { dayBuckets } from './dayBuckets.ts'
import { SCANNED_BLOCKS } from './scanFeedback.ts'
import { useIdentityT } from './texts.ts'
import { type AgentRecord, useAgentIdentity } from './useAgentIdentity.ts'

/**
 * Separators follow the reader's locale: 1234567n is `1,234,567` in American English.
 */
const grouped = (value: bigint) => value.toLocaleString()

/** Public: whose the wallet's agent is, and how people decided on its proposals. */
export function AgentIdentity() {
  const t = useIdentityT()
  // Id 0n stands for an agent that isn't registered. `Registered` and the attestation section are
  // then not mounted, so neither starts a read.
  const id = WALLET_AGENT_ID
  // Used only as the `key` of the attestation section. A new number makes React throw the old
  // section away and mount another, which looks up its report afresh and judges its age anew.
  const [round, setRound] = useState(0)
  return (
    <PageShell narrow>
      <BrandBar />
      {id === 0n ? (
        <Title text={t('id.notRegistered')}>{t('id.title')}</Title>
      ) : (
        <>
          <Title text={t('id.lead', { id })}>{t('id.title')}</Title>
          <Registered onRefresh={() => setRound(round + 1)} />
          <AttestationSection key={round} />
          <p className="z-note">{t('id.how', { id })}</p>
        </>
      )}
    </PageShell>
  )
}

/**
 * Holds the read of the record and its refresh button. The notice for a problem and the record are
 * independent of each other, so both can be on screen if the hook keeps an earlier record after a
 * failed read.
 */
function Registered({ onRefresh }: { onRefresh: () => void }) {
  const t = useIdentityT()
  const { record, loading, progress, problem, refresh } = useAgentIdentity()
  // Until there is progress to tell, the second part is empty and only the loading sentence
  // remains.
  const reading = joinSentences(t('id.loading'), progress && t('id.progress', progress))
  // Names the block range that was scanned, and shows once loading is over. Without a record there
  // is no range and the line stays empty.
  const source = record && t('id.source', { from: grouped(record.scan.from), to: grouped(record.scan.to) })
  return (
    <>
      <div className="z-row-and-key">
        <p className="z-note" role="status">
          {loading ? reading : source}
        </p>
        <Button
          intent="ghost"
          icon="refresh"
          disabled={loading}
          onClick={() => {
            // Both calls are needed: the first repeats the read of this component's hook, the
            // second only reaches the attestation section.
            refresh()
            onRefresh()
          }}
        >
          {t('id.refresh')}
        </Button>
      </div>
      {problem && <Notice tone="bad">{t('id.readError', { msg: problem })}</Notice>}
      {record && <Record {...record} />}
    </>
  )
}

/**
 * The figures come from `summary`, the bars from the scanned entries, and the two needn't agree.
 * With a total of 40 and 25 entries the page says that the bars show a part. Entries that could
 * not be read are told apart from that, by `scan.failed`.
 */
function Record({ registration, summary, scan, readAtMs }: AgentRecord) {
  const t = useIdentityT()
  const id = WALLET_AGENT_ID
  const explorer = chainById('monad')?.explorer
  // Bytes of another kind say nothing about a manual.
  const pinned = isHex(registration.pinned, 32) ? registration.pinned : undefined
  const { total, approved, declined, approvalRate } = summary
  // Counting back from the time of the read, not from the present, keeps the days the same on
  // every render of one record. The title mentions other feedback only on days that have some.
  const bars = dayBuckets(scan.entries, readAtMs).map(({ day, ...counts }) => ({
    day,
    title: t(counts.other > 0 ? 'id.bars.dayOther' : 'id.bars.day', { day, ...counts }),
    good: counts.approved,
    bad: counts.declined,
    rest: counts.other,
  }))
  // Without a decision there is no approval rate, and a dash takes its place rather than 0%.
  // Otherwise two of three show as 67%, in the good colour from one half upwards.
  return (
    <>
      {scan.failed > 0 && <Notice tone="wait">{t('id.warn.failed', { n: scan.failed })}</Notice>}
      {total > scan.entries.length && (
        <Notice icon="info">{t('id.warn.partial', { blocks: grouped(SCANNED_BLOCKS) })}</Notice>
      )}
      <Pane>
        <Notice tone="good">{t('id.registered', { id, owner: shortAddress(registration.owner) })}</Notice>
        {!pinned ? (
          <Notice icon="info">{t('id.manual.none')}</Notice>
        ) : pinned === MANUAL_HASH ? (
          <Notice tone="good">{t('id.manual.match')}</Notice>
        ) : (
          <Notice tone="bad">{t('id.manual.differs')}</Notice>
        )}
        <More title={t('id.details')}>
          <Facts
            facts={{
              [t('id.row.agent')]: <Out href={agentExplorerLink(id)}>{t('id.row.agentLink', { id })}</Out>,
              [t('id.row.owner')]: (
                <Out href={`${explorer}/address/${registration.owner}`}>{registration.owner}</Out>
              ),
              [t('id.row.registration')]: (
                <Out href={documentLink(registration.tokenUri)}>{registration.tokenUri}</Out>
              ),
              [t('id.row.registered')]: AGENT_REGISTRATION_TX && (
                <ReceiptLink
                  hash={AGENT_REGISTRATION_TX}
                  href={transactionPage('monad', AGENT_REGISTRATION_TX)}
                />
              ),
              [t('id.row.pinned')]: pinned ? <span className="z-mono">{pinned}</span> : '—',
              [t('id.row.build')]: <span className="z-mono">{MANUAL_HASH}</span>,
              [t('id.row.registries')]: (
                <span className="z-mono">
                  {t('id.registriesValue', {
                    identity: IDENTITY_REGISTRY,
                    reputation: REPUTATION_REGISTRY,
                  })}
                </span>
              ),
            }}
          />
        </More>
      </Pane>
      <Section title={t('id.record')}>
        <Pane>
          <Figures
            figures={{
              [t('id.stat.rate')]: (
                <span className={approvalRate === undefined ? '' : approvalRate >= 0.5 ? 'z-good' : 'z-bad'}>
                  {approvalRate === undefined ? '—' : `${Math.round(approvalRate * 100)}%`}
                </span>
              ),
              [t('id.stat.approved')]: approved,
              [t('id.stat.declined')]: declined,
            }}
          />
          <DayBars label={t('id.bars.aria', { count: bars.length })} bars={bars} />
          <p className="z-note">
            {joinSentences(
              t(total === 1 ? 'id.receipts.one' : 'id.receipts.other', { count: total }),
              t('id.legend'),
            )}
          </p>
        </Pane>
      </Section>
    </>
  )
}

/** A link where there is one, else only the words. */
function Out({ href, children }: { href: string | undefined; children: string }) {
  // `documentLink` gives undefined for an address the app may not link to, such as one with
  // `http:`. The stranger's text is then still shown, but can't be clicked.
  if (!href) return <span className="z-mono">{children}</span>
  // The page opens in a new tab and gets neither a handle on this window nor its address as the
  // referrer.
  return (
    <p>
      <a className="z-mono" href={href} target="_blank" rel="noopener noreferrer">
        {children}
      </a>
    </p>
  )
}
