import { Fragment, type ReactNode } from 'react'

export type SpanRenderers = Readonly<Record<string, (inner: string) => ReactNode>>

/** `Tap <b>Send</b>` with a renderer for `b`. A span without a renderer keeps its words. Spans don't nest. */
export function renderRichText(text: string, renderers: SpanRenderers): ReactNode {
  const pieces: ReactNode[] = []
  let end = 0
  for (const span of text.matchAll(/<(\w+)>([^]*?)<\/\1>/g)) {
    const [whole, name = '', inner = ''] = span
    const render = Object.hasOwn(renderers, name) ? renderers[name] : undefined
    pieces.push(
      text.slice(end, span.index),
      <Fragment key={pieces.length}>{render?.(inner) ?? inner}</Fragment>,
    )
    end = span.index + whole.length
  }
  return <>{[...pieces, text.slice(end)]}</>
}
