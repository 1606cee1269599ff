import { afterEach, expect, test, vi } from 'vitest'

import { saveTextFile } from './saveTextFile.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

function watchDownloads() {
  vi.useFakeTimers()
  const blobs: Blob[] = []
  const names: string[] = []
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => `blob:${blobs.push(blob as Blob)}`)
  const released = vi.spyOn(URL, 'revokeObjectURL').mockImplementation(() => undefined)
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    names.push(`${this.download} ${this.href}`)
  })
  return { blobs, names, released }
}

function pickerThat(ends: 'writes' | 'aborts' | 'breaks') {
  const written: unknown[] = []
  vi.stubGlobal('showSaveFilePicker', async (options: unknown) => {
    written.push(options)
    if (ends === 'aborts') throw new DOMException('The user aborted a request.', 'AbortError')
    if (ends === 'breaks') throw new DOMException('Not allowed here.', 'SecurityError')
    return {
      createWritable: async () => ({
        write: async (text: string) => void written.push(text),
        close: async () => void written.push('closed'),
      }),
    }
  })
  return written
}

test('the person picks the place where the browser can ask', async () => {
  const written = pickerThat('writes')
  expect(await saveTextFile('a.b.json', '{}', 'application/json')).toBe('saved')
  expect(written).toEqual([
    {
      suggestedName: 'a.b.json',
      types: [{ description: 'File', accept: { 'application/json': ['.json'] } }],
    },
    '{}',
    'closed',
  ])
})

test('a dialog that the person closes writes nothing', async () => {
  const { names } = watchDownloads()
  pickerThat('aborts')
  expect(await saveTextFile('a.json', '{}')).toBe('cancelled')
  expect(names).toEqual([])
})

test.each([
  ['the browser has no dialog', () => undefined],
  ['the dialog breaks', () => void pickerThat('breaks')],
  [
    'the page is an extension’s',
    () => {
      pickerThat('writes')
      vi.stubGlobal('chrome', { storage: { session: {} } })
    },
  ],
])('it is a download when %s', async (_when, arrange) => {
  const { blobs, names, released } = watchDownloads()
  arrange()
  expect(await saveTextFile('a.json', '{"v":1}', 'application/json')).toBe('downloaded')
  expect(names).toEqual(['a.json blob:1'])
  expect([blobs[0]?.type, await blobs[0]?.text()]).toEqual(['application/json', '{"v":1}'])
  vi.advanceTimersByTime(59_000)
  expect(released).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1_000)
  expect(released).toHaveBeenCalledWith('blob:1')
})

test.each([
  [{ saved: true }, 'saved'],
  [{ saved: false }, 'cancelled'],
])('the phone app saves it by itself and answers %j', async (answer, outcome) => {
  const asked: unknown[] = []
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    getPlatform: () => 'android',
    nativePromise: async (...call: unknown[]) => {
      asked.push(call)
      return answer
    },
  })
  expect(await saveTextFile('a.json', '{}', 'application/json')).toBe(outcome)
  expect(asked).toEqual([['SaveFile', 'save', { name: 'a.json', text: '{}', mime: 'application/json' }]])
})
