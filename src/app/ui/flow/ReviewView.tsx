import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Facts, type FactList } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Steps } from '#app/ui/Steps.tsx'
import { Title } from '#app/ui/Title.tsx'

import type { Flow } from './flow.ts'
import { useFlowT } from './texts.ts'
import type { RunningFlow } from './useFlow.ts'
import { useTakesLong } from './useTakesLong.ts'

export interface ReviewPage {
  /** What will be true: "Send $50.00 to Mira". */
  title: string
  text?: ReactNode
  /** Who gets it, in rows; warnings, in `Say`. */
  children?: ReactNode
  /** What a person weighs before a yes, most important first. */
  facts: FactList
  steps?: readonly [at: number, of: number]
  /** "Send $50.00", and "Sending…" while it works. */
  button: string
  doing: string
  /** What the person still has to agree to, in words: the button rests and says so. */
  missing?: string | undefined
  note?: ReactNode
  /** The way back to the form: "Change the amount". */
  back?: string
  /** It can't be undone: the button is red. */
  destructive?: boolean
}

export function ReviewView({
  page,
  now,
  flow,
}: {
  page: ReviewPage
  now: Extract<Flow<unknown, unknown>, { at: 'requoting' | 'reviewing' | 'working' }>
  flow: Pick<RunningFlow<never, never>, 'ask' | 'confirm' | 'back'>
}) {
  const t = useFlowT()
  const common = useCommonT()
  const busy = now.at !== 'reviewing'
  const slow = useTakesLong(busy)
  const old = now.at === 'reviewing' && now.old === true
  const problem = now.at === 'reviewing' ? now.problem : undefined
  const words = {
    requoting: common('common.checking'),
    reviewing: old ? t('again') : page.button,
    working: now.at === 'working' && now.doing ? now.doing : page.doing,
  }
  return (
    <div className="z-flow__page">
      {page.steps && <Steps at={page.steps[0]} of={page.steps[1]} />}
      <Title text={page.text}>{page.title}</Title>
      {page.children}
      <Facts facts={page.facts} />
      {problem && <Notice tone="bad">{problem}</Notice>}
      <Footer note={old ? t('old') : (page.missing ?? page.note)}>
        {/* One button in one place, so that it keeps the focus while its words change. */}
        <BigButton
          variant={old ? 'ghost' : page.destructive ? 'bad' : 'primary'}
          busy={busy}
          disabled={!busy && !old && page.missing !== undefined}
          onClick={old ? flow.ask : flow.confirm}
        >
          {words[now.at]}
        </BigButton>
        {slow ? (
          <p className="z-end__wait z-note" role="status">
            {t(now.at === 'working' ? 'slowWork' : 'slowQuote')}
          </p>
        ) : (
          page.back && (
            <BigButton variant="plain" disabled={now.at === 'working'} onClick={flow.back}>
              {page.back}
            </BigButton>
          )
        )}
      </Footer>
    </div>
  )
}
