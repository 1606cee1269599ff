import { asList, asRecord } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'
import type { LinkedSource } from '#social/sources/SourceAdapter.ts'
import { isSourceId } from '#social/sources/sourceAdapters.ts'

/** The readable accounts of a stored list, the first of each network. */
export function validateLinkedSources(value: unknown): LinkedSource[] {
  const found = new Map<string, LinkedSource>()
  for (const entry of asList(value)) {
    const { source, label, info, secret } = asRecord(entry)
    if (!isSourceId(source) || found.has(source)) continue
    if (typeof label === 'string' && isTextMap(info) && isTextMap(secret))
      found.set(source, { source, label, info, secret })
  }
  return [...found.values()]
}

const isTextMap = (value: unknown): value is Record<string, string> =>
  isRecord(value) && Object.values(value).every((text) => typeof text === 'string')
