import { useRef } from 'react'

import { toast } from '#app/ui/toast.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import type { LensActor } from '#social/lens/client/LensAccount.ts'
import { ensureSignedIn, useLensLink } from '#social/lens/lensLinks.ts'
import { useSection } from '#social/screens/useSection.ts'
import { useToldAction } from '#social/screens/useToldAction.ts'

import { useLensT } from './texts.ts'

type Deed = (actor: LensActor, onProgress: OnProgress) => Promise<Outcome | void>

export interface LensDeeds {
  /** The account posts for somebody on Lens. */
  readonly linked: boolean
  /** Leads somebody without a Lens account to where one is linked. */
  readonly askForLink: () => void
  /** One of them runs, or may have come through. */
  readonly blocked: boolean
  /** Signs in first if need be, and asks for a link where there is none. */
  readonly act: (deed: Deed, onDone: () => void) => void
}

/** What a person does on Lens from a post: one thing at a time, and what goes wrong is told in passing. */
export function useLensDeed(): LensDeeds {
  const t = useLensT()
  const { writer, onOpenPersona } = useSection()
  const { address } = writer
  const link = useLensLink(address)
  const after = useRef<() => void>(undefined)
  const { run, blocked } = useToldAction<unknown>({ onDone: () => after.current?.() })
  const askForLink = () => {
    toast(t('lf.needLink'), 'info', 5000)
    onOpenPersona()
  }
  return {
    linked: link !== undefined,
    blocked,
    askForLink,
    act: (deed, onDone) => {
      if (!address || !link) return askForLink()
      const actor = { ...writer, address }
      run(async (onProgress) => {
        await ensureSignedIn(actor, link)
        after.current = onDone
        return deed(actor, onProgress)
      })
    },
  }
}
