import { appKeys } from '#config/storageKeys/app.ts'

/** Whether somebody keeps passwords on this device. */
export async function hasKovraProfile(storage: { get: (key: string) => unknown }): Promise<boolean> {
  try {
    return typeof (await storage.get(appKeys.kovraProfile)) === 'string'
  } catch {
    return false
  }
}
