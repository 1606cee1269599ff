/*
 * Shows the rank, XP and progress of a persona, with foldable lists of quests and badges and a
 * switch for the rules. StandingCard holds the single piece of state, whether the rules are open,
 * and hands the standing down to Reached and Feats. Without a standing, a Ghost takes the place of
 * the rank and the lists are left out. The rules can be opened even then, as they are built from
 * constants.
 */
import { useState } from 'react'

import { Ghost } from '#app/ui/Ghost.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { More } from '#app/ui/More.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Progress } from '#app/ui/Progress.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import {
  ACTIVE_DAY_XP,
  LIT_XP,
  STANDING_LEVELS,
  STANDING_XP,
  type Quest,
  type Standing,
} from '#social/standing/standing.ts'
import { useStandingT } from '#social/standing/texts.ts'

import { useIdentityT } from './texts.ts'

/**
 * The locale is fixed, so 12500 reads 12,500 whatever the browser is set to.
 */
const grouped = (xp: number) => xp.toLocaleString('en-US')

export function StandingCard({ standing }: { standing: Standing | undefined }) {
  const t = useIdentityT()
  const [explains, setExplains] = useState(false)
  return (
    <Section
      title={t('prof.standing')}
      aside={
        <LinkButton onClick={() => setExplains(!explains)}>
          {t(explains ? 'prof.hideRules' : 'prof.howItWorks')}
        </LinkButton>
      }
    >
      <div className="z-group">
        <Pane>
          {standing ? <Reached standing={standing} /> : <Ghost width={10} />}
          {explains && <Rules />}
        </Pane>
        {standing && <Feats standing={standing} />}
      </div>
    </Section>
  )
}

/**
 * A streak is mentioned from 2 upwards, so 0 and 1 leave no trace on the card.
 */
function Reached({ standing: { xp, streak, rank } }: { standing: Standing }) {
  const t = useIdentityT()
  // `progress` is a fraction of one and is rounded to whole percent for the bar: 0.426 is drawn as
  // 43.
  const { next, progress } = rank
  // The top rank has no `next`, so the text says that instead of a distance. With 340 XP and the
  // next rank at 500, it asks for 160. The bar's label and the note below it share this text.
  const missing = next ? t('prof.xpTo', { xp: grouped(next.at - xp), rank: next.name }) : t('prof.topRank')
  return (
    <>
      <div className="z-section">
        <p>
          <b className="z-title">{rank.name}</b> <span className="z-note">{grouped(xp)} XP</span>
        </p>
        {streak > 1 && <span className="z-note">{t('prof.streak', { n: streak })}</span>}
      </div>
      <Progress label={missing} percent={Math.round(progress * 100)} />
      <p className="z-note">{missing}</p>
    </>
  )
}

/** What can be done today and this week, and what was done once and for all. */
function Feats({ standing: { quests, badges } }: { standing: Standing }) {
  const t = useIdentityT()
  // Names are looked up by keys built from the ids, such as `quest.<id>` and `badge.<id>.name`, so
  // a new quest or badge needs its texts under those keys.
  const game = useStandingT()
  // Quests are counted and ticked through the same isDone, and badges through their own `earned`
  // flag, so the headings agree with the ticks. A count such as 2/5 is written only for a goal
  // above 1, since the tick already tells a single step.
  const earned = badges.filter((badge) => badge.earned).length
  return (
    <>
      <More title={`${t('prof.quests')} · ${quests.filter(isDone).length}/${quests.length}`}>
        <Rows>
          {quests.map((quest) => (
            <Row
              key={quest.id}
              mark={<Tick done={isDone(quest)} />}
              name={isDone(quest) ? <s>{game(`quest.${quest.id}`)}</s> : game(`quest.${quest.id}`)}
              value={quest.goal > 1 ? `${quest.done}/${quest.goal}` : undefined}
              under={t(`prof.${quest.resets}`)}
            />
          ))}
        </Rows>
      </More>
      <More title={`${t('prof.badges')} · ${earned}/${badges.length}`}>
        <Rows>
          {badges.map(({ id, earned: has }) => (
            <Row
              key={id}
              mark={<Tick done={has} />}
              name={game(`badge.${id}.name`)}
              note={game(`badge.${id}.how`)}
              wholeNote
            />
          ))}
        </Rows>
      </More>
    </>
  )
}

/**
 * Going past the goal still counts: with a goal of 5, both 5 and 7 are done, and 4 is not.
 */
const isDone = ({ done, goal }: Quest) => done >= goal

function Tick({ done }: { done: boolean }) {
  return (
    <span className="z-mark z-mark--bare">
      <Icon name={done ? 'check' : 'minus'} />
    </span>
  )
}

function Rules() {
  const t = useIdentityT()
  // The entries of STANDING_XP are indexed, and the first element is the figure quoted in the
  // rules. LIT_XP and ACTIVE_DAY_XP are plain values and are passed as they are.
  const xpOf = (name: keyof typeof STANDING_XP) => STANDING_XP[name][0]
  return (
    <div className="z-note">
      <p>{t('prof.rules.what')}</p>
      <p>
        {t('prof.rules.xp', {
          post: xpOf('posts'),
          reply: xpOf('replies'),
          keep: xpOf('keeps'),
          brethelPost: xpOf('brethelPosts'),
          statement: xpOf('statements'),
          lit: LIT_XP,
          founded: xpOf('founded'),
          joined: xpOf('joined'),
          editionOpened: xpOf('editionsOpened'),
          copyCollected: xpOf('copiesCollected'),
          activeDay: ACTIVE_DAY_XP,
        })}
      </p>
      <p>
        {t('prof.rules.ranks', {
          list: STANDING_LEVELS.map(({ name, at }) => `${name} ${grouped(at)}`).join(' · '),
        })}
      </p>
    </div>
  )
}
