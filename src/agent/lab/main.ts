// A page for trying small models on a real device before the agent offers them. It touches nothing of the wallet.

import type { Wllama } from '@wllama/wllama'

import { hasWebGpu } from '#agent/backend/local/device.ts'
import { button, card, element, messageOf } from '#agent/lite/element.ts'
import { showPage } from '#agent/lite/showPage.ts'
import { plainField } from '#app/ui/plainField.ts'
import { attempt } from '#lib/attempt.ts'

import { type Candidate, CANDIDATES } from './candidates.ts'
import { chatProbe, secondsSince, TOOL_QUESTION, toolProbe } from './probes.ts'

/** Disabled while the runtime works: it does one thing at a time. */
const screen = element('fieldset', { className: 'z-stack' })
/**
 * Kept across views, so that the next load can end it first.
 */
let runtime: Wllama | undefined

const heading = (text: string) => element('h2', { className: 'z-head' }, text)
const note = (text: string) => element('p', { className: 'z-note' }, text)
/**
 * Decimal megabytes: 219,000,000 bytes give '219MB'.
 */
const megabytes = (bytes: number) => `${(bytes / 1e6).toFixed(0)}MB`

function deviceLine(): string {
  // Not a standard property, hence the cast. Where the browser lacks it, heap is undefined and the
  // filter below drops that fact.
  const heap = (performance as { memory?: { jsHeapSizeLimit: number } }).memory?.jsHeapSizeLimit
  const facts = [
    `WebGPU: ${hasWebGpu() ? 'yes' : 'NO'}`,
    `cores: ${navigator.hardwareConcurrency || '?'}`,
    heap && `heap limit: ${megabytes(heap)}`,
    `UA: ${navigator.userAgent.slice(0, 80)}`,
  ]
  return facts.filter(Boolean).join(' · ')
}

/**
 * Also the way back from the probes. The loaded model stays in memory until another is picked.
 */
function showHome(): void {
  const result = element('output', {})
  const choices = CANDIDATES.map((candidate) => {
    const choice = button(candidate.name, () => load(candidate, result), 'z-btn z-btn--ghost lab-model')
    choice.append(element('small', {}, `${candidate.note} — downloads once, then cached`))
    return choice
  })
  screen.replaceChildren(card(heading('Pick a model to field-test'), ...choices), result)
}

/**
 * Ends the former runtime, loads the picked model and moves on to the probes. A failure is shown
 * in `result`, and either way the screen is enabled again.
 */
async function load({ url }: Candidate, result: HTMLElement): Promise<void> {
  const start = performance.now()
  screen.disabled = true
  result.replaceChildren('Starting download…')
  try {
    // Comes before the next load so that two models needn't share the device's memory. A runtime
    // that fails to exit doesn't block the new one.
    await runtime?.exit().catch(() => undefined)
    // Imported on demand, so the page opens without the runtime's code.
    runtime = (await import('#agent/backend/local/cpuRuntime.ts')).createCpuRuntime()
    await runtime.loadModelFromUrl(url, {
      n_ctx: 2048,
      n_batch: 128,
      useCache: true,
      progressCallback: ({ loaded, total }) => {
        // With an unknown total the division would give NaN or Infinity, so '?' stands in. 50 of
        // 200 bytes give '25'.
        const percent = total > 0 ? ((100 * loaded) / total).toFixed(0) : '?'
        result.replaceChildren(`Downloading… ${percent}% (${megabytes(loaded)} / ${megabytes(total)})`)
      },
    })
    showProbes(runtime, secondsSince(start))
  } catch (error) {
    // A page that the system kills never reaches this catch, so the hint can only be given after
    // some other failure.
    const hint = note('If the page silently reloaded instead, that was the iOS memory kill.')
    result.replaceChildren(card(heading('Load failed'), messageOf(error), hint))
  }
  screen.disabled = false
}

function showProbes(loaded: Wllama, seconds: number): void {
  // These facts are only for show: a missing one becomes '?' or 'unknown' and the probes still
  // run.
  const model = attempt(() => loaded.getModelMetadata().hparams)
  const gpu = attempt(() => loaded.isSupportWebGPU()) ?? 'unknown'
  // The question is read at each press, so an edited one counts for the next run.
  const { field, read } = plainField({
    value: 'In one sentence, what is a crypto wallet?',
    ariaLabel: 'Question',
  })
  screen.replaceChildren(
    card(
      `✅ LOADED in ${seconds.toFixed(1)}s — layers ${model?.nLayer ?? '?'}, vocab ${model?.nVocab ?? '?'}, GPU offload: ${gpu}`,
    ),
    card(
      heading('Chat probe'),
      element('div', { className: 'z-input' }, field),
      ...probe('Run chat (measures tok/s)', 'chat failed: ', async (onText) =>
        chatProbe(loaded, await read(), onText),
      ),
    ),
    card(
      heading('Grammar-constrained tool call'),
      note(`Asks: "${TOOL_QUESTION}" — output MUST be schema-valid JSON.`),
      ...probe('Run tool-call probe', 'tool probe failed: ', () => toolProbe(loaded)),
    ),
    button('← Pick another model', showHome),
  )
}

/** A probe's button and its output. */
function probe(
  label: string,
  failed: string,
  run: (onText: (text: string) => void) => Promise<string>,
): Node[] {
  const output = element('output', { className: 'z-mono' })
  const show = (text: string) => output.replaceChildren(text)
  // The screen is locked for the whole run, since both probes use the same runtime. A rejected run
  // becomes text with its prefix, so the last line is still reached and unlocks the screen.
  const press = async () => {
    screen.disabled = true
    show('…')
    // show serves twice: run may call it with partial text, and the final result then replaces
    // that.
    show(await run(show).catch((error: unknown) => failed + messageOf(error)))
    screen.disabled = false
  }
  return [button(label, press), output]
}

// Fills the screen before it is put on the page.
showHome()
showPage(
  element(
    'header',
    {},
    element('h1', { className: 'z-title' }, 'ZELVAR · Agent Runtime Lab'),
    note(deviceLine()),
  ),
  screen,
)
