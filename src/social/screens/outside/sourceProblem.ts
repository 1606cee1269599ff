import { sourceErrorDict } from '#social/sources/errorTexts.ts'
import { sourceAdapter } from '#social/sources/sourceAdapters.ts'
import { type SourceErrorInfo, sourceErrorText } from '#social/sources/SourceError.ts'
import type { SourceId } from '#social/sources/SourcePost.ts'

import { outsideT } from './texts.ts'

/** What went wrong with a network, in a sentence that names it. */
export function sourceProblem(source: SourceId, why: SourceErrorInfo | undefined): string {
  const text = sourceErrorText(sourceErrorDict.t, why)
  const { name } = sourceAdapter(source)
  return text.includes(name) ? text : outsideT('src.err', { name, why: text })
}
