import { storageKeys } from '#config/storageKeys.ts'

/** Whether somebody keeps passwords on this device. */
export async function hasKovraProfile(storage: { get: (key: string) => unknown }): Promise<boolean> {
  try {
    return typeof (await storage.get(storageKeys.app.kovraProfile)) === 'string'
  } catch {
    return false
  }
}
