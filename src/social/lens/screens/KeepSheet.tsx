import { useEffect, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useAction } from '#app/ui/flow/useAction.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { useCommonT } from '#app/i18n/common.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Progress } from '#app/ui/Progress.tsx'
import { toast } from '#app/ui/toast.ts'
import { lensTopic } from '#core/social/records/topics.ts'
import { isUserError } from '#lib/UserError.ts'
import { formatBytes, formatMon } from '#social/format/socialTexts.ts'
import { type InscribeProgress, inscribePost } from '#social/inscription/inscribePost.ts'
import { INSCRIBED } from '#social/inscription/sendInscriptionTx.ts'
import type { LensFeedPost } from '#social/lens/hosted/lensFeedFile.ts'
import { lensAuthorDisplay } from '#social/lens/hosted/lensPostTexts.ts'
import { type Keep, prepareKeep } from '#social/lens/prepareKeep.ts'
import { isWalletPersona } from '#social/personas/Persona.ts'
import { useComposeT } from '#social/screens/compose/texts.ts'
import { Points } from '#social/screens/sales/Points.tsx'
import { WriteSheet } from '#social/screens/sales/WriteSheet.tsx'
import { useSection } from '#social/screens/useSection.ts'

import { useLensT } from './texts.ts'

type Prepared =
  | Awaited<ReturnType<typeof prepareKeep>>
  | { readonly is: 'preparing' }
  | { is: 'failed'; why: string }

export function KeepSheet({ post, onClose }: { post: LensFeedPost; onClose: () => void }) {
  const t = useLensT()
  const common = useCommonT()
  const keep = useKeep(post)
  if (keep.is === 'ready') return <ReadyKeep post={post} keep={keep} onClose={onClose} />
  return (
    <BottomSheet title={t('lf.keep.title')} onClose={onClose}>
      {keep.is === 'preparing' ? (
        <>
          <p className="z-note" role="status">
            {t('lf.keep.preparing')}
          </p>
          <GhostRows />
        </>
      ) : keep.is === 'failed' ? (
        <Notice tone="bad">{keep.why}</Notice>
      ) : (
        <Notice icon="info">{t(`lf.keep.${keep.is}`)}</Notice>
      )}
      <BigButton variant="plain" onClick={onClose}>
        {common('act.close')}
      </BigButton>
    </BottomSheet>
  )
}

function useKeep(post: LensFeedPost): Prepared {
  const { writer } = useSection()
  const [keep, setKeep] = useState<Prepared>({ is: 'preparing' })
  useEffect(() => {
    let wanted = true
    const show = (next: Prepared) => wanted && setKeep(next)
    show({ is: 'preparing' })
    prepareKeep(writer, post).then(show, (error: unknown) =>
      show({ is: 'failed', why: humanizeError(error) }),
    )
    return () => {
      wanted = false
    }
  }, [writer, post])
  return keep
}

function ReadyKeep({ post, keep, onClose }: { post: LensFeedPost; keep: Keep; onClose: () => void }) {
  const t = useLensT()
  const compose = useComposeT()
  const { writer, onOpenPersona } = useSection()
  const [progress, setProgress] = useState<InscribeProgress>()
  const action = useAction<unknown>({
    onDone: () => {
      onClose()
    },
  })
  const { blob, pictures, dropped, transactions, cost, balance } = keep
  const { handle } = lensAuthorDisplay(post)
  const price = { cost: cost === undefined ? '—' : formatMon(cost), size: formatBytes(blob.length) }
  const isShort = cost !== undefined && balance !== undefined && balance < cost
  const write = () =>
    action.run(async (onProgress) => {
      const outcome = await inscribePost(writer, blob, {
        ref: lensTopic(post.id),
        onStage: setProgress,
        onProgress,
      })
      const already = outcome.is === 'unsent' && isUserError(outcome.error, INSCRIBED)
      if (already) toast(compose('compose.already'), 'info', 4000)
      else if (outcome.is === 'done') toast(t('lf.keep.kept'), 'info', 4000)
      return already ? undefined : outcome
    })
  return (
    <WriteSheet
      title={t('lf.keep.title')}
      action={action}
      button={t('lf.keep.go')}
      doing={action.status ?? compose('compose.preparing')}
      about={[keep]}
      missing={isShort}
      onConfirm={write}
      onClose={onClose}
    >
      <Points
        points={[
          t(
            pictures === 0
              ? 'lf.keep.words'
              : pictures === 1
                ? 'lf.keep.wordsPicture'
                : 'lf.keep.wordsPictures',
            {
              handle,
              n: pictures,
            },
          ),
          t('lf.keep.public'),
          t('lf.keep.notNew'),
          dropped > 0 && t(dropped === 1 ? 'lf.keep.dropped.one' : 'lf.keep.dropped.other', { n: dropped }),
          post.video && t('lf.keep.noVideo'),
          transactions > 1 ? t('lf.keep.costTxs', { ...price, txs: transactions }) : t('lf.keep.cost', price),
        ]}
      />
      {action.busy && progress && progress.total > 1 && (
        <Progress
          label={compose('compose.writing', { done: progress.done, total: progress.total })}
          percent={(100 * progress.done) / progress.total}
        />
      )}
      {isShort && (
        <Notice icon="info">
          {compose(isWalletPersona(writer.persona) ? 'compose.shortWallet' : 'compose.shortPersona', {
            cost: formatMon(cost),
            balance: formatMon(balance),
          })}{' '}
          {!isWalletPersona(writer.persona) && (
            <LinkButton
              onClick={() => {
                onClose()
                onOpenPersona()
              }}
            >
              {compose('compose.addMon')}
            </LinkButton>
          )}
        </Notice>
      )}
    </WriteSheet>
  )
}
