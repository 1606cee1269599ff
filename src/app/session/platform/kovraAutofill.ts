// The Android app can fill in the person's passwords in other apps, and offers to keep the ones typed there.

import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { askPlugin, callPlugin, isAndroidApp, onPluginEvent } from './nativeShell.ts'

const PLUGIN = 'KovraAutofill'

/** A login that was typed in another app or on a page, and that the person wants to keep. */
export interface AutofillSave {
  username: string
  password: string
  origin: string | null
  androidPackage: string | null
  androidCert: string | null
  url: string | null
}

export interface AutofillStatus {
  supported: boolean
  /** ZELVAR is the one that the person chose. */
  enabled: boolean
  hasIndex: boolean
}

export const onKovraAutofillEvent = (
  event: 'autofillSave' | 'lock',
  hear: (data: unknown) => void,
): (() => void) => onPluginEvent(PLUGIN, event, hear)

/** There is a login to take. */
export const onAutofillSaveEvent = (hear: () => void): (() => void) =>
  onKovraAutofillEvent('autofillSave', hear)

/** The phone was locked. */
export const onAutofillLock = (hear: () => void): (() => void) => onKovraAutofillEvent('lock', hear)

export async function dropAutofillIndex(): Promise<void> {
  await askPlugin(PLUGIN, 'clearAutofillIndex')
}

/** No screenshots, and no picture among the recent apps, until the returned function is called. */
export function protectKovraPanel(): () => void {
  void askPlugin(PLUGIN, 'protectPanel', { on: true })
  return () => void askPlugin(PLUGIN, 'protectPanel', { on: false })
}

export type KovraAutofillBridge = typeof bridge

/** What the password manager is given where the phone can fill in passwords. */
export const kovraAutofillBridge = (): KovraAutofillBridge | undefined =>
  isAndroidApp() ? bridge : undefined

const bridge = {
  /** Answers with how many logins the phone took. Other apps' autofill must not be left with an old list. */
  setAutofillIndex: async (entries: readonly object[]): Promise<number> => {
    const { enabled, hasIndex } = await autofillStatus()
    if (!enabled) {
      if (hasIndex) await dropAutofillIndex()
      throw new UserError("ZELVAR isn't this phone's autofill service")
    }
    const answer = await callPlugin(PLUGIN, 'setAutofillIndex', { entries })
    return isRecord(answer) && typeof answer['count'] === 'number' ? answer['count'] : 0
  },

  clearAutofillIndex: () => callPlugin(PLUGIN, 'clearAutofillIndex'),
  openAutofillSettings: () => callPlugin(PLUGIN, 'openAutofillSettings'),
  autofillStatus,

  /** Also hands over one that came before anybody listened. */
  onAutofillSave: (keep: (save: AutofillSave) => void): (() => void) => {
    let listens = true
    const take = async () => {
      const answer = await askPlugin(PLUGIN, 'takeAutofillSave')
      const save = isRecord(answer) ? readSave(answer['save']) : undefined
      if (listens && save) keep(save)
    }
    const stop = onAutofillSaveEvent(() => void take())
    void take()
    return () => {
      listens = false
      stop()
    }
  },

  keystoreStatus: async () => {
    const { supported, hasIndex } = await autofillStatus().catch(() => readStatus(undefined))
    return {
      available: supported,
      biometric: supported,
      deviceCredential: supported,
      strongBox: false,
      hasKey: hasIndex,
      reason: supported ? null : "This phone doesn't offer autofill to apps",
    }
  },
}

async function autofillStatus(): Promise<AutofillStatus> {
  return readStatus(await callPlugin(PLUGIN, 'autofillStatus'))
}

function readStatus(answer: unknown): AutofillStatus {
  const says = (field: string) => isRecord(answer) && answer[field] === true
  return { supported: says('supported'), enabled: says('enabled'), hasIndex: says('hasIndex') }
}

function readSave(value: unknown): AutofillSave | undefined {
  if (!isRecord(value)) return undefined
  const { password } = value
  if (typeof password !== 'string' || password === '') return undefined
  const text = (field: string) => {
    const found = value[field]
    return typeof found === 'string' ? found : null
  }
  return {
    username: text('username') ?? '',
    password,
    origin: text('origin'),
    androidPackage: text('androidPackage'),
    androidCert: text('androidCert'),
    url: text('url'),
  }
}
