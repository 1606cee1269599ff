/*
 * Lists posts whose upload was cut off and lets each be finished or dropped. Each one is wrapped
 * in a section context of its own in which the writer is the persona that began it, so the hooks
 * and notices inside act for that persona and not for the one now chosen. Finishing goes through a
 * confirmation and then the same publishing as in the composer. Dropping needs a second click, and
 * the parent is told to look again afterwards.
 */
import { useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { excerptOf, formatMon } from '#social/format/socialTexts.ts'
import { ZERO_REF } from '#social/inscription/inscriptionContract.ts'
import { type WithStored, forgetUnfinished } from '#social/inscription/unfinishedPosts.ts'
import { useCopyTarget } from '#social/screens/slots.ts'
import { SectionContext, useSection } from '#social/screens/useSection.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { ConfirmPost } from './ConfirmPost.tsx'
import { encodedBefore } from './encodeDraft.ts'
import { estimateRest, partsOf } from './estimatePost.ts'
import { useComposeT } from './texts.ts'
import { TooPoor } from './TooPoor.tsx'
import { PauseButton, UploadState } from './UploadState.tsx'
import { useFunds } from './useFunds.ts'
import { usePublish } from './usePublish.ts'

/** Posts that a lock, a reload or an empty purse has cut off. Each goes on as whoever began it. */
export function UnfinishedPosts({
  posts,
  onPosted,
  onChanged,
}: {
  posts: readonly WithStored[]
  onPosted: () => void
  onChanged: () => void
}) {
  const section = useSection()
  return posts.map((post) => {
    const { id, accountId, persona, author } = post
    // The rest of the writer is kept, while persona and address come from the post. Without this,
    // a post begun by persona 2 would go on as persona 0 if that one were chosen now.
    const writer = { ...section.writer, persona, address: author }
    const onOpenPersona = () => {
      // The persona has to be chosen before the view opens, so that money is added to the one that
      // has to pay for this post.
      useSocialStore.getState().setPersona(accountId, persona)
      section.onOpenPersona()
    }
    return (
      <SectionContext key={id} value={{ ...section, writer, onOpenPersona }}>
        <Unfinished post={post} onPosted={onPosted} onChanged={onChanged} />
      </SectionContext>
    )
  })
}

function Unfinished({
  post,
  onPosted,
  onChanged,
}: {
  post: WithStored
  onPosted: () => void
  onChanged: () => void
}) {
  const t = useComposeT()
  const common = useCommonT()
  // One state for both questions, so the confirmation and the warning can't be open together.
  // Undefined means that neither is.
  const [asking, setAsking] = useState<'finish' | 'drop'>()
  const { id, ref, kind, manifest } = post
  const parts = partsOf(post)
  const copyTarget = useCopyTarget()
  // Starts from the wish kept with the post. A post without one starts unticked.
  const [copies, setCopies] = useState(post.copies === true)
  // The zero ref marks a post that hangs under nothing. It is turned into undefined for the
  // publishing, and only such a post can be copied to the second place.
  const isOwn = ref === ZERO_REF
  const publishing = usePublish(id, isOwn ? undefined : { ref, kind }, onPosted)
  const { action, publish } = publishing
  const { ending } = action
  // Lets the effect depend on the ending without running again each time the parent passes a new
  // function.
  const lookAgain = useLatestCallback(onChanged)
  useEffect(() => {
    // An attempt that ended may have finished the post or paid for more of it, so the parent's
    // list has to be read again.
    if (ending) lookAgain()
  }, [ending, lookAgain])
  const { fee, balance } = useFunds(action.busy)
  const estimate = estimateRest(post, fee)
  const { cost } = estimate
  // A cost or balance that is not known yet doesn't block the button. With a cost of 5 and a
  // balance of 3 it does, and the notice about money appears.
  const isShort = cost !== undefined && balance !== undefined && balance < cost
  // The first click on dropping merely shows the warning. The link inside it forgets the post and
  // asks for the new list after that has finished, as an earlier look could still find it. The
  // confirmation is given `hasMedia` without a check, so it uses the wording for media even for a
  // post of text.
  return (
    <Pane>
      <p className="z-head">{t('unfinished.title')}</p>
      {manifest.text && <p className="z-text">{excerptOf(manifest.text)}</p>}
      {!action.busy && (
        <p className="z-note">
          {parts && t('unfinished.paid', parts)}{' '}
          {cost !== undefined && t('unfinished.rest', { cost: formatMon(cost) })}
        </p>
      )}
      {isOwn && copyTarget && !action.blocked && (
        <Check checked={copies} onChange={setCopies}>
          {copyTarget.label}
        </Check>
      )}
      <UploadState publishing={publishing} />
      {isShort && !action.busy && <TooPoor balance={balance} cost={cost} />}
      {asking === 'drop' && (
        <Notice tone="bad">
          {t('unfinished.dropWarning')}{' '}
          <LinkButton onClick={() => void forgetUnfinished(id).then(onChanged)}>
            {t('unfinished.dropForGood')}
          </LinkButton>
        </Notice>
      )}
      <div className="z-pair">
        {action.busy ? (
          <PauseButton publishing={publishing} />
        ) : (
          <>
            <Button disabled={isShort || action.blocked} onClick={() => setAsking('finish')}>
              {t('unfinished.go')}
            </Button>
            {asking === 'drop' ? (
              <Button intent="ghost" onClick={() => setAsking(undefined)}>
                {common('act.cancel')}
              </Button>
            ) : (
              <Button intent="ghost" disabled={action.blocked} onClick={() => setAsking('drop')}>
                {t('unfinished.drop')}
              </Button>
            )}
          </>
        )}
      </div>
      {asking === 'finish' && (
        <ConfirmPost
          estimate={estimate}
          hasMedia
          onConfirm={() => {
            // Closes the sheet before publishing starts, as it would otherwise lie over the
            // progress.
            setAsking(undefined)
            // The encoding gets nothing but the id, so what goes out is the post as it was kept,
            // not one put together anew from this pane.
            publish({
              encode: () => encodedBefore(id),
              copy: copies && isOwn ? copyTarget?.copy : undefined,
            })
          }}
          onClose={() => setAsking(undefined)}
        />
      )}
    </Pane>
  )
}
