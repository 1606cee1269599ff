import type { MailSettings } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'

export const mailSettings = (): MailSettings => useSettingsStore.getState().mail

export const changeMailSettings = (change: (mail: MailSettings) => Partial<MailSettings>): Promise<void> =>
  useSettingsStore.getState().update(({ mail }) => ({ mail: { ...mail, ...change(mail) } }))

/** The key of an identity in `onboarded` and `upgraded`. */
export const identityKey = (accountId: string, rotation: number): string => `${accountId}/${rotation}`

/** Gives every account a new, unpublished identity. Nothing is sent, and threads keep the rotation that they have. */
export function rotateMailKeys(): Promise<void> {
  return changeMailSettings(({ rotation }) => ({ rotation: rotation + 1 }))
}

export function forgetMailIdentities(accountId: string): Promise<void> {
  const others = (all: MailSettings['onboarded']) =>
    Object.fromEntries(Object.entries(all).filter(([key]) => !key.startsWith(`${accountId}/`)))
  return changeMailSettings(({ onboarded, upgraded }) => ({
    onboarded: others(onboarded),
    upgraded: others(upgraded),
  }))
}
