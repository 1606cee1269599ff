import { useCallback, useEffect, useRef, useState } from 'react'

import { useLatestCallback } from './useLatestCallback.ts'

export interface RunOptions<Result> {
  onStart?: () => void
  onSuccess?: (result: Result) => void | Promise<void>
  /** Without it the caller of `run` gets the failure. */
  onError?: (error: unknown) => void
}

export function useRun<Result = void>(
  options: RunOptions<Result> = {},
): {
  busy: boolean
  run: (operation: () => Promise<Result>) => Promise<void>
} {
  const [busy, setBusy] = useState(false)
  const running = useRef(false)
  const mounted = useRef(false)
  useEffect(() => {
    mounted.current = true
    return () => {
      mounted.current = false
    }
  }, [])
  const work = useLatestCallback(async (operation: () => Promise<Result>) => {
    const { onStart, onSuccess, onError } = options
    try {
      onStart?.()
      const result = await operation()
      await onSuccess?.(result)
    } catch (error) {
      if (!onError) throw error
      onError(error)
    }
  })
  const run = useCallback(
    async (operation: () => Promise<Result>) => {
      if (running.current) return
      running.current = true
      setBusy(true)
      try {
        await work(operation)
      } finally {
        running.current = false
        if (mounted.current) setBusy(false)
      }
    },
    [work],
  )
  return { busy, run }
}
