/*
 * Tests the local backends from loading to reply, along with pin parsing, load failures and the
 * fallback order. A fake GPU runtime sits under the real gpuEngine and localBackend, so the stream
 * handling and the load queue are exercised without a GPU. The loaded model is state shared by the
 * whole module, so it is cleared after each test.
 */
import { createHash } from 'node:crypto'

import { afterEach, expect, test, vi } from 'vitest'

import { TINY_MODEL } from '#world/models/hub.ts'

import { type GpuRuntime, gpuEngine, pinnedCatalogue } from './gpuEngine.ts'
import { unloadGpuModel } from './loadedModel.ts'
import { isModelLoadFailure } from './loadFailures.ts'
import { localBackend } from './localBackend.ts'
import {
  DUSKEL,
  HALVORN,
  HALVORN_32,
  MURREN,
  TALMIRE,
  VESTRAN,
  nextFallbackModel,
  resolveLocalModel,
} from './localModels.ts'
import { PINNED_CPU_MODELS, parseModelPins } from './modelPins.ts'

afterEach(async () => {
  vi.unstubAllGlobals()
  await unloadGpuModel()
})

const HELLO = [{ role: 'system', content: 'rules' }] as const

/** Like the real GPU runtime, it is busy until a stream has been read to its end. */
function fakeGpu(pieces: string[]) {
  const state = { isBusy: false, isInterrupted: false, events: [] as string[] }
  async function* chunks() {
    state.isBusy = true
    // An interruption skips the remaining pieces, but the busy flag falls only when the generator
    // is read past its last one.
    for (const content of pieces) if (!state.isInterrupted) yield { choices: [{ delta: { content } }] }
    state.isBusy = false
  }
  const create = vi.fn<(request: { stream?: boolean }) => Promise<object>>(async ({ stream }) =>
    stream ? chunks() : { choices: [{ message: { content: pieces.join('') } }] },
  )
  const runtime = {
    chat: { completions: { create } },
    interruptGenerate: () => void (state.isInterrupted = true),
    unload: async () => undefined,
  } as unknown as GpuRuntime
  // Each call makes a new backend, yet all of them find the same loaded engine by its id. The
  // events record the order in which engines open and end.
  const backend = (id: string) =>
    localBackend(id, async () => {
      state.events.push(`open ${id}`)
      return gpuEngine(id, runtime, () => state.events.push(`end ${id}`))
    })
  return { state, create, backend }
}

async function all(pieces: AsyncIterable<string>): Promise<string> {
  let text = ''
  for await (const piece of pieces) text += piece
  return text
}

// The first row splits both tags across pieces, the second has two sections in one piece, and the
// third never closes its section, so all after 'Yes' is dropped.
test.each([
  [['Hi <th', 'ink>secret</thi', 'nk>there, friend'], 'Hi there, friend'],
  [['<think>a</think>b<think>c</think>d < e'], 'bd < e'],
  [['Yes<think>never closed'], 'Yes'],
])('the thinking in %j is never shown', async (pieces, text) => {
  const gpu = fakeGpu(pieces)
  await gpu.backend(VESTRAN).ensureReady()
  expect(await all(gpu.backend(VESTRAN).streamChat(HELLO))).toBe(text)
  expect(gpu.create.mock.calls[0]?.[0]).toMatchObject({
    messages: [{ content: 'rules\n/no_think' }],
    extra_body: { enable_thinking: false },
  })
})

test('a reply that is left in the middle frees the runtime', async () => {
  const { backend, state } = fakeGpu(['one long piece', 'and another'])
  await backend(HALVORN).ensureReady()
  const reply = backend(HALVORN).streamChat(HELLO)[Symbol.asyncIterator]()
  await reply.next()
  // Returning from the outer generator has to travel through each nested one down to pieces, whose
  // finally block interrupts the fake and drains it.
  await reply.return?.()
  expect(state).toMatchObject({ isInterrupted: true, isBusy: false })
})

