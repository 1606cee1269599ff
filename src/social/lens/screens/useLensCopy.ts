import { create } from 'zustand'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { toast } from '#app/ui/toast.ts'
import { onLock } from '#app/session/sessionHooks.ts'
import type { LensActor } from '#social/lens/client/LensAccount.ts'
import type { LensDraft } from '#social/lens/client/lensActions.ts'
import { ensureSignedIn, linkOf, useLensLink } from '#social/lens/lensLinks.ts'
import { t as problemT } from '#social/lens/texts.ts'
import type { CopyTarget } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'

import { lensT, useLensT } from './texts.ts'

interface Copy {
  readonly actor: LensActor
  readonly draft: LensDraft
  /** Media that Lens doesn't take stayed out. */
  readonly isPartial: boolean
}

/**
 * The last copy that Lens surely didn't get. It waits here, since what it lacks, such as money for the fee, is to be had
 * on another screen.
 */
const useFailedCopy = create<{ copy: Copy | undefined }>()(() => ({ copy: undefined }))
onLock(() => useFailedCopy.setState({ copy: undefined }))

/** The persona's Lens account as a second place for its posts. */
export function useLensCopy(): CopyTarget | undefined {
  const t = useLensT()
  const { writer } = useSection()
  const { address } = writer
  const link = useLensLink(address)
  const failed = useFailedCopy(({ copy }) => copy)
  if (!address || !link) return undefined
  const { handle } = link
  const isMine = failed?.actor.address === address
  return {
    label: handle === null ? t('compose.alsoLensAccount') : t('compose.alsoLensHandle', { handle }),
    copy: async (text, media) => {
      const images = media.filter(({ mime }) => mime.startsWith('image/'))
      if (text === '' && images.length === 0) return toast(t('compose.lensVideoOnly'), 'info', 5000)
      const draft = { text, images }
      await send({ actor: { ...writer, address }, draft, isPartial: images.length < media.length })
    },
    ...(isMine && {
      missed: {
        about: t('compose.lensAgain', { text: excerptOf(failed.draft.text) }),
        retry: () => void send(failed),
        leave: { text: t('compose.lensLeave'), act: () => useFailedCopy.setState({ copy: undefined }) },
      },
    }),
  }
}

const excerptOf = (text: string) => (text.length > 40 ? `${[...text].slice(0, 39).join('')}…` : text || '…')

async function send(copy: Copy): Promise<void> {
  const { actor, draft, isPartial } = copy
  useFailedCopy.setState({ copy: undefined })
  try {
    const link = linkOf(actor.address)
    if (!link) return
    await ensureSignedIn(actor, link)
    const { createPost } = await import('#social/lens/client/lensActions.ts')
    const outcome = await createPost(actor, draft)
    if (outcome.is === 'done')
      return toast(lensT(isPartial ? 'compose.lensNoVideo' : 'compose.lensAlso'), 'info', 4000)
    // Tried again it might be there twice.
    if (outcome.is === 'unsure') return toast(problemT('maybePosted'), 'alert', 7000)
    throw outcome.error
  } catch (error) {
    useFailedCopy.setState({ copy })
    toast(lensT('compose.lensFailed', { error: humanizeError(error) }), 'alert', 7000)
  }
}
