import { useCallback, useEffect, useRef, useState } from 'react'

import { changeAgentSettings } from '#agent/changeAgentSettings.ts'
import { holdForMemory } from '#app/session/modalHolds.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { pause } from '#lib/pause.ts'

import { holdLeanMemory } from './leanMemory.ts'
import { type LoadFailure, loadWithStepDown } from './loadWithStepDown.ts'
import { type AgentModelChoice, type ReadyModel, settingsOf } from './modelChoice.ts'
import { unloadModels } from './modelStore.ts'
import { pickerT as t } from './texts.ts'

type LoadState =
  | { at: 'choosing'; failure?: LoadFailure }
  | { at: 'loading'; fraction: number; text: string }
  | { at: 'ready'; model: ReadyModel }

export interface ModelLoad {
  state: LoadState
  load: (choice: AgentModelChoice, freeFirst: boolean) => Promise<void>
  /** Back to the picker. The model stays loaded. */
  choose: () => void
  releaseHolds: () => void
}

/** While the tab keeps a local model, the app stays lean and its periodic reads rest. */
export function useModelLoad(): ModelLoad {
  const [state, setState] = useState<LoadState>({ at: 'choosing' })
  const holds = useRef<(() => void)[]>([])
  const isHere = useRef(false)
  const releaseHolds = useCallback(() => {
    for (const release of holds.current.splice(0)) release()
  }, [])
  useEffect(() => {
    isHere.current = true
    return () => {
      isHere.current = false
      releaseHolds()
    }
  }, [releaseHolds])

  const progress = (fraction: number, text: string) => setState({ at: 'loading', fraction, text })
  const load = async (choice: AgentModelChoice, freeFirst: boolean) => {
    releaseHolds()
    progress(0, choice.kind === 'local' ? t('tab.load.freeing') : '')
    if (choice.kind === 'local') {
      holds.current = [holdLeanMemory(), holdForMemory()]
      await nextFrame().then(nextFrame)
      if (freeFirst) await freeMemory()
    }
    const result = await loadWithStepDown(choice, progress)
    // A download that ends after the person has left must not replace what they chose since.
    if (!isHere.current) return
    if ('status' in result) {
      releaseHolds()
      return setState({ at: 'choosing', failure: result })
    }
    await changeAgentSettings(() => settingsOf(result.choice))
    setState({ at: 'ready', model: result })
  }
  return { state, load, releaseHolds, choose: () => setState({ at: 'choosing' }) }
}

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve))

async function freeMemory(): Promise<void> {
  await unloadModels()
  queryClient.removeQueries({ predicate: (query) => query.getObserversCount() === 0 })
  // Time for the garbage collector.
  await pause(600)
}
