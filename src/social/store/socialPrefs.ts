import { PERSONA_SLOTS } from '#core/social/limits.ts'
import { ADDRESS_FORM, BRETHEL_ID_FORM } from '#core/social/records/lowerForm.ts'
import { asList, asRecord } from '#lib/asValue.ts'

/** What the person chose in the social section. It stays on the device. */
export interface SocialPrefs {
  /** By account id: the persona that it posts as. */
  readonly persona: Readonly<Record<string, number>>
  /** Addresses in lower case, as in `following` and `walletIdentity`. */
  readonly blocked: readonly string[]
  /** Ids of posts. */
  readonly hidden: readonly string[]
  readonly hiddenLens: readonly string[]
  readonly following: readonly string[]
  /** EVM addresses of accounts that post as the wallet itself. */
  readonly walletIdentity: readonly string[]
  /** Knows that what is inscribed stays. */
  readonly acceptedPermanence: boolean
  /** Confirmed the age notice. */
  readonly adult: boolean
  /** Pictures of outside posts load by themselves. */
  readonly autoPictures: boolean
  /** How many personas the persona screen offers. */
  readonly personaCount: number
  readonly lensInviteClosed: boolean
  readonly identity: 'anon' | 'light' | null
}

const SOCIAL_LIST_CAP = 5000
const PERSONAS_AT_FIRST = 2
const LENS_ID = /^[A-Za-z0-9]{1,100}$/
const ACCOUNT_ID = /^(?:hd|imp):\S{1,200}$/

/** Every field that can't be read gets its default, and every such entry of a list is left out. */
export function readSocialPrefs(stored: unknown): SocialPrefs {
  const record = asRecord(stored)
  const { personaCount, identity } = record
  const personas = Object.entries(asRecord(record['persona'])).filter(
    ([id, persona]) => ACCOUNT_ID.test(id) && isWithin(persona, 0, PERSONA_SLOTS - 1),
  )
  return {
    persona: Object.fromEntries(personas) as Record<string, number>,
    blocked: keep(record['blocked'], ADDRESS_FORM),
    hidden: keep(record['hidden'], BRETHEL_ID_FORM),
    hiddenLens: keep(record['hiddenLens'], LENS_ID),
    following: keep(record['following'], ADDRESS_FORM),
    walletIdentity: keep(record['walletIdentity'], ADDRESS_FORM),
    acceptedPermanence: record['acceptedPermanence'] === true,
    adult: record['adult'] === true,
    autoPictures: record['autoPictures'] !== false,
    personaCount: isWithin(personaCount, PERSONAS_AT_FIRST, PERSONA_SLOTS) ? personaCount : PERSONAS_AT_FIRST,
    lensInviteClosed: record['lensInviteClosed'] === true,
    identity: identity === 'anon' || identity === 'light' ? identity : null,
  }
}

/** At the end, where the newest are. An entry that is there already keeps its place. */
export function withEntry(list: readonly string[], entry: string): readonly string[] {
  return list.includes(entry) ? list : [...list, entry].slice(-SOCIAL_LIST_CAP)
}

function keep(list: unknown, form: RegExp): string[] {
  const entries = asList(list).filter((entry): entry is string => typeof entry === 'string')
  return entries.filter((entry) => form.test(entry)).slice(-SOCIAL_LIST_CAP)
}

function isWithin(value: unknown, least: number, most: number): value is number {
  return Number.isInteger(value) && (value as number) >= least && (value as number) <= most
}