// The empty thinking section is cut off before parsing; a reply that breaks off in the middle
// gives undefined and doesn't throw.
test.each([
  ['<think>\n\n</think>\n{"tool":"none"}', { tool: 'none' }],
  ['{"tool"', undefined],
])('the JSON reply %j is %j', async (reply, value) => {
  const backend = fakeGpu([reply]).backend(TALMIRE)
  await backend.ensureReady()
  expect(await backend.completeJSON?.(HELLO, {})).toEqual(value)
})

test('one model is in memory at a time, however loads overlap', async () => {
  const { backend, state } = fakeGpu([])
  await Promise.all([HALVORN, HALVORN, VESTRAN].map((id) => backend(id).ensureReady()))
  // The second HALVORN load waits its turn, finds the model there and opens nothing. VESTRAN ends
  // HALVORN before it opens.
  expect(state.events).toEqual([`open ${HALVORN}`, `end ${HALVORN}`, `open ${VESTRAN}`])
  await expect(all(backend(HALVORN).streamChat(HELLO))).rejects.toThrow("The agent model isn't loaded yet.")
})

test('a preset without a pin is not downloaded and says so, without stepping down', async () => {
  const error: unknown = await localBackend(TALMIRE)
    .ensureReady()
    .catch((thrown: unknown) => thrown)
  expect(String(error)).toContain('TALMIRE has no published checksum')
  // The missing pin is no load failure. The second matches as a GPU text though it is a bare
  // string, the third as an allocation error.
  expect([error, 'GPUDevice was lost', new RangeError('Failed to allocate')].map(isModelLoadFailure)).toEqual(
    [false, true, true],
  )
})

// HALVORN passes. HALVORN_32 fails because 'main' is no commit, and VESTRAN because its digests
// for vocab.json and merges.txt are absent.
test('only a whole pin lets a GPU model into the catalogue, at its commits', () => {
  const sri = `sha256-${'A'.repeat(43)}=`
  const [revision, libCommit] = ['a'.repeat(40), 'b'.repeat(40)]
  const pin = {
    revision,
    libCommit,
    config: sri,
    lib: sri,
    'tokenizer.json': sri,
    'tokenizer_config.json': sri,
  }
  const { gpu } = parseModelPins(
    JSON.stringify({ [HALVORN]: pin, [HALVORN_32]: { ...pin, revision: 'main' }, [VESTRAN]: pin }),
  )
  const records = [HALVORN, HALVORN_32, VESTRAN].map((id) => ({
    model_id: id,
    model: 'https://hub/m/resolve/main/',
    model_lib: 'https://git/libs/main/m.wasm',
  }))
  expect(pinnedCatalogue(records, gpu)).toMatchObject([
    {
      model: `https://hub/m/resolve/${revision}/`,
      model_lib: `https://git/libs/${libCommit}/m.wasm`,
      integrity: { config: sri, onFailure: 'error' },
    },
  ])
})

test('the local profile pins the model that the local hub serves', () => {
  expect(PINNED_CPU_MODELS.get(DUSKEL)?.sha256).toBe(createHash('sha256').update(TINY_MODEL).digest('hex'))
})

// Row one counts as an iPad, so only the two HALVORN builds are visible. Row two keeps the stored
// TALMIRE although it has no GPU, then skips to DUSKEL. Row four has 4 GB and no GPU, which leaves
// DUSKEL alone.
test.each([
  [{ userAgent: 'Macintosh', maxTouchPoints: 5, gpu: {} }, TALMIRE, [HALVORN, HALVORN_32]],
  [{ userAgent: 'Macintosh', maxTouchPoints: 0 }, TALMIRE, [TALMIRE, DUSKEL]],
  [{ userAgent: 'Windows', gpu: {} }, '', [MURREN, HALVORN, HALVORN_32, DUSKEL]],
  [{ userAgent: 'Android', deviceMemory: 4 }, 'gone', [DUSKEL]],
])('%j with %j stored tries %j', (navigator, stored, ladder) => {
  vi.stubGlobal('navigator', navigator)
  const tried: string[] = []
  for (let id: string | undefined = resolveLocalModel(stored); id; id = nextFallbackModel(id, tried))
    tried.push(id)
  expect(tried).toEqual(ladder)
})
