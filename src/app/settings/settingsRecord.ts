/*
 * Translates between the stored settings record and the settings the app works with. Reading opens
 * the service keys, lays the stored fields over the defaults and then narrows the choices that
 * have rules of their own. Writing seals the keys again and needs the previous record for that,
 * since only there are the sealed forms to be found. Both directions read old keys through `open`,
 * so plain and sealed ones are understood alike.
 */
import { coinNodes } from '#config/deployment/coinNodes.ts'

import { layoutSpecOf, loadLayoutChoice } from './core/layoutChoice.ts'
import { normalizeSkinChoice } from './core/skinChoice.ts'
import { recordOf } from './core/storedValue.ts'
import { DEFAULT_SERVICE_URLS, DEFAULT_SETTINGS, type Settings } from './defaultSettings.ts'
import { isSealedText, openServiceKey, type SealedText, sealServiceKey } from './sealServiceKey.ts'
import { SETTLEMENT_CHAIN_IDS } from './settlementChains.ts'

export type SettingsRecord = Readonly<Record<string, unknown>>

/**
 * A key field at the top level must be listed here to be sealed. `cloudKey` lies inside `agent`
 * and is handled apart.
 */
const SERVICE_KEYS = ['alchemyKey', 'heliusKey', 'etherscanApiKey', 'ordiscanApiKey'] as const

/** What an earlier version or another device left out takes its default. A service key that doesn't open reads as "". */
export async function readSettings(stored: unknown): Promise<Settings> {
  const record = recordOf(stored)
  const agent = recordOf(record['agent'])
  const opened: Record<string, unknown> = {
    ...record,
    agent: { ...agent, cloudKey: await open('cloudKey', agent) },
  }
  // This must happen before the merge: a sealed key is an object where the default is a string, so
  // `merge` would drop it.
  for (const field of SERVICE_KEYS) opened[field] = await open(field, record)

  // `merge` goes one level deep, so `agent` and `mail` get their own: a stored `{ webResearch:
  // true }` keeps the other agent defaults.
  const settings: Settings = {
    ...merge(DEFAULT_SETTINGS, opened),
    agent: merge(DEFAULT_SETTINGS.agent, recordOf(opened['agent'])),
    mail: merge(DEFAULT_SETTINGS.mail, recordOf(record['mail'])),
  }
  // An old record may have only `uiMode`. The mode is then derived from the layout, so the two
  // can't disagree.
  const layout = loadLayoutChoice(record['layout'], record['uiMode'])
  return {
    ...settings,
    settlementChain: SETTLEMENT_CHAIN_IDS.find((id) => id === settings.settlementChain) ?? 'monad',
    moneroLws: presentMoneroLws(settings.moneroLws),
    skin: normalizeSkinChoice(record['skin']),
    layout,
    uiMode: layoutSpecOf(layout).shell,
  }
}

/**
 * The record to store for `settings`. A service key that did not change keeps its sealed form from `stored`, also when
 * it could not be opened.
 */
export async function writeSettings(settings: Settings, stored: unknown): Promise<SettingsRecord> {
  const record = recordOf(stored)
  const next: Record<string, unknown> = { ...settings }
  for (const field of SERVICE_KEYS) next[field] = await reseal(field, settings[field], record)
  next['agent'] = {
    ...settings.agent,
    cloudKey: await reseal('cloudKey', settings.agent.cloudKey, recordOf(record['agent'])),
  }
  return next
}

async function open(field: string, record: SettingsRecord): Promise<string> {
  const value = record[field]
  if (isSealedText(value)) return (await openServiceKey(field, value)) ?? ''
  return typeof value === 'string' ? value : ''
}

async function reseal(field: string, text: string, record: SettingsRecord): Promise<SealedText | string> {
  const before = record[field]
  // A key that doesn't open reads as "", and so does the setting made from it: the two match and
  // the sealed form stays.
  if (isSealedText(before) && text === (await open(field, record))) return before
  return text === '' ? '' : sealServiceKey(field, text)
}

function presentMoneroLws(url: string): string {
  const trimmed = url.trim()
  // One trailing slash is ignored in the comparison, but an address that is kept retains its own.
  return trimmed === '' || trimmed.replace(/\/$/, '') === coinNodes.formerMoneroLws
    ? DEFAULT_SERVICE_URLS.moneroLws
    : trimmed
}

/** Takes each field of the defaults from `stored` where it holds a value of the same kind. */
function merge<T extends object>(defaults: T, stored: SettingsRecord): T {
  const merged = { ...defaults } as Record<string, unknown>
  for (const [field, usual] of Object.entries(defaults)) {
    const value = stored[field]
    // A default of `null` stands for an optional number. Fields without a default are never
    // visited, so they fall away.
    if (usual === null ? value === null || typeof value === 'number' : kindOf(value) === kindOf(usual)) {
      merged[field] = value
    }
  }
  return merged as T
}

function kindOf(value: unknown): string {
  // `typeof` says 'object' for lists and null as well; without this a list could pass for a nested
  // record.
  if (Array.isArray(value)) return 'list'
  return value === null ? 'null' : typeof value
}
