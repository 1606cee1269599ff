import { extensionRuntime } from '#app/session/platform/extensionRuntime.ts'
import { asRecord } from '#lib/asValue.ts'

/** Throws unless the background confirms that it has taken the message. */
export async function tellBackground(message: object): Promise<void> {
  const reply = await extensionRuntime()?.sendMessage(message)
  if (asRecord(reply)['ok'] !== true) throw new Error("The extension's background did not answer.")
}
