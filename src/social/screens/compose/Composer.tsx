/*
 * Lets a person write a post, attach files, see the price and publish it. Text, files and the wish
 * for a copy are React state, mirrored after each change into the drafts of this account and
 * place, from which a later mount starts again. Estimates, the button and the confirmation are all
 * derived from that state together with the funds and the list of unfinished posts. If the draft
 * matches a post whose upload has begun, the composer carries on with that one and counts what is
 * left of it.
 */
import { useEffect, useState, type Ref } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { AttachedFile } from '#app/ui/talk/AttachedFile.tsx'
import { PostWriter } from '#app/ui/talk/PostWriter.tsx'
import { POST_MAX_BYTES } from '#core/social/post/postBlob.ts'
import { POST_MEDIA_MAX, POST_MIME_TYPES, POST_TEXT_MAX } from '#core/social/post/postManifest.ts'
import { formatBytes, formatMon } from '#social/format/socialTexts.ts'
import { isWalletPersona } from '#social/personas/Persona.ts'
import { type CopyTarget, useCopyTarget } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { type Attachment, fileOf } from './attachments.ts'
import { ConfirmPost } from './ConfirmPost.tsx'
import { draftOf, keepDraft, placeOf, textBefore } from './drafts.ts'
import { encodeDraft } from './encodeDraft.ts'
import { type PostEstimate, estimatePost, estimateRest, partsOf } from './estimatePost.ts'
import { useComposeT } from './texts.ts'
import { TooPoor } from './TooPoor.tsx'
import { UnfinishedPosts } from './UnfinishedPosts.tsx'
import { PauseButton, UploadState } from './UploadState.tsx'
import { useAttachments } from './useAttachments.ts'
import { useFunds } from './useFunds.ts'
import { type Under, usePublish } from './usePublish.ts'
import { isOfDraft, useUnfinished } from './useUnfinished.ts'

export interface ComposerProps {
  /** Where the post is hung; nothing for one of its own. */
  under?: Under
  hint?: string | undefined
  onPosted: () => void
  field?: Ref<HTMLTextAreaElement>
}

