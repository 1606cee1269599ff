/*
 * Offers to list a post on the market with a chosen cap and preset. usePrices turns that choice
 * into MON figures, which are only shown and are not part of the terms. useHomeBrethel finds the
 * Brethel that the market will be tied to, and its id does go into the terms, so confirming is
 * shut while the lookup runs and after it has failed. HomeLine words the state of the lookup and
 * offers the retry.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { KIND_BRETHEL_POST, KIND_CALL } from '#core/social/records/kinds.ts'
import { CALLS_TOPIC } from '#core/social/records/topics.ts'
import { showSocialFx } from '#social/celebrate/showSocialFx.ts'
import { type Brethel, brethelOfFeedTopic, loadBrethel } from '#social/graph/brethels.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import {
  GLISK_CAP_CHOICES,
  GLISK_PRESETS,
  gliskCurveCost,
  gliskStepPrice,
} from '#social/market/gliskCurve.ts'
import { formatGliskAmount } from '#social/market/gliskTexts.ts'
import { zelvarToMon } from '#social/market/readGlisks.ts'
import { igniteGlisk } from '#social/market/tradeGlisk.ts'
import { Points } from '#social/screens/sales/Points.tsx'
import { WriteSheet } from '#social/screens/sales/WriteSheet.tsx'
import { useSection } from '#social/screens/useSection.ts'

import { useGliskT } from './texts.ts'

export function IgniteSheet({ item, onClose }: { item: InscribedPost; onClose: () => void }) {
  const t = useGliskT()
  const { writer } = useSection()
  const [cap, setCap] = useState<number>(100)
  // An index into GLISK_PRESETS, so the order of that list decides which preset is chosen at
  // first.
  const [preset, setPreset] = useState(1)
  const home = useHomeBrethel(item)
  const prices = usePrices(cap, preset)
  const action = useAction({
    onDone: () => {
      showSocialFx(t('gls.listed'), t('gls.listedSub'))
      onClose()
    },
  })
  const { id, author, inscription } = item
  // `brethelId` is undefined both for a post outside a Brethel feed and for an unsettled lookup.
  // Only the first can be sent, since `missing` holds back the second.
  const terms = { cap, preset, brethelId: home.brethel?.id }
  const { blocked } = action
  return (
    <WriteSheet
      title={t('gls.list')}
      action={action}
      button={t('gls.ignite.go')}
      doing={t('gls.ignite.busy')}
      about={[cap, preset]}
      missing={home.is === 'looking' || home.is === 'failed'}
      onConfirm={() =>
        action.run((onProgress) => igniteGlisk(writer, id, inscription.root, terms, { onProgress }))
      }
      onClose={onClose}
    >
      <p className="z-text">{t('gls.ignite.intro')}</p>
      <div className="z-field">
        <p className="z-note">{t('gls.ignite.cap')}</p>
        <Choices
          label={t('gls.ignite.cap')}
          choices={GLISK_CAP_CHOICES.map((one) => ({
            id: one,
            text: one.toLocaleString('en-US'),
            disabled: blocked,
          }))}
          chosen={cap}
          onChoose={setCap}
        />
      </div>
      <div className="z-field">
        <p className="z-note">{t('gls.ignite.speed')}</p>
        <Choices
          label={t('gls.ignite.speed')}
          choices={GLISK_PRESETS.map(({ name }, at) => ({ id: at, text: name, disabled: blocked }))}
          chosen={preset}
          onChoose={setPreset}
        />
      </div>
      <Points
        points={[
          t('gls.ignite.prices', prices),
          t('gls.ignite.final'),
          t('gls.ignite.inZelvar'),
          <HomeLine key="brethel" home={home} author={author} />,
          t('gls.ignite.cost'),
        ]}
      />
    </WriteSheet>
  )
}

/**
 * Neither 'none' nor 'failed' comes with a Brethel, but they must not be merged: 'none' lets the
 * listing go ahead, while 'failed' stops it until a retry finds one.
 */
interface Home {
  readonly is: 'none' | 'looking' | 'found' | 'failed'
  readonly brethel?: Brethel | undefined
  readonly retry: () => void
}

/** The Brethel in whose feed the post stands. The market is tied to it. */
function useHomeBrethel({ inscription: { kind, ref } }: InscribedPost): Home {
  // A post of either kind whose `ref` is CALLS_TOPIC stands in no Brethel. Only `ref` is lowered
  // here, so the constant has to be in lower case to match.
  const isAtHome = (kind === KIND_BRETHEL_POST || kind === KIND_CALL) && ref.toLowerCase() !== CALLS_TOPIC
  const { data, isFetching, refetch } = useQuery({
    queryKey: ['social-brethel-of-feed', ref],
    queryFn: async () => {
      const id = await brethelOfFeedTopic(ref)
      // Goes from the feed topic to an id and from the id to the record. If either is not found
      // the answer is null, because a query must not resolve to undefined, and null ends up as
      // 'failed'.
      return (id && (await loadBrethel(id))) ?? null
    },
    enabled: isAtHome,
    retry: false,
  })
  const retry = () => void refetch()
  if (!isAtHome) return { is: 'none', retry }
  // Tested before isFetching, so a background refetch of a known Brethel does not throw the sheet
  // back to 'looking'.
  if (data) return { is: 'found', brethel: data, retry }
  // With no data and nothing in flight, the lookup either threw or answered null. Pressing retry
  // starts a fetch and so leads back to 'looking'.
  return { is: isFetching ? 'looking' : 'failed', retry }
}

function HomeLine({ home: { is, brethel, retry }, author }: { home: Home; author: string }) {
  const t = useGliskT()
  if (brethel) {
    // The same address can be written with or without checksum capitals, so case is ignored.
    const isOwn = brethel.founder.toLowerCase() === author.toLowerCase()
    return renderRichText(t(isOwn ? 'gls.ignite.bhlOwn' : 'gls.ignite.bhlOther'), {
      name: () => <b dir="auto">{brethel.info.name}</b>,
    })
  }
  if (is === 'looking') return t('gls.ignite.bhlLooking')
  if (is === 'none') return t('gls.ignite.bhlNone')
  // Only 'failed' is left at this point, the one state in which the retry link is offered.
  return renderRichText(t('gls.ignite.bhlFailed'), {
    retry: (words) => <LinkButton onClick={retry}>{words}</LinkButton>,
  })
}

const UNKNOWN = '…'

/** In MON, of the first and the last copy, and of all. */
function usePrices(cap: number, preset: number): Record<'first' | 'last' | 'full', string> {
  // Until the answer is there the list is empty, and the three figures show the ellipsis.
  const { data = [] } = useQuery({
    queryKey: ['social-glisk-prices', cap, preset],
    queryFn: () => {
      // These amounts are in $ZELVAR. For a cap of 100 they are the price of step 1, the price of
      // step 100 and the cost of the whole curve, and the destructuring below relies on this
      // order.
      const amounts = [gliskStepPrice(preset, 1), gliskStepPrice(preset, cap), gliskCurveCost(preset, cap)]
      // An amount that has no MON value becomes null and blanks only its own figure, whereas one
      // conversion that throws fails all three.
      return Promise.all(amounts.map(async (amount) => (await zelvarToMon(amount)) ?? null))
    },
  })
  const [first, last, full] = [0, 1, 2].map((at) => {
    const mon = data[at]
    // Tested by type and not by truth, so that an amount of 0n is still formatted.
    return typeof mon === 'bigint' ? formatGliskAmount(mon) : UNKNOWN
  })
  return { first: first ?? UNKNOWN, last: last ?? UNKNOWN, full: full ?? UNKNOWN }
}
