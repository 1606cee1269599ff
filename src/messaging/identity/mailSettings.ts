import type { MailSettings } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { readSettings } from '#app/settings/settingsRecord.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { kvStore } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'

export const mailSettings = (): MailSettings => useSettingsStore.getState().mail

/** As another tab may have stored them: after a missed rotation this one would write as the old identity. */
export function freshMailSettings(): Promise<MailSettings> {
  return withLock(appKeys.settings, async () => {
    const stored = await kvStore.get(appKeys.settings)
    const mail = stored === undefined ? mailSettings() : (await readSettings(stored)).mail
    if (JSON.stringify(mail) !== JSON.stringify(mailSettings())) useSettingsStore.setState({ mail })
    return mail
  })
}

export const changeMailSettings = (change: (mail: MailSettings) => Partial<MailSettings>): Promise<void> =>
  useSettingsStore.getState().update(({ mail }) => ({ mail: { ...mail, ...change(mail) } }))

/** The key of an identity in `onboarded` and `upgraded`. */
export const identityKey = (accountId: string, rotation: number): string => `${accountId}/${rotation}`

/** As far as this device knows. */
export const hasMailIdentity = (accountId: string): boolean =>
  Object.keys(mailSettings().onboarded).some((key) => key.startsWith(`${accountId}/`))

/** Gives every account a new, unpublished identity. Nothing is sent, and threads keep the rotation that they have. */
export async function rotateMailKeys(): Promise<void> {
  await changeMailSettings(({ rotation }) => ({ rotation: rotation + 1 }))
  announceMailActivity()
}

export function forgetMailIdentities(accountId: string): Promise<void> {
  const others = (all: MailSettings['onboarded']) =>
    Object.fromEntries(Object.entries(all).filter(([key]) => !key.startsWith(`${accountId}/`)))
  return changeMailSettings(({ onboarded, upgraded }) => ({
    onboarded: others(onboarded),
    upgraded: others(upgraded),
  }))
}