/** Writes a post on Monad. What it costs stands beside the button, and that it stays for good is said before the first. */
export function Composer({ under, hint, onPosted, field }: ComposerProps) {
  const t = useComposeT()
  const { writer } = useSection()
  const accepted = useSocialStore((store) => store.acceptedPermanence)
  const { accountId } = writer
  const ref = under?.ref
  // A plain string, so equal places compare as equal in the effects below even though it is built
  // anew in each render.
  const place = placeOf(accountId, ref)
  // Read at the first render alone. A composer for another place needs a mount of its own to start
  // from that place's draft.
  const [text, setText] = useState(() => draftOf(place).text)
  const { attached, attach, remove, clear, choose } = useAttachments(draftOf(place).attached)
  const copyTarget = useCopyTarget()
  const [copies, setCopies] = useState(() => draftOf(place).copies)
  // Puts the draft in memory after each change, and has the text sealed when it differs from the
  // one held there. A draft without text and files is dropped.
  useEffect(() => keepDraft(place, { text, attached, copies }), [place, text, attached, copies])
  useEffect(() => {
    // Opening the sealed text takes time. The flag ignores an answer that comes after unmounting
    // or for an earlier place, and `now || before` lets words typed in the meantime win.
    let wanted = true
    void textBefore(accountId, ref).then((before) => wanted && setText((now) => now || before))
    return () => {
      wanted = false
    }
  }, [accountId, ref])
  const [asking, setAsking] = useState(false)

  const publishing = usePublish(place, under, () => {
    // Emptying both lets the draft effect drop the entry, so a posted text is not offered again.
    setText('')
    clear()
    onPosted()
  })
  const { action, publish } = publishing
  const { fee, balance } = useFunds(action.busy)

  // Attachments that have nothing to post yet, or are waiting for the person's word, drop out
  // here, so they count neither towards the size nor towards the price.
  const files = attached.flatMap((one) => fileOf(one) ?? [])
  const mediaBytes = files.reduce((sum, { size }) => sum + size, 0)
  const draft = { text, files, ref, author: writer.address }
  const { posts: unfinished, refresh } = useUnfinished(action.busy)
  // The unfinished post that this very draft began, if there is one. It is continued from here and
  // so left out of the list below the writer.
  const begun = unfinished.find((post) => isOfDraft(post, draft))
  // A reply box lists just the posts hung at the same place, while a composer for posts of their
  // own lists those of every place.
  const others = unfinished.filter((post) => post !== begun && (!ref || post.ref === ref))
  const parts = begun && partsOf(begun)
  // For a begun post the price is that of the rest, not of the whole again.
  const estimate = begun ? estimateRest(begun, fee) : estimatePost(text, mediaBytes, fee)
  // A file that goes out as picked needs no prepared version, so it holds nothing up.
  const preparing = attached.some((one) => one.preparing !== undefined && !one.asPicked)
  // Text of nothing but spaces counts as empty, in keeping with the trimming before it is encoded.
  const empty = text.trim() === '' && files.length === 0
  // An unknown balance or cost is not treated as too little. With a cost of 5, a balance of 4 is
  // short and one of 5 is enough.
  const isShort = balance !== undefined && estimate.cost !== undefined && balance < estimate.cost
  const isWallet = isWalletPersona(writer.persona)
  // Reached straight from the button or through the confirmation, so it closes the latter in
  // either case.
  const send = () => {
    setAsking(false)
    publish({
      // Passed as a function, so the encoding is left to the publishing. A begun post hands in its
      // own creation time, because that time is part of what gets encoded. For a new draft it is
      // undefined.
      encode: () => encodeDraft({ ...draft, text: text.trim(), createdAt: begun?.manifest.createdAt }),
      copy: copies && !under ? copyTarget?.copy : undefined,
    })
  }
  // The button sends at once if permanence was accepted before, no file is attached and the
  // persona is not a wallet. Otherwise it opens the confirmation. It stays disabled while there is
  // nothing to post, a file is being prepared, the post is too large, the money is short, the
  // action is blocked or the writer has no address.
  return (
    <>
      <PostWriter
        label={hint ?? t(under ? 'compose.replyPlaceholder' : 'compose.placeholder')}
        value={text}
        onChange={(next) => {
          setText(next)
          // What the last attempt ended with belonged to the words as they were before this
          // change.
          action.reset()
        }}
        rows={under ? 2 : 3}
        maxLength={POST_TEXT_MAX}
        disabled={action.blocked}
        {...(field && { field })}
        attach={{
          label: t('compose.attach'),
          accept: POST_MIME_TYPES.join(),
          disabled: action.blocked || attached.length >= POST_MEDIA_MAX,
          onPick: attach,
        }}
        cost={!empty && !action.busy && <Cost estimate={estimate} preparing={preparing} />}
        button={
          action.busy ? (
            <PauseButton publishing={publishing} />
          ) : (
            <Button
              disabled={
                empty || preparing || estimate.tooLarge || isShort || action.blocked || !writer.address
              }
              onClick={() => (accepted && attached.length === 0 && !isWallet ? send() : setAsking(true))}
            >
              {t('compose.inscribe')}
            </Button>
          )
        }
      >
        {attached.map((one) => (
          <AttachmentLine
            key={one.key}
            attachment={one}
            fixed={action.blocked}
            onRemove={() => remove(one.key)}
            onChoose={(asPicked) => choose(one.key, asPicked)}
          />
        ))}
        {!under && copyTarget && !action.blocked && (
          <Check checked={copies} onChange={setCopies}>
            {copyTarget.label}
          </Check>
        )}
        {!under && copyTarget?.missed && <MissedCopy {...copyTarget.missed} />}
        <UploadState publishing={publishing} />
        {parts && !action.busy && <Notice icon="info">{t('unfinished.paid', parts)}</Notice>}
        {isShort && !empty && !action.blocked && <TooPoor balance={balance} cost={estimate.cost ?? 0n} />}
      </PostWriter>
      {/* Below, as one appears while an unfinished draft is being changed. */}
      <UnfinishedPosts posts={others} onPosted={onPosted} onChanged={refresh} />
      {asking && (
        <ConfirmPost
          estimate={estimate}
          hasMedia={files.length > 0}
          hasPicked={attached.some(({ asPicked }) => asPicked)}
          leftOut={attached.filter((one) => !fileOf(one)).map(({ picked }) => picked.name)}
          onConfirm={send}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  )
}

/**
 * The order of the cases matters: while a file is being prepared its size is not final, so no
 * figure is given, and a post over the limit is told so before any price. An unknown cost is a
 * dash, and the number of transactions is named from two upwards.
 */
function Cost({ estimate, preparing }: { estimate: PostEstimate; preparing: boolean }) {
  const t = useComposeT()
  const { tooLarge, cost, transactions } = estimate
  if (preparing) return t('compose.compressingCost')
  if (tooLarge) return t('compose.tooLarge', { mb: POST_MAX_BYTES / 1024 / 1024 })
  if (cost === undefined) return '—'
  return (
    <>
      <b>{t('compose.cost', { amount: formatMon(cost) })}</b>
      {transactions > 1 && t('compose.transactions', { n: transactions })}
    </>
  )
}

/**
 * Shows one attachment with its size, a note on what was done to it and, where there are two ways
 * to post it, a link to switch. It keeps no state: removing and choosing go back to the composer.
 */
function AttachmentLine({
  attachment,
  fixed,
  onRemove,
  onChoose,
}: {
  attachment: Attachment
  fixed: boolean
  onRemove: () => void
  onChoose: (asPicked: boolean) => void
}) {
  const t = useComposeT()
  const { picked, prepared, preparing, asPicked, note } = attachment
  const isPicture = picked.type.startsWith('image/')
  const picks = formatBytes(picked.size)
  // Compares with undefined because 0 is a real progress, shown as 0 percent, and 0.426 becomes
  // 43. After that come the original's size if the person chose it, the old and new size if the
  // file was compressed, and otherwise the size of the prepared file or, without one, the picked
  // file.
  const size =
    preparing !== undefined ? (
      isPicture ? (
        t('compose.cleaning')
      ) : (
        t('compose.shrinking', { percent: Math.round(100 * preparing) })
      )
    ) : asPicked && (prepared ?? note) ? (
      t('compose.sizeOriginal', { size: picks })
    ) : prepared?.compressed ? (
      <>
        {picks} → <b>{formatBytes(prepared.file.size)}</b>
      </>
    ) : (
      formatBytes((prepared?.file ?? picked).size)
    )
  const cleanNote = prepared?.compressed
    ? isPicture
      ? 'compose.redrawnNote'
      : 'compose.compressedNote'
    : 'compose.cutNote'
  // A note given with the attachment goes first. The words about cleaning appear just while the
  // cleaned file is the one to be posted, as they would be untrue of the original.
  const words = note ?? (prepared && !asPicked && t(cleanNote))
  // Of a file that couldn't be cleaned there is only the original, and the person has to ask for it.
  const hasChoice = !fixed && preparing === undefined && (prepared?.compressed ?? note !== undefined)
  // The link names what a click changes to, not what is chosen now.
  const other = asPicked ? (isPicture ? 'compose.useRedrawn' : 'compose.useSmaller') : 'compose.useOriginal'
  return (
    <AttachedFile
      name={picked.name}
      size={size}
      remove={fixed ? undefined : { label: t('compose.remove', { name: picked.name }), onRemove }}
      note={
        (words || hasChoice) && (
          <>
            {words} {hasChoice && <LinkButton onClick={() => onChoose(!asPicked)}>{t(other)}</LinkButton>}
          </>
        )
      }
    />
  )
}

/**
 * Both links call into the copy target, whose `missed` also decides whether this notice is shown,
 * so there is nothing to close here.
 */
function MissedCopy({ about, retry, leave }: NonNullable<CopyTarget['missed']>) {
  const common = useCommonT()
  return (
    <Notice tone="wait">
      {about} <LinkButton onClick={retry}>{common('act.tryAgain')}</LinkButton>{' '}
      <LinkButton onClick={leave.act}>{leave.text}</LinkButton>
    </Notice>
  )
}
