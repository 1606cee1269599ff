import {
  type ComponentType,
  createElement,
  type ReactNode,
  startTransition,
  useEffect,
  useState,
} from 'react'

export type LazyScreen<Props> = ((props: Props) => ReactNode) & {
  /** Fetches the code ahead of its use. Never rejects: drawing the screen tries again. */
  preload: () => Promise<void>
}

/**
 * A component whose code is loaded when it is first drawn. React's `lazy` keeps its fallback for 300 ms even when the
 * chunk is there, and never retries. A failed load reaches the nearest error boundary.
 */
export function lazyScreen<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  placeholder: (props: NoInfer<Props>) => ReactNode = () => null,
): LazyScreen<Props> {
  let loaded: ComponentType<Props> | undefined
  const loadOnce = async () => (loaded ??= await load())

  function Lazy(props: Props) {
    const [state, setState] = useState<{ Screen?: typeof loaded; error?: unknown }>({ Screen: loaded })
    useEffect(() => {
      if (state.Screen) return
      loadOnce().then(
        // A large screen is drawn bit by bit, and presses are answered meanwhile.
        (Screen) => startTransition(() => setState({ Screen })),
        (error: unknown) => setState({ error }),
      )
    }, [state.Screen])
    if ('error' in state) throw state.error
    return state.Screen ? createElement(state.Screen, props) : placeholder(props)
  }

  const preload = async () => {
    await loadOnce().catch(() => undefined)
  }
  return Object.assign(Lazy, { preload })
}
