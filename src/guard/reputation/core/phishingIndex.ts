import { asList, asRecord, asText } from '#lib/asValue.ts'

export interface PhishingIndex {
  /** How many edits away from a protected name still count as imitating it. */
  readonly tolerance: number
  readonly fuzzy: readonly string[]
  readonly allow: ReadonlySet<string>
  readonly block: ReadonlySet<string>
}

export function indexPhishingList(list: unknown): PhishingIndex {
  const { tolerance, fuzzylist, whitelist, blacklist } = asRecord(list)
  return {
    tolerance: typeof tolerance === 'number' && tolerance >= 0 && tolerance <= 3 ? tolerance : 1,
    fuzzy: hostsOf(fuzzylist),
    allow: new Set(hostsOf(whitelist)),
    block: new Set(hostsOf(blacklist)),
  }
}

const hostsOf = (entries: unknown) =>
  asList(entries)
    .map((entry) => asText(entry).trim().toLowerCase())
    .filter(Boolean)
