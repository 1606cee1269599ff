import { renderRichText, type SpanRenderers } from '#app/i18n/renderRichText.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Title } from '#app/ui/Title.tsx'
import { zelvarPaysOn } from '#chains/sponsor/gaslessStatus.ts'
import { RECOVER_ROUTE } from '#config/deployment/passkeyPages.ts'
import { smartAccounts } from '#config/deployment/smartAccounts.ts'
import { chainById } from '#core/chains/chains.ts'

import { useLearnT } from './learnTexts.ts'
import { useRecoverT } from './recoverTexts.ts'

const QUESTIONS = [
  {
    question: 'smart.get.q',
    isList: true,
    answers: [
      'smart.get.approvals',
      'smart.get.fees',
      'smart.get.recovery',
      'smart.get.address',
      'smart.get.seed',
    ],
  },
  {
    question: 'smart.not.q',
    isList: true,
    answers: ['smart.not.control', 'smart.not.funds', 'smart.not.chains', 'smart.not.permanent'],
  },
  {
    question: 'smart.how.q',
    isList: false,
    answers: ['smart.how.p1', 'smart.how.p2', 'smart.how.p3', 'smart.how.p4'],
  },
  { question: 'smart.why.q', isList: false, answers: ['smart.why.p1', 'smart.why.p2'] },
] as const

/** What only a site promises that pays the fees of what a passkey signs. */
const PAID: readonly string[] = ['smart.get.fees', 'smart.get.recovery', 'smart.how.p4']

const SPANS: SpanRenderers = {
  b: (words) => <b>{words}</b>,
  recover: (words) => <a href={RECOVER_ROUTE}>{words}</a>,
  path: (words) => <span className="z-mono">{words}</span>,
  contract: (words) => (
    <a
      className="z-mono"
      href={`${chainById('monad')?.explorer}/address/${smartAccounts.passkeyAccountV2}`}
      target="_blank"
      rel="noopener noreferrer"
    >
      {words}
    </a>
  ),
}

export function SmartAccountLearn() {
  const t = useLearnT()
  const recoverT = useRecoverT()
  const isPaid = zelvarPaysOn('monad')
  return (
    <PageShell narrow>
      <header className="z-bar">
        <a className="btn z-btn btn-ghost z-btn--small" href="/">
          {t('smart.back')}
        </a>
      </header>
      <Title text={isPaid ? t('smart.sub') : recoverT('rec.notHere')}>{t('smart.title')}</Title>
      {QUESTIONS.map(({ question, isList, answers }) => {
        const [List, Answer] = isList ? (['ul', 'li'] as const) : (['div', 'p'] as const)
        return (
          <Section key={question} title={t(question)}>
            <Pane>
              <List className="z-points">
                {answers.map(
                  (answer) =>
                    (isPaid || !PAID.includes(answer)) && (
                      <Answer key={answer}>{renderRichText(t(answer), SPANS)}</Answer>
                    ),
                )}
              </List>
            </Pane>
          </Section>
        )
      })}
    </PageShell>
  )
}
