import { useEffect, useState } from 'react'

import { type NameKind, nameKind } from './nameKind.ts'
import { type NameFamily, resolveName } from './resolveName.ts'

export interface NameResolution {
  readonly resolving: boolean
  readonly address: string | null
  /** A lookup ran and found nothing. */
  readonly notFound: boolean
  /** What kind of name the text is, also when this network has no use for it. */
  readonly kind: NameKind | null
}

const TYPING_MS = 350
const AGAIN_MS = 5000

/** Looks a name up once the typing pauses, and again while nothing is found: the nodes may have been out of reach. */
export function useNameResolution(
  text: string,
  family: NameFamily,
  resolve: typeof resolveName = resolveName,
): NameResolution {
  const kind = nameKind(text)
  const wanted = (kind === 'ens' && family === 'evm') || (kind === 'sns' && family === 'solana')
  const question = wanted ? `${family}:${text}` : undefined
  // An answer belongs to its question: after the next keystroke it counts no more.
  const [answer, setAnswer] = useState<{ question: string; address: string | null }>()

  useEffect(() => {
    if (question === undefined) return undefined
    let current = true
    const look = (): void => {
      void resolve(text, family).then((address) => {
        if (!current) return
        setAnswer({ question, address })
        if (address === null) timer = setTimeout(look, AGAIN_MS)
      })
    }
    let timer = setTimeout(look, TYPING_MS)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [question, text, family, resolve])

  if (question === undefined) return { resolving: false, address: null, notFound: false, kind }
  if (answer?.question !== question) return { resolving: true, address: null, notFound: false, kind }
  return { resolving: false, address: answer.address, notFound: answer.address === null, kind }
}
