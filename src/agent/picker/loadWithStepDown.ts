import type { LoadProgress } from '#agent/backend/agentBackend.ts'
import { isModelLoadFailure, isOutOfMemory } from '#agent/backend/local/loadFailures.ts'
import { LOCAL_MODELS, localModelName, nextFallbackModel } from '#agent/backend/local/localModels.ts'
import { isModelPinned } from '#agent/backend/local/modelPins.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { isStandaloneApp } from '#app/ui/isStandaloneApp.ts'
import { UserError } from '#lib/UserError.ts'

import { type AgentModelChoice, backendOf, type ReadyModel } from './modelChoice.ts'
import { pickerT as t } from './texts.ts'

export interface LoadFailure {
  readonly status: string
  /** The runtime's own words. */
  readonly detail?: string
}

const nameOf = (id: string) => localModelName(id) ?? t('tab.thatModel')

/** Gets the choice ready, or the next lighter preset where memory or the GPU won't do. */
export async function loadWithStepDown(
  wanted: AgentModelChoice,
  progress: LoadProgress,
  { open = backendOf, isPinned = isModelPinned } = {},
): Promise<ReadyModel | LoadFailure> {
  // A step onto a preset without a checksum would only hide why the first one failed.
  const tried = LOCAL_MODELS.map(({ id }) => id).filter((id) => !isPinned(id))
  let choice = wanted
  for (;;) {
    try {
      const backend = open(choice)
      await backend.ensureReady(progress)
      const names = { from: nameOf(wanted.model), to: nameOf(choice.model) }
      return { choice, backend, greeting: choice === wanted ? undefined : t('tab.load.steppedDown', names) }
    } catch (error) {
      tried.push(choice.model)
      const next =
        choice.kind === 'local' && isModelLoadFailure(error) && nextFallbackModel(choice.model, tried)
      if (!next) return failureOf(error, nameOf(choice.model))
      progress(0, t('tab.load.steppingDown', { from: nameOf(choice.model), to: nameOf(next) }))
      choice = { kind: 'local', model: next }
    }
  }
}

function failureOf(error: unknown, model: string): LoadFailure {
  if (error instanceof UserError) return { status: error.message }
  const status = isOutOfMemory(error)
    ? t(isStandaloneApp() ? 'tab.load.oomStandalone' : 'tab.load.oomBrowser', { model })
    : humanizeError(error, t('tab.load.failed'))
  return { status, detail: String(error).slice(0, 400) }
}
