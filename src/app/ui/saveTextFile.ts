import { hasExtensionSessionStore } from '#app/session/platform/extensionSessionStore.ts'
import { callPlugin, isAndroidApp } from '#app/session/platform/nativeShell.ts'
import { isRecord } from '#lib/isRecord.ts'

/** "saved" where the person chose, "downloaded" where the browser keeps downloads, or nothing was written. */
export type FileOutcome = 'saved' | 'downloaded' | 'cancelled'

type AskForPlace = (options: {
  suggestedName: string
  types?: readonly { description: string; accept: Readonly<Record<string, readonly string[]>> }[]
}) => Promise<{
  createWritable: () => Promise<{ write: (text: string) => Promise<void>; close: () => Promise<void> }>
}>

const LINK_LIFE_MS = 60_000

/** The one way in which the app writes a text file. */
export async function saveTextFile(name: string, text: string, type = 'text/plain'): Promise<FileOutcome> {
  if (isAndroidApp()) {
    const answer = await callPlugin('SaveFile', 'save', { name, text, mime: type })
    return isRecord(answer) && answer['saved'] === true ? 'saved' : 'cancelled'
  }
  const { showSaveFilePicker: askForPlace } = globalThis as { showSaveFilePicker?: AskForPlace }
  // The popup of an extension closes when a dialog opens.
  if (askForPlace && !hasExtensionSessionStore()) {
    try {
      const place = await askForPlace({ suggestedName: name, ...fileTypes(name, type) })
      const file = await place.createWritable()
      await file.write(text)
      await file.close()
      return 'saved'
    } catch (error) {
      if (error instanceof DOMException && error.name === 'AbortError') return 'cancelled'
      // A dialog that doesn't work here leaves the download.
    }
  }
  download(name, text, type)
  return 'downloaded'
}

function fileTypes(name: string, type: string) {
  const dot = name.lastIndexOf('.')
  return dot < 0 ? {} : { types: [{ description: 'File', accept: { [type]: [name.slice(dot)] } }] }
}

function download(name: string, text: string, type: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([text], { type }))
  link.download = name
  link.rel = 'noopener'
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), LINK_LIFE_MS)
}
